#include "pins/pin_question.h"

#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

struct GivenPin {
  QString pin;
  QString viewerId;
};

namespace {

std::weak_ptr<const GivenPin> lastGiven;

QString viewerId() { return Store::get().profiles().currentId(); }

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

PinQuestion PinQuestion::toChangeLimits() {
  return ofAdults(I18n::l("Il est demandé pour modifier le contrôle parental.",
                          "It is needed to change the parental controls."));
}

PinQuestion PinQuestion::toTakeAHousehold() {
  return ofAdults(I18n::l("Une sauvegarde ou un compte apporte aussi des profils.",
                          "A backup or an account brings profiles as well."));
}

QCoro::Task<std::optional<QString>> askPin(PinQuestion question) {
  const QVariant pin =
      co_await Pages::get().open("pin_entry", {{"question", QVariant::fromValue(question)}});
  co_return pin.isValid() ? std::optional(pin.toString()) : std::nullopt;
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

PinAtHand keepAtHand(const QString& pin) {
  const auto given = std::make_shared<const GivenPin>(GivenPin{pin, viewerId()});
  lastGiven = given;
  return given;
}

QCoro::Task<bool> askUnlessAtHand(PinQuestion question) {
  const PinAtHand given = lastGiven.lock();
  if (given && given->viewerId == viewerId() && question.accepts(given->pin)) co_return true;
  co_return (co_await askPin(question)).has_value();
}

QCoro::Task<bool> askAnAdult(PinQuestion question) {
  Store& store = Store::get();
  const ParentalRules& rules = store.parental();
  if (rules.isAdultWatching() || !rules.hasAdultPin()) co_return true;
  // A first start that was broken off: there is nothing to guard, and the PIN may be forgotten.
  if (!store.sources().hasEverHadOne()) co_return true;
  co_return co_await askUnlessAtHand(question);
}
