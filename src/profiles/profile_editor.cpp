#include "profiles/profile_editor.h"

#include "account/own_picture.h"
#include "account/user_account.h"
#include "artwork/avatars.h"
#include "pins/pin_question.h"
#include "store/store.h"
#include "ui/pages/choose_file.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

#include <QUuid>

namespace {

ProfileList& profiles() { return Store::get().profiles(); }

/// The first built-in avatar that nobody in the household wears.
QString freeAvatar() {
  const auto& choices = ProfileAvatarChoice::builtIn();
  const auto free = std::ranges::find_if(choices, [](const ProfileAvatarChoice& choice) {
    return std::ranges::none_of(profiles().all(), [&](const Profile& profile) {
      return ProfileAvatarChoice::find(profile.avatar) == &choice;
    });
  });
  return (free == choices.end() ? choices.first() : *free).address();
}

std::optional<PinQuestion> questionBeforeEditing(const Profile& profile) {
  if (profile.pin.isEmpty()) {
    if (profile.kids || !Store::get().parental().hasAdultPin()) return std::nullopt;
    return PinQuestion::toManageProfiles();
  }
  PinQuestion question = PinQuestion::ofProfile(profile);
  const ParentalRules& rules = Store::get().parental();
  if (rules.groupOf(profile) == AgeGroup::Adult || !rules.hasAdultPin()) return question;
  question.text = I18n::l("Entre le code PIN de ce profil, ou celui d'un adulte.",
                          "Enter this profile's PIN, or an adult's.");
  question.accepts = [profile, &rules](const QString& pin) {
    return profile.verifyPin(pin) || rules.adultPin(pin);
  };
  return question;
}

} // namespace

QCoro::Task<> createProfile() { co_await Pages::get().open("profile_editor"); }

QCoro::Task<> editProfile(Profile profile) {
  const auto question = questionBeforeEditing(profile);
  if (!question || co_await askUnlessAtHand(*question))
    co_await Pages::get().open("profile_editor", {{"profileId", profile.id}});
}

ProfileEditor::ProfileEditor()
    : _draft{.id = QUuid::createUuid().toString(QUuid::Id128), .avatar = freeAvatar()} {}

bool ProfileEditor::canRemove() const { return !_isNew && profiles().all().size() > 1; }

bool ProfileEditor::offersOwnPicture() {
  return UserAccount::isOffered() && UserAccount::get().isSignedIn();
}

void ProfileEditor::load(const QString& profileId) {
  const Profile* profile = profiles().byId(profileId);
  if (!profile) return;
  _draft = _unchanged = *profile;
  _isNew = false;
  emit changed();
}

void ProfileEditor::setName(const QString& name) {
  _draft.name = name;
  _error.clear();
  emit changed();
}

void ProfileEditor::setAvatar(const QString& avatar) {
  _draft.avatar = avatar;
  emit changed();
}

void ProfileEditor::setKids(bool kids) {
  _draft.kids = kids;
  emit changed();
}

void ProfileEditor::leave() {
  if (_isBusy) return;
  if (_draft == _unchanged) return emit finished();
  detach(openMenu(
      {.title = I18n::l("Enregistrer les modifications ?", "Save the changes?"),
       .rows = {{{.icon = "check", .text = I18n::l("Enregistrer", "Save")}, [this] { save(); }},
                {{.icon = "close",
                  .text = I18n::l("Quitter sans enregistrer", "Leave without saving")},
                 [this] { emit finished(); }}}},
      _life.now()));
}

void ProfileEditor::save() {
  Profile profile = _draft;
  profile.name = profile.name.trimmed();
  if (profile.name.isEmpty()) {
    _error = I18n::l("Donne un nom à ce profil.", "Give this profile a name.");
    return emit changed();
  }
  if (_isNew) return detach(finishAfter(profiles().add(profile)));
  // Another device may have changed something else meanwhile.
  if (const Profile* now = profiles().byId(profile.id))
    profile = now->withEdit(_unchanged, profile);
  detach(finishAfter(profiles().update(profile)));
}

QCoro::Task<> ProfileEditor::askAboutPin() {
  const auto alive = _life.now();
  std::optional<QString> pin;
  bool asksForOne = !hasPin();
  if (hasPin())
    co_await openMenu(
        {.title = I18n::l("Code PIN", "PIN"),
         .rows = {{{.icon = "key", .text = I18n::l("Changer le code PIN", "Change the PIN")},
                   [&] { asksForOne = true; }},
                  {{.icon = "lock_open", .text = I18n::l("Retirer le code PIN", "Remove the PIN")},
                   [&] { pin = QString(); }}}});
  if (asksForOne) pin = co_await askNewPin();
  if (!alive() || !pin) co_return;
  _draft.pin = Profile::hashPin(*pin);
  emit changed();
}

QCoro::Task<> ProfileEditor::askForPicture() {
  const auto alive = _life.now();
  const QString path = co_await chooseFile({.title = I18n::l("Ma propre photo", "My own picture"),
                                            .icon = "person",
                                            .patterns = {"*.png", "*.jpg", "*.jpeg", "*.webp"},
                                            .place = QStandardPaths::PicturesLocation});
  if (!alive() || path.isEmpty()) co_return;
  _isUploading = true;
  _error.clear();
  emit changed();
  const Result<QString> address = co_await uploadOwnPicture(path);
  if (!alive()) co_return;
  _isUploading = false;
  if (address)
    _draft.avatar = *address;
  else if (address.failure().kind == Failure::Unreadable)
    _error =
        I18n::l("Ce fichier n'est pas une image lisible.", "This file isn't a readable picture.");
  else
    _error = I18n::l("Envoi impossible pour le moment. Réessaie plus tard.",
                     "Could not send it right now. Try again later.");
  emit changed();
}

QCoro::Task<> ProfileEditor::askToRemove() {
  const auto alive = _life.now();
  const bool isSure = co_await confirm(
      {.title =
           I18n::l("Supprimer le profil « %1 » ?", "Delete the profile “%1”?").arg(_draft.name),
       .text = I18n::l("Ses favoris et son historique ne seront plus accessibles.",
                       "Its favorites and history will no longer be available."),
       .yes = I18n::l("Supprimer", "Delete"),
       .danger = true});
  if (alive() && isSure) co_await finishAfter(profiles().remove(_draft.id));
}

QCoro::Task<> ProfileEditor::finishAfter(QCoro::Task<Result<>> change) {
  const auto alive = _life.now();
  _isBusy = true;
  emit changed();
  const Result<> outcome = co_await std::move(change);
  if (!alive()) co_return;
  if (outcome) co_return emit finished();
  _isBusy = false;
  _error = I18n::l("Le profil n'a pas pu être enregistré. Vérifie l'espace disque et réessaie.",
                   "The profile couldn't be saved. Check the disk space and try again.");
  emit changed();
}
