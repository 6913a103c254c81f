/*
 * Keeps track of two things that can differ: the account that is signed in, and the owner of the
 * data in the store. Token and address lie in the vault, a digest of the owner's address in the
 * preferences, where it outlasts a logout. When setAccount meets another owner, it parks the
 * household in the vault, empties the store and takes back what the new owner had parked. load
 * restores the session at the start, or reports a lost one from a hint that is rewritten as
 * sources and sign-ins change.
 */
#include "account/user_account.h"

#include "account/backup/backup.h"
#include "account/backup/backup_keys.h"
#include "account/sync/last_push.h"
#include "base/endpoints.h"
#include "base/secrets.h"
#include "store/storage/storage_reports.h"
#include "store/store.h"

#include <QCryptographicHash>

namespace {

const QString accountKey = u"tavlo_account_v1"_qs;
const QString ownerKey = u"tavlo_data_owner_v1"_qs;
const QString restoreHintKey = u"tavlo_restore_hint_v1"_qs;
const QString joiningKey = u"tavlo_joining_v1"_qs; // a flag: no backup holds it

// 24 hex digits, the first 12 bytes of the hash. Recorded owners, parked households and cloud keys
// are all named by it, so another length or prefix would no longer find them.
QString digestOf(const QString& text) {
  return QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256).toHex().first(24);
}

QString ownerOf(const QString& email) {
  return digestOf("tavlo-owner|" + email.trimmed().toLower());
}

QString parkingOf(const QString& owner) { return "parked_account_" + owner; }

QString writtenLast(const QString&, const QString& twin) { return twin; }

void clearAccountData(Store& store) {
  store.sources().clear();
  store.profiles().replaceAll({});
  // Comes after the two calls above, so that no removal they may note passes to the next
  // household.
  store.tombstones().clear();
  LastPush::forget(store);
  Preferences& prefs = store.preferences();
  // The settings are left out here, because resetSynced below resets them instead of removing the
  // whole entry.
  for (const QString& key : prefs.keys())
    if (Backup::belongsToHousehold(key) && key != Backup::settingsKey && prefs.text(key))
      prefs.remove(key);
  store.settings().resetSynced();
  emit store.dataReplaced();
  store.notifyListeners(Topic::All);
}

} // namespace

UserAccount& UserAccount::get() {
  // Never deleted, so code that runs at exit can't meet a destroyed account.
  static auto& account = *new UserAccount(Store::get());
  return account;
}

bool UserAccount::isOffered() { return Endpoints::get().hasBackend(); }

UserAccount::UserAccount(Store& store) : _store(store) {}

QCoro::Task<> UserAccount::load() {
  Preferences& prefs = _store.preferences();
  const auto text = co_await _store.secure().read(accountKey, writtenLast);
  const Json stored = json::parse(text.value_or(QString())).value_or(Json());
  const QString token = json::text(json::at(stored, "token"));
  const QString email = json::text(json::at(stored, "email"));
  // Where no owner is recorded, the data are taken to be those of the vault's account, and the
  // comparison below then holds.
  if (!email.isEmpty() && !prefs.contains(ownerKey)) prefs.setText(ownerKey, ownerOf(email));

  // Vault and preferences are two files: should they ever disagree, nobody's data are pushed.
  if (!token.isEmpty() && (email.isEmpty() || prefs.text(ownerKey) == ownerOf(email))) {
    become(token, email);
  } else if (_store.sources().all().isEmpty()) {
    // There is no usable session and no source either, so only the hint can tell of an earlier
    // sign-in. It counts when it names an address and at least one source.
    const Json hint = prefs.json(restoreHintKey);
    const LostSession lost{json::text(json::at(hint, "email")),
                           int(json::integer(json::at(hint, "sources")).value_or(0))};
    if (!lost.email.isEmpty() && lost.sources > 0) _lostSession = lost;
  }
  connect(&_store, &Store::sourcesChanged, this, &UserAccount::followSources);
  // Called once by hand, since sources that were there before the connection sent no signal to it.
  followSources();
}

// Made from the token and not from the address, so a new token for the same user means another
// key.
QString UserAccount::cloudKey() const {
  return isSignedIn() ? "tacct_" + digestOf(_token) : QString();
}

bool UserAccount::isJoining() const {
  return _store.preferences().flag(joiningKey).value_or(false);
}

void UserAccount::setJoining(bool isJoining) {
  if (isJoining)
    _store.preferences().setFlag(joiningKey, true);
  else
    _store.preferences().remove(joiningKey);
}

// False when no owner is recorded: data gathered before the first sign-in stay in place and become
// that account's.
bool UserAccount::wouldParkDataFor(const QString& email) const {
  const auto owner = _store.preferences().text(ownerKey);
  return owner && *owner != ownerOf(email) && holdsAHousehold();
}

QCoro::Task<Result<>> UserAccount::setAccount(QString token, QString email) {
  // A change of a list leaves its tombstones only once it is on the disk.
  while (!_store.lists().isIdle()) co_await _store.lists().idle();

  Preferences& prefs = _store.preferences();
  const QString owner = ownerOf(email);
  const auto formerOwner = prefs.text(ownerKey);
  const bool switches = formerOwner && *formerOwner != owner;
  if (switches) {
    // Nothing has been changed up to here, so a failure leaves the household and the session as
    // they were.
    if (const auto parked = park(*formerOwner); !parked) co_return parked;
    _lostSession.reset();
    // Comes before the clearing: followSources would otherwise answer the emptied sources with a
    // new hint for the old account.
    logout();
    clearAccountData(_store);
  }
  // A first sign-in sets the flag, a switch removes it, and the same owner returning leaves it as
  // it is.
  if (formerOwner != owner) setJoining(!formerOwner);
  prefs.setText(ownerKey, owner);
  // The disk must know the new owner before the vault holds anything of theirs.
  if (switches) co_await prefs.flush();
  // Finished before `become`, so whoever hears `changed` finds the household already back in the
  // store.
  co_await unpark(owner);

  _store.secure().write(accountKey, json::dump({{"token", token}, {"email", email}}));
  become(token, email);
  writeRestoreHint();
  co_return {};
}

// The owner's digest is left in the preferences, for the next setAccount has to know whose data
// these are.
void UserAccount::logout() {
  _store.secure().remove(accountKey);
  _store.preferences().remove(restoreHintKey);
  become({}, {});
}

void UserAccount::dismissLostSession() {
  _lostSession.reset();
  _store.preferences().remove(restoreHintKey);
  emit changed();
  _store.notifyListeners();
}

bool UserAccount::holdsAHousehold() const {
  return !_store.sources().all().isEmpty() || !_store.profiles().all().isEmpty();
}

Result<> UserAccount::park(const QString& owner) {
  // An export would lack the sources while the keyring is locked, and the store is emptied after
  // parking, so this is refused.
  if (_store.sources().isLockedAway() &&
      StorageReports::get().has(StorageReports::Trouble::KeyringLocked))
    return Failure(Failure::Storage, "the sources can't be read in this run");
  if (!holdsAHousehold()) return {};

  SecureStore& secure = _store.secure();
  secure.write(parkingOf(owner), json::dump(Backup::exportFrom(_store, Backup::ForTheVault)));
  // setAccount clears the store on the strength of this answer, so success is reported only when
  // writeLeftovers confirms it. Otherwise the entry is withdrawn and the household stays where it
  // is.
  if (secure.writeLeftovers()) return {};
  secure.remove(parkingOf(owner));
  return Failure(Failure::Storage, "the household can't be parked");
}

/// What can't be taken back stays in the vault.
QCoro::Task<> UserAccount::unpark(QString owner) {
  const auto parked = co_await _store.secure().read(parkingOf(owner), writtenLast);
  if (!parked || !Backup::importInto(_store, json::parse(*parked).value_or(Json()))) co_return;
  // Taking settings back is no change by the user, so none may stay marked as one.
  _store.settings().dirty().clear();
  // The parked copy goes only once the store is flushed. If that fails, it waits for the owner's
  // next sign-in, which calls unpark again.
  if (co_await _store.flush()) _store.secure().remove(parkingOf(owner));
}

void UserAccount::become(const QString& token, const QString& email) {
  _token = token;
  _email = email;
  if (isSignedIn()) Secrets::remember({token, cloudKey()});
  emit changed();
  _store.notifyListeners();
}

void UserAccount::followSources() {
  if (_store.sources().all().isEmpty()) {
    // The hint of a lost session stays until that is settled.
    if (isSignedIn() && !_lostSession && !_store.sources().isLockedAway()) writeRestoreHint();
    return;
  }
  writeRestoreHint();
  // Cleared before the signal, so listeners already see the loss as ended, and later changes of
  // the sources don't announce it again.
  if (std::exchange(_lostSession, std::nullopt)) emit changed();
}

void UserAccount::writeRestoreHint() {
  Preferences& prefs = _store.preferences();
  // Signed out there is no address, and an old hint would make the next start report a session
  // that nobody lost.
  if (_email.isEmpty()) return prefs.remove(restoreHintKey);
  prefs.setJson(restoreHintKey, {{"email", _email}, {"sources", _store.sources().all().size()}});
}
