/*
 * Shows notices as balloons of one icon in the notification area, owned by a message-only window.
 * The first notice adds the icon and later ones modify it, so the desk keeps track of the latest
 * notice only. The icon goes after 60 seconds, when that notice is withdrawn, or with the desk.
 */
#ifdef _WIN32

#include "notices/notice_desk.h"

#include <qt_windows.h>

#include <shellapi.h>

namespace {

// toWCharArray writes no terminator, so the text is cut to leave room for one: a field of 64 takes
// 63 units.
template <size_t Size> void copyInto(wchar_t (&field)[Size], const QString& text) {
  field[text.left(Size - 1).toWCharArray(field)] = L'\0';
}

/// Windows shows the balloon of an icon in the notification area as a toast. The icon is there only
/// while it has something to say.
class TrayDesk final : public NoticeDesk {
public:
  // The icon is identified by its window, so it has to go first.
  ~TrayDesk() override {
    removeIcon();
    if (_window) DestroyWindow(_window);
  }

  QCoro::Task<bool> isOpen() override { co_return _window != nullptr; }

  QCoro::Task<bool> show(Notice notice) override {
    NOTIFYICONDATAW data = icon();
    data.uFlags = NIF_ICON | NIF_TIP | NIF_INFO;
    data.hIcon = LoadIcon(nullptr, IDI_INFORMATION);
    data.dwInfoFlags = NIIF_RESPECT_QUIET_TIME;
    copyInto(data.szTip, u"Tavlo"_qs);
    copyInto(data.szInfoTitle, notice.title);
    copyInto(data.szInfo, notice.body);
    if (!_window || !Shell_NotifyIconW(_shown ? NIM_MODIFY : NIM_ADD, &data)) co_return false;
    _shown = notice.id;
    _removal.once(60s, [this] { removeIcon(); });
    co_return true;
  }

  void withdraw(int id) override {
    // An empty _shown equals no id, and a notice that was replaced has nothing left to withdraw.
    if (_shown == id) removeIcon();
  }

private:
  NOTIFYICONDATAW icon() const {
    NOTIFYICONDATAW data{};
    data.cbSize = sizeof data;
    data.hWnd = _window;
    return data;
  }

  void removeIcon() {
    NOTIFYICONDATAW data = icon();
    if (std::exchange(_shown, std::nullopt)) Shell_NotifyIconW(NIM_DELETE, &data);
  }

  const HWND _window =
      CreateWindowExW(0, L"STATIC", L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr);
  std::optional<int> _shown;
  Timer _removal;
};

} // namespace

std::unique_ptr<NoticeDesk> NoticeDesk::ofThisSystem() { return std::make_unique<TrayDesk>(); }

#endif
