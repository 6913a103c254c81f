#include "onboarding/wizard/first_profile.h"

#include "artwork/avatars.h"
#include "base/pattern.h"
#include "pins/pin_question.h"
#include "profiles/profile_select.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

ProfileList& profiles() { return Store::get().profiles(); }

const Profile* named(const QString& name) {
  for (const Profile& profile : profiles().all())
    if (profile.name.compare(name, Qt::CaseInsensitive) == 0) return &profile;
  return nullptr;
}

const Profile* toReuse(const QString& createdId, const QString& name) {
  return createdId.isEmpty() ? named(name) : profiles().byId(createdId);
}

/// The PIN comes first: a child's profile is never there without the lock that was asked for.
QCoro::Task<Result<>> saveProfiles(Profile adult, QString kidName, QString pin) {
  const bool isNew = !profiles().byId(adult.id);
  if (const auto saved = co_await (isNew ? profiles().add(adult) : profiles().update(adult));
      !saved)
    co_return saved;
  const Profile* const namesake = named(kidName);
  const bool isThere = namesake && namesake->kids;
  const bool isFull = profiles().all().size() >= ProfileSelect::mostProfiles;
  if (kidName.isEmpty() || (!isThere && (namesake || isFull))) co_return Result<>();
  if (!pin.isEmpty()) {
    adult.pin = Profile::hashPin(pin);
    if (const auto locked = co_await profiles().update(adult); !locked) co_return locked;
  }
  if (isThere) co_return Result<>();
  co_return co_await profiles().add({.id = QString::number(Clock::nowMs() + 1),
                                     .name = kidName,
                                     .kids = true,
                                     .avatar = ProfileAvatarChoice::builtIn().last().address()});
}

} // namespace

FirstProfile::FirstProfile(QObject* parent)
    : QObject(parent), _avatar(ProfileAvatarChoice::builtIn().first().address()) {
  if (Store::get().sources().hasEverHadOne()) return;
  for (const Profile& profile : profiles().all()) {
    if (profile.kids) {
      _addKids = true;
      _kidName = profile.name;
    } else {
      _createdId = profile.id;
      _name = profile.name;
      _avatar = profile.avatar;
    }
  }
}

QString FirstProfile::objection() const {
  static const Pattern validPin(uR"(^(\d{4,6})?$)");
  if (_name.trimmed().isEmpty())
    return I18n::l("Indique un prénom pour ce profil.", "Enter a name for this profile.");
  if (_addKids && _kidName.trimmed().isEmpty())
    return I18n::l("Indique le prénom de l'enfant.", "Enter the kid's first name.");
  if (_addKids && !validPin.test(_pin.trimmed()))
    return I18n::l("Le code PIN doit contenir 4 à 6 chiffres.",
                   "The PIN must contain 4 to 6 digits.");
  if (!toReuse(_createdId, _name.trimmed()) &&
      profiles().all().size() >= ProfileSelect::mostProfiles)
    return I18n::l("La limite de 6 profils est atteinte.",
                   "The limit of 6 profiles has been reached.");
  return {};
}

void FirstProfile::save() {
  if (_busy) return;
  if (const QString sentence = objection(); !sentence.isEmpty()) return showToast(sentence);
  detach(store());
}

QCoro::Task<> FirstProfile::store() {
  const auto isAlive = _life.now();
  // A household whose sources are gone may be here again, and a child in front of it.
  if (!co_await askAnAdult(PinQuestion::toManageProfiles()) || !isAlive()) co_return;
  const Profile* known = toReuse(_createdId, _name.trimmed());
  Profile adult = known ? *known : Profile{.id = QString::number(Clock::nowMs() * 1000)};
  adult.name = _name.trimmed();
  adult.avatar = _avatar;
  // Whoever begins a first start again may have forgotten its PIN: what stands in the field holds,
  // where that is shown.
  if (_addKids && !Store::get().sources().hasEverHadOne()) adult.pin.clear();
  _createdId = adult.id;

  setBusy(true);
  const auto outcome =
      co_await saveProfiles(adult, _addKids ? _kidName.trimmed() : QString(), _pin.trimmed());
  if (outcome) profiles().select(adult.id);
  if (!isAlive()) co_return;
  setBusy(false);
  if (outcome) {
    hideToast();
    emit saved();
  } else {
    showToast(I18n::l("Enregistrement impossible. Réessaie en conservant tes choix.",
                      "Could not save. Your choices are still here; please try again."));
  }
}

void FirstProfile::setBusy(bool busy) {
  _busy = busy;
  emit changed();
}
