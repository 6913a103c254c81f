/*
 * Shows notices through the desktop's notification service on the session bus. Each request goes
 * through callDesktop, which waits for the reply without blocking the thread and gives an empty
 * result after an error. DesktopDesk remembers the desktop's id for each of ours, to replace or
 * close a notice later.
 */
#ifndef _WIN32

#include "notices/notice_desk.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>

namespace {

/// The first value of the reply; none after an error.
QCoro::Task<std::optional<QVariant>> callDesktop(QString method, QVariantList arguments = {}) {
  const QString service = u"org.freedesktop.Notifications"_qs;
  auto message =
      QDBusMessage::createMethodCall(service, "/org/freedesktop/Notifications", service, method);
  message.setArguments(arguments);
  const QDBusConnection bus = QDBusConnection::sessionBus();
  if (!bus.isConnected()) co_return std::nullopt;

  const Pending<> answered;
  // After 5000 ms without a reply the call finishes with an error, so the wait always ends.
  QDBusPendingCallWatcher call(bus.asyncCall(message, 5000));
  QObject::connect(&call, &QDBusPendingCallWatcher::finished, [answered] { answered.resolve(); });
  co_await answered;
  if (call.isError()) co_return std::nullopt;
  // A reply without values still gives an invalid QVariant here, which differs from the empty
  // optional of an error.
  co_return std::optional(call.reply().arguments().value(0));
}

class DesktopDesk final : public NoticeDesk {
public:
  QCoro::Task<bool> isOpen() override {
    co_return (co_await callDesktop("GetCapabilities")).has_value();
  }

  QCoro::Task<bool> show(Notice notice) override {
    const auto alive = _life.now();
    const auto abilities = co_await callDesktop("GetCapabilities");
    if (!abilities || !alive()) co_return false;
    // The body holds a provider's text, and markup can hold links and pictures.
    if (abilities->toStringList().contains("body-markup"))
      notice.body = notice.body.toHtmlEscaped();

    constexpr int usualTime = -1;
    // An id that isn't known yet gives 0, which asks the desktop for a new notice instead of a
    // replacement.
    const auto shown = co_await callDesktop("Notify", {u"Tavlo"_qs, _shown.value(notice.id),
                                                       QString(), notice.title, notice.body,
                                                       QStringList(), QVariantMap(), usualTime});
    // The desk may have gone during the wait, so alive is asked before the member is touched.
    if (shown && alive()) _shown.insert(notice.id, shown->toUInt());
    co_return shown.has_value();
  }

  void withdraw(int id) override {
    if (_shown.contains(id)) detach(callDesktop("CloseNotification", {_shown.take(id)}));
  }

private:
  QHash<int, uint> _shown; ///< the desktop's ids, by ours
  Turn _life;
};

} // namespace

std::unique_ptr<NoticeDesk> NoticeDesk::ofThisSystem() { return std::make_unique<DesktopDesk>(); }

#endif
