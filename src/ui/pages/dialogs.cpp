/*
 * Packs a request's fields into a property map, opens the page by name through `Pages`, and reads
 * the `QVariant` it answers with. A page that can't be made answers as BACK does, with an invalid
 * variant. `BusyDialog` pushes its page without waiting, and closes it when the object goes.
 */
#include "ui/pages/dialogs.h"

#include "ui/pages/pages.h"

QCoro::Task<bool> confirm(Question question) {
  const QVariantMap properties{{"title", question.title},   {"text", question.text},
                               {"yes", question.yes},       {"no", question.no},
                               {"danger", question.danger}, {"onlyYes", question.onlyYes}};
  co_return (co_await Pages::get().open("confirm", properties)).toBool();
}

QCoro::Task<std::optional<QString>> promptText(Prompt prompt) {
  const QVariantMap properties{{"title", prompt.title},     {"text", prompt.text},
                               {"value", prompt.value},     {"hint", prompt.hint},
                               {"yes", prompt.yes},         {"maxLength", prompt.maxLength},
                               {"obscure", prompt.obscure}, {"digitsOnly", prompt.digitsOnly}};
  const QVariant answer = co_await Pages::get().open("prompt", properties);
  // Validity tells a cancel from an answer: an empty string is a valid variant, so it comes back
  // as a value and not as none.
  co_return answer.isValid() ? std::optional(answer.toString()) : std::nullopt;
}

void showToast(Toast toast) {
  const QVariantMap properties{{"text", toast.text},
                               {"duration", int(toast.duration.count())},
                               {"icon", toast.icon},
                               {"action", toast.action}};
  // The continuation owns the callback. `hideToast` or a newer toast closes the page with an
  // invalid answer, which reads as false and skips it.
  whenDone(Pages::get().open("toast", properties),
           [onAction = std::move(toast.onAction)](const QVariant& pressed) {
             if (pressed.toBool() && onAction) onAction();
           });
}

void showToast(const QString& text, Millis duration) {
  showToast(Toast{.text = text, .duration = duration});
}

void hideToast() {
  if (auto* toast = Pages::get().toast()) toast->close();
}

BusyDialog::BusyDialog(const SpinnerOptions& options)
    : _page(Pages::get().push("busy",
                              {{"label", options.label}, {"closesOnBack", options.dismissible}})),
      _shown(_page) {}

BusyDialog::~BusyDialog() {
  if (_page) _page->close();
}

void BusyDialog::setLabel(const QString& label) {
  if (_page) _page->setProperty("label", label);
}

// `_shown` keeps what the constructor found, so a page that couldn't be pushed never counts as
// dismissed. `_page` turns null once the page is deleted.
bool BusyDialog::wasDismissed() const { return _shown && !(_page && _page->isOpen()); }
