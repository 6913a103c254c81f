/*
 * Holds the preferences in memory and writes them to their file in the background. changed() marks
 * them dirty and starts a short timer; startWriting() then runs one loop at a time, which writes
 * until nothing is dirty. Loading and writing both go through readOnce(), so the file is read
 * before it is replaced. The loop moves the promise in _nextWrite to _runningWrite, and flush()
 * waits for whichever covers the latest change. After a wait the code asks the life token before
 * it touches members, because the object may be gone.
 */
#include "store/storage/durable_prefs_store.h"

#include "base/app_log.h"
#include "base/worker.h"
#include "store/storage/storage_reports.h"

namespace {

constexpr Millis writeDelay = 60ms;
constexpr Millis retryDelay = 2s;
constexpr Millis backupInterval = 600s;
// A virus scanner may hold the file for a moment.
constexpr Millis lockWaits[] = {20ms, 40ms, 80ms, 160ms, 320ms, 640ms};

} // namespace

QCoro::Task<> DurablePrefsStore::load() {
  const auto alive = _life.now();
  // At most six reads, with 1260 ms of waiting in all.
  for (const Millis wait : lockWaits) {
    co_await readOnce();
    if (!alive() || _isRead) co_return;
    co_await delay(wait);
    if (!alive()) co_return;
  }
  AppLog::add("store", "the preferences are locked; their backup stands in");
}

QCoro::Task<> DurablePrefsStore::readOnce() {
  if (_isRead) co_return;
  const auto alive = _life.now();
  auto found = co_await inBackground([file = _file] { return file.find(); });
  if (!alive() || _isRead) co_return;

  // A key set before the read keeps its new value, and one removed before it is taken out of what
  // was found. The set isn't emptied, so it works again when a locked file is read later.
  for (const QString& key : std::as_const(_changedBeforeRead)) {
    if (contains(key))
      found.content.values.insert(key, values()[key]);
    else
      found.content.values.remove(key);
  }
  adopt(found.content.values);
  _foreign = std::move(found.content.foreign);
  _isRead = !found.isLocked;
  if (found.isRecovered) writeSoon();
  if (found.isOutdated) StorageReports::get().note(StorageReports::Trouble::PreferencesFromBackup);
  if (found.isLost) StorageReports::get().note(StorageReports::Trouble::PreferencesLost);
}

QCoro::Task<bool> DurablePrefsStore::flush() {
  // Taken before startWriting(), which may move _nextWrite on and leave a fresh one in its place.
  const auto write = _isDirty ? _nextWrite : _runningWrite;
  if (_isDirty) startWriting();
  if (!write) co_return true;
  co_return co_await *write;
}

void DurablePrefsStore::changed(const QString& key) {
  if (!_isRead) _changedBeforeRead << key;
  _hasUntoldChanges = true;
  writeSoon();
}

void DurablePrefsStore::writeSoon() {
  _isDirty = true;
  // A running timer isn't restarted: changes at 0, 30 and 50 ms are written together at 60 ms.
  if (!_timer.isActive()) _timer.once(writeDelay, [this] { startWriting(); });
}

void DurablePrefsStore::startWriting() {
  _timer.stop();
  if (!_runningWrite) detach(writeWhileDirty());
}

QCoro::Task<> DurablePrefsStore::writeWhileDirty() {
  const auto alive = _life.now();
  while (_isDirty) {
    // Cleared before the write, so that a change made meanwhile sets it again and gets another
    // round.
    _isDirty = false;
    const bool hasNewChanges = std::exchange(_hasUntoldChanges, false);
    const auto write = _runningWrite.emplace(std::exchange(_nextWrite, {}));
    const Result<> written = co_await answerOr(Failure(Failure::Other), writeOnce());
    // Resolved even when the object is gone, so that a waiting flush() gets its answer.
    write.resolve(written.ok());
    if (!alive()) co_return;
    _runningWrite.reset();

    const bool wasFailing = std::exchange(_isFailing, !written);
    if (written && wasFailing) emit StorageReports::get().savingResumed();
    if (written) continue;
    if (!wasFailing) AppLog::add("store", "preferences not saved: " + written.failure().detail);
    _isDirty = true;
    _timer.once(retryDelay, [this] { startWriting(); });
    if (hasNewChanges) emit StorageReports::get().savingFailed();
    co_return;
  }
}

QCoro::Task<Result<>> DurablePrefsStore::writeOnce() {
  const auto alive = _life.now();
  const PreferencesFile file = _file;
  co_await readOnce();
  if (!alive()) co_return Failure(Failure::Cancelled);
  if (!_isRead) co_return Failure(Failure::Storage, "the file is locked");

  const bool backupIsDue = !_lastBackup || Clock::steady() - *_lastBackup >= backupInterval;
  const PreferencesFile::Content content{values(), _foreign};
  const auto backedUp = co_await inBackground([file, content, backupIsDue]() -> Result<bool> {
    if (const auto prepared = file.prepare(content); !prepared) return prepared.failure();
    return backupIsDue && file.backUp();
  });
  if (!backedUp) co_return backedUp.failure();
  if (alive() && *backedUp) _lastBackup = Clock::steady();

  Result<> committed;
  for (const Millis wait : lockWaits) {
    // Just the commit is tried again, up to six times; preparing and backing up happen once per
    // write.
    committed = co_await inBackground([file] { return file.commit(); });
    if (committed) break;
    co_await delay(wait);
  }
  co_return committed;
}
