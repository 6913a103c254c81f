#include "pins/pin_entry.h"

#include "base/clock.h"
#include "ui/focus/key_filter.h"
#include "ui/focus/remote_keys.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int fewestDigits = 4;
constexpr int mostDigits = 6;

/// A PIN is taken with its last digit, but people go on to press OK. That press belongs to the pad,
/// which is gone by then.
void dropTheOkThatFollows() {
  auto* const guard = new QObject(&KeyFilter::get());
  const auto isOver = std::make_shared<bool>(false);
  const Millis until = Clock::steady() + 1500ms;
  KeyFilter::get().subscribe(guard, KeyFilter::Rank::Curtain, [=](const QKeyEvent& event) {
    if (event.type() != QEvent::KeyPress || event.isAutoRepeat() || std::exchange(*isOver, true))
      return false;
    guard->deleteLater();
    return RemoteKeys::isOk(event.key()) && Clock::steady() < until;
  });
}

} // namespace

void PinEntry::setQuestion(const QVariant& question) {
  _question = question.value<PinQuestion>();
  emit changed();
}

int PinEntry::places() const { return std::max(fewestDigits, typed()); }

bool PinEntry::isRight() const {
  return typed() >= fewestDigits && _question.accepts && _question.accepts(_digits);
}

void PinEntry::type(int digit) {
  _digits += QString::number(digit);
  _error.clear();
  emit changed();
  if (typed() < mostDigits && (_question.isNew || !isRight())) return;
  if (isRight()) dropTheOkThatFollows();
  submit();
}

void PinEntry::submit() {
  if (isRight()) return emit accepted(std::exchange(_digits, {}));
  _digits.clear();
  _error = _question.refusal.isEmpty() ? I18n::l("Code PIN incorrect.", "Wrong PIN.")
                                       : _question.refusal;
  emit changed();
  emit refused();
}

void PinEntry::erase() {
  _digits.chop(1);
  emit changed();
}
