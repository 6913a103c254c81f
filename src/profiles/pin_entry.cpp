#include "profiles/pin_entry.h"

#include "store/store.h"
#include "ui/focus/key_filter.h"
#include "ui/focus/remote_keys.h"
#include "ui/pages/pages.h"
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

PinQuestion PinQuestion::ofProfile(const Profile& profile) {
  return {profile.name, I18n::l("Entre le code PIN de ce profil.", "Enter this profile's PIN."),
          [profile](const QString& pin) { return profile.verifyPin(pin); }};
}

PinQuestion PinQuestion::ofAdults(const QString& text) {
  return {I18n::l("Code PIN d'un adulte", "An adult's PIN"), text,
          [](const QString& pin) { return Store::get().parental().adultPin(pin); }};
}

PinQuestion PinQuestion::toManageProfiles() {
  return ofAdults(
      I18n::l("Il est demandé pour gérer les profils.", "It is needed to manage profiles."));
}

QCoro::Task<std::optional<QString>> askPin(PinQuestion question) {
  const QVariant pin =
      co_await Pages::get().open("pin_entry", {{"question", QVariant::fromValue(question)}});
  co_return pin.isValid() ? std::optional(pin.toString()) : std::nullopt;
}

QCoro::Task<bool> askAnAdult(PinQuestion question) {
  const Profile* viewer = Store::get().profiles().current();
  if ((viewer && !viewer->kids) || !Store::get().parental().hasAdultPin()) co_return true;
  co_return (co_await askPin(question)).has_value();
}

QCoro::Task<std::optional<QString>> askNewPin() {
  const auto first =
      co_await askPin({.title = I18n::l("Nouveau code PIN", "New PIN"),
                       .text = I18n::l("Choisis 4 à 6 chiffres, puis valide.",
                                       "Choose 4 to 6 digits, then confirm."),
                       .accepts = [](const QString&) { return true; },
                       .refusal = I18n::l("Le code PIN doit contenir 4 à 6 chiffres.",
                                          "The PIN must contain 4 to 6 digits."),
                       .isNew = true});
  if (!first) co_return std::nullopt;
  co_return co_await askPin({I18n::l("Confirme le code PIN", "Confirm the PIN"),
                             I18n::l("Entre-le une seconde fois.", "Enter it once more."),
                             [first](const QString& pin) { return pin == first; },
                             I18n::l("Ce n'est pas le même code.", "That isn't the same PIN.")});
}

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
