#pragma once

// The dialogs that every screen shares. Sheets are in sheet.h.

#include <QPointer>
#include <QString>
#include <functional>
#include <optional>

#include "base/waiting.h"

class Page;

struct Question {
  QString title;
  QString text;
  QString yes;          ///< empty: "OK"
  QString no;           ///< empty: "Cancel"
  bool danger = false;  ///< yes is red, and the focus starts on no
  bool onlyYes = false; ///< a message with one button
};

/// True for yes; no and BACK give false.
QCoro::Task<bool> confirm(Question question);

struct Prompt {
  QString title;
  QString text;
  QString value;
  QString hint;
  QString yes; ///< empty: "OK"
  int maxLength = 0;
  bool obscure = false;
  bool digitsOnly = false;
};

/// The text as it was typed; none when the user cancels.
QCoro::Task<std::optional<QString>> promptText(Prompt prompt);

struct Toast {
  QString text;
  Millis duration = 4s;
  QString icon;
  QString action;                 ///< the label of its button, if it has one
  std::function<void()> onAction; ///< may run after its caller is gone
};

/// Shows a line at the bottom of the window, in place of the one before.
void showToast(Toast toast);
void showToast(const QString& text, Millis duration = 4s);
void hideToast();

struct SpinnerOptions {
  bool dismissible = true;
  QString label;
};

/// A spinner over the whole window, as long as this object lives or until the user dismisses it.
class BusyDialog {
public:
  explicit BusyDialog(const SpinnerOptions& options = {});
  ~BusyDialog();
  Q_DISABLE_COPY_MOVE(BusyDialog)

  void setLabel(const QString& label);
  bool wasDismissed() const;

private:
  QPointer<Page> _page;
  bool _shown;
};

template <class T> struct SpinnerResult {
  bool cancelled = false;
  std::optional<Answer<T>> value;
};

/// Waits for the task behind a spinner. Dismissing doesn't stop the task; its value is dropped.
template <class T>
QCoro::Task<SpinnerResult<T>> runWithSpinner(QCoro::Task<T> task, SpinnerOptions options = {}) {
  const BusyDialog dialog(options);
  SpinnerResult<T> result;
  if constexpr (std::is_void_v<T>) {
    co_await std::move(task);
    result.value.emplace();
  } else {
    result.value.emplace(co_await std::move(task));
  }
  result.cancelled = dialog.wasDismissed();
  if (result.cancelled) result.value.reset();
  co_return result;
}
