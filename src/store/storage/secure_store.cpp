/*
 * Keeps each secret in the vault if it can, else as a sealed twin in the preferences, else in
 * memory as a leftover. `read` settles which of entry and twin counts and writes a surviving twin
 * back through `write`, which moves it into the vault. One failed read or write of the vault sends
 * all later writes of this run to the twins.
 */
#include "store/storage/secure_store.h"

#include "base/app_log.h"
#include "store/storage/storage_reports.h"

namespace {

/// Set while the twin was written without knowing the entry.
QString markerOf(const QString& key) { return "secure_written_after_failed_read_" + key; }

} // namespace

QCoro::Task<std::optional<QString>> SecureStore::read(QString key, Merge merge) {
  const auto entry = co_await readEntry(key);
  auto twin = readTwin(key);
  if (!entry && entry.failure().kind != Failure::NotFound) {
    AppLog::add("store", key + " not read: " + entry.failure().detail);
    _failedReads << key;
    _isUsable = false;
    co_return twin;
  }

  _failedReads.remove(key);
  if (!twin) co_return entry ? std::optional(*entry) : std::nullopt;
  // A twin without the marker was written when the entry was known, so it is newer and wins. With
  // the marker, it may lack what the entry holds.
  if (entry && _prefs.flag(markerOf(key)).value_or(false))
    twin = merge ? merge(*entry, *twin) : *entry;
  write(key, *twin);
  co_return twin;
}

void SecureStore::write(const QString& key, const QString& secret) {
  if (writeEntry(key, secret) || writeTwin(key, secret)) {
    _leftovers.remove(key);
    return;
  }
  _leftovers.insert(key, secret);
  emit StorageReports::get().savingFailed();
}

void SecureStore::remove(const QString& key) {
  // All three places are cleared, or a later `read` or `writeLeftovers` would bring the secret
  // back.
  _vault.remove(key);
  _leftovers.remove(key);
  removeTwin(key);
}

bool SecureStore::writeLeftovers() {
  // Iterates over a copy, because `write` changes `_leftovers`.
  const auto leftovers = _leftovers;
  for (const auto& [key, secret] : leftovers.asKeyValueRange()) write(key, secret);
  return _leftovers.isEmpty();
}

QCoro::Task<Result<QString>> SecureStore::readEntry(QString key) {
  auto entry = _vault.read(key);
  // Up to three attempts, with 450 ms of pauses in all. Only `Storage` failures are worth the
  // wait; others end the loop at once.
  for (const Millis pause : {150ms, 300ms}) {
    if (entry || entry.failure().kind != Failure::Storage) break;
    co_await delay(pause);
    entry = _vault.read(key);
  }
  co_return entry;
}

std::optional<QString> SecureStore::readTwin(const QString& key) {
  const auto twin = _prefs.text(key);
  if (!twin || !CredentialVault::isSealed(*twin)) return twin;
  const auto secret = _vault.unseal(key, *twin);
  return secret ? std::optional(*secret) : std::nullopt;
}

bool SecureStore::writeEntry(const QString& key, const QString& secret) {
  // Once false, this stays false, and the vault isn't written again.
  _isUsable = _isUsable && _vault.write(key, secret);
  if (_isUsable) removeTwin(key);
  return _isUsable;
}

// The older entry stays: the twin wins over it, and until the twin is on the disk it is all there
// is.
bool SecureStore::writeTwin(const QString& key, const QString& secret) {
  const auto sealed = _vault.seal(key, secret);
  if (!sealed) return false;
  _prefs.setText(key, *sealed);
  if (readFailed(key))
    _prefs.setFlag(markerOf(key), true);
  else
    _prefs.remove(markerOf(key));
  return true;
}

void SecureStore::removeTwin(const QString& key) {
  _prefs.remove(key);
  _prefs.remove(markerOf(key));
}
