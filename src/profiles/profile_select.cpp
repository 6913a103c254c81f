#include "profiles/profile_select.h"

#include "account/screens/account_form.h"
#include "account/user_account.h"
#include "ambience/flourishes.h"
#include "profiles/profile_editor.h"
#include "store/store.h"

namespace {

QCoro::Task<> enter(Profile profile) {
  if (profile.pin.isEmpty() || co_await askPin(PinQuestion::ofProfile(profile)))
    ColorBloom::fadeThrough([id = profile.id] { Store::get().profiles().select(id); });
}

} // namespace

ProfileSelect::ProfileSelect() {
  connect(&Store::get(), &Store::changed, this, &ProfileSelect::refresh);
  refresh();
}

bool ProfileSelect::canAdd() const {
  return _profiles.count() == 0 || (isManaging() && _profiles.count() < mostProfiles);
}

bool ProfileSelect::offersSignIn() {
  return UserAccount::isOffered() && !UserAccount::get().isSignedIn();
}

void ProfileSelect::signIn() { detach(openAccountFrom(AccountForm::Login, "profiles")); }

void ProfileSelect::choose(const QString& profileId) {
  const Profile* profile = Store::get().profiles().byId(profileId);
  if (profile) detach(isManaging() ? editProfile(*profile) : enter(*profile));
}

void ProfileSelect::add() {
  if (canAdd()) detach(createProfile());
}

void ProfileSelect::stopManaging() {
  _isManaging = false;
  _pin.reset();
  emit changed();
}

void ProfileSelect::refresh() {
  std::vector<ProfileRow> rows;
  for (const Profile& profile : Store::get().profiles().all())
    rows.push_back({profile.id, profile.name, profile.avatar, profile.icon, profile.color,
                    profile.kids, !profile.pin.isEmpty()});
  _profiles.show(std::move(rows));
  emit changed();
}

QCoro::Task<> ProfileSelect::askToManage() {
  const auto wanted = _turn.next();
  if (Store::get().parental().hasAdultPin()) {
    const auto pin = co_await askPin(PinQuestion::toManageProfiles());
    if (!wanted() || !pin) co_return;
    _pin = keepAtHand(*pin);
  }
  _isManaging = true;
  emit changed();
}
