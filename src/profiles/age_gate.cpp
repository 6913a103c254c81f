#include "profiles/age_gate.h"

#include "diagnostics/telemetry.h"
#include "media/age_rating.h"
#include "metadata/tmdb.h"
#include "pins/pin_question.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

Question refusal(const MediaItem& title, int age, bool canBeUnlocked) {
  const QString reason = I18n::l("« %1 » est au-dessus de la limite d’âge de ce profil.",
                                 "“%1” is above this profile's age limit.")
                             .arg(title.cardTitle());
  const QString wayOut = canBeUnlocked
                             ? I18n::l("Un adulte peut l’autoriser avec son code PIN.",
                                       "An adult can allow it with their PIN.")
                             : I18n::l("Aucun adulte n’a de code PIN qui permette de l’autoriser.",
                                       "No adult has a PIN with which to allow it.");
  return {.title = I18n::l("À partir de %1 ans", "For ages %1 and up").arg(age),
          .text = reason + u' ' + wayOut,
          .yes = canBeUnlocked ? I18n::l("Saisir le code", "Enter the PIN") : QString(),
          .onlyYes = !canBeUnlocked};
}

} // namespace

int AgeGate::limit() {
  const Profile* profile = Store::get().profiles().current();
  return profile ? Store::get().parental().ageLimit(profile->id) : 0;
}

QCoro::Task<QString> AgeGate::certificationOf(MediaItem title, QString known) {
  if (!known.isEmpty() || limit() == 0) co_return known;
  co_return (co_await withTimeout(Tmdb::matchItem(title), 4s)).value_or(TmdbDetail()).cert;
}

QCoro::Task<bool> AgeGate::allow(MediaItem title, QString certification, QString sourceId) {
  ParentalRules& rules = Store::get().parental();
  const SourcedItem asked{title,
                          sourceId.isEmpty() ? Store::get().sources().currentId() : sourceId};
  if (!AgeRating::blocked(certification, limit()) || rules.isAgeUnlocked(asked)) co_return true;

  const int age = AgeRating::minAge(certification).value_or(0);
  Telemetry::event("age_gate", {{"age", age}, {"limit", limit()}});
  const bool canBeUnlocked = rules.hasAdultPin();
  if (!co_await confirm(refusal(title, age, canBeUnlocked)) || !canBeUnlocked) co_return false;
  const QString purpose = I18n::l("Pour regarder « %1 »", "To watch “%1”").arg(title.cardTitle());
  if (!co_await askPin(PinQuestion::ofAdults(purpose))) co_return false;
  rules.unlockAge(asked);
  co_return true;
}
