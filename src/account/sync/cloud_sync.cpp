/*
 * Exchanges the household with the cloud's one document. A pull fetches it, merges it with a copy
 * of the store on a worker and applies the outcome here; a push sends the whole household, but
 * only on a merge at most 3 s old. Both queue in `inTurn`, so they never overlap. The steps take a
 * token of `_session` before they wait and give up once a new account key has ended it. A push
 * that can't go out leaves `_isPushPending` set for the next merged pull.
 */
#include "account/sync/cloud_sync.h"

#include "account/sync/cloud_document.h"
#include "account/sync/settings_merge.h"
#include "account/user_account.h"
#include "base/app_shutdown.h"
#include "base/worker.h"
#include "store/playback_presence.h"
#include "store/store.h"

namespace {

constexpr Millis pullPeriod = 120s;
/// For so long a pull is good enough to push on.
constexpr Millis pullFreshness = 3s;
constexpr Millis pushSpacing = 25s;
constexpr Millis pushDelay = 15s;
constexpr Millis restAfterFailedMerge = 600s;
constexpr int mergeAttempts = 5;

CloudMerge::Kept keptIn(const Store& store, const QList<Source>& sources) {
  CloudMerge::Kept kept;
  for (const Source& source : sources)
    for (const MediaKind kind : {MediaKind::live, MediaKind::vod, MediaKind::series})
      kept[source.id] << store.kept(source, kind);
  return kept;
}

bool isPlayerOpen() { return PlaybackPresence::get().openPlayers() > 0; }

} // namespace

CloudSync& CloudSync::get() {
  static auto& sync = *new CloudSync(Store::get(), UserAccount::get(), backendCloud());
  return sync;
}

CloudSync::CloudSync(Store& store, UserAccount& account, Cloud cloud, std::function<Millis()> clock)
    : _store(store), _account(account), _cloud(std::move(cloud)), _clock(std::move(clock)) {
  // The first exchange waits for this one, and would wait for good if it stayed unresolved.
  _lastExchange.resolve();
  connect(&account, &UserAccount::changed, this, &CloudSync::followAccount);
  connect(&store, &Store::pushWanted, this,
          [this](Push when) { when == Push::Now ? detach(push()) : pushSoon(); });
  connect(&PlaybackPresence::get(), &PlaybackPresence::playingChanged, this, [this] {
    // Looks again after 450 ms, since another player may have opened by then. A pull is enough:
    // once merged, it starts the pending push itself.
    _afterPlayback.once(450ms, [this] {
      if (_isPushPending && !isPlayerOpen()) detach(pull());
    });
  });
  followAccount();
}

QCoro::Task<bool> CloudSync::pull() {
  return _pull.run([this] { return inTurn(&CloudSync::pullAndCatchUp); });
}

QCoro::Task<> CloudSync::push() { co_await inTurn(&CloudSync::send); }

QCoro::Task<> CloudSync::sync() {
  const auto wanted = _session.now();
  const bool isMerged = co_await pull();
  if (!wanted() || !_account.isSignedIn()) co_return;
  if (isMerged)
    co_await push();
  else
    _isPushPending = true;
}

void CloudSync::pushSoon() {
  if (!_account.isSignedIn() || AppShutdown::closing()) return;
  if (isPlayerOpen())
    _isPushPending = true;
  else if (isWithin(_lastPushAt, pushSpacing))
    _pushTimer.once(pushDelay, [this] { pushAsScheduled(); });
  else
    pushAsScheduled();
}

void CloudSync::setInFront(bool isInFront) {
  _isInFront = isInFront;
  if (isInFront) detach(pull());
}

/// Runs the exchange after those that were asked for earlier, unless the account has changed.
QCoro::Task<bool> CloudSync::inTurn(QCoro::Task<bool> (CloudSync::*exchange)()) {
  if (!_account.isSignedIn()) co_return false;
  const auto wanted = _session.now();
  const Pending<> done;
  // Leaves its own `done` as the new tail and waits for the former one: while A runs, B waits for
  // A and C for B, so they run in the order of asking.
  co_await std::exchange(_lastExchange, done);
  const bool succeeded = wanted() && co_await answerOr(false, (this->*exchange)());
  if (wanted()) set(_isRestoring, false);
  // Reached even when the account has changed meanwhile, or else all later exchanges would be
  // stuck behind this one.
  done.resolve();
  co_return succeeded;
}

QCoro::Task<bool> CloudSync::pullAndCatchUp() {
  const auto wanted = _session.now();
  const bool isMerged = co_await fetchAndMerge();
  // Must not be awaited: the push queues behind this very exchange, which would then wait for
  // itself.
  if (wanted() && isMerged && _isPushPending) pushSoon();
  co_return isMerged;
}

QCoro::Task<bool> CloudSync::fetchAndMerge() {
  const auto wanted = _session.now();
  auto fetched = co_await _cloud.pull(_key);
  if (!wanted()) co_return false;
  // Only a success or a 401 says anything about the sign-in; after another failure the state stays
  // as it was.
  if (fetched || fetched.failure().status == 401) set(_isRefused, !fetched);
  if (!fetched) co_return false;
  try {
    const bool isMerged = co_await merge(std::make_shared<Json>(std::move(*fetched)));
    if (!wanted() || !isMerged) co_return false;
    _pulledAt = _clock();
    _mergeFailedAt.reset();
    co_return true;
  } catch (const std::exception& error) {
    SyncReport::mergeFailed(error);
    if (wanted()) _mergeFailedAt = _clock();
    co_return false;
  }
}

QCoro::Task<bool> CloudSync::merge(std::shared_ptr<const Json> document) {
  const auto wanted = _session.now();
  for (int attempt = 0; attempt < mergeAttempts; ++attempt) {
    // A change of a list leaves its tombstones only once it is on the disk.
    co_await _store.lists().idle();
    if (!wanted()) co_return false;
    const HouseholdCopy before = HouseholdCopy::of(_store);
    // The store is read here, in the capture, and the worker gets values only. The shared pointer
    // keeps the document alive, to which CloudMerge holds just a reference.
    const auto outcome =
        co_await inBackground([before, document, kept = keptIn(_store, before.sources)] {
          return CloudMerge::of(before, kept, *document);
        });
    if (!wanted()) co_return false;
    // If the household changed while the worker ran, the outcome is dropped and worked out anew,
    // five times at most. Nothing waits between this check and `applyTo`, so no other coroutine of
    // this thread can slip in.
    if (!_store.lists().isIdle() || HouseholdCopy::of(_store) != before) continue;

    // Has to come before the settings are merged: `isKnownTo` marks those of a lost push dirty
    // again, and only that keeps the cloud's older values from replacing them.
    _isPushPending |= !_lastPush.isKnownTo(*document) || outcome.isToBeCompleted;
    const Json& settings = json::at(*document, "settings");
    if (_account.isJoining())
      joinSettings(_store.settings(), settings);
    else
      mergeSettings(_store.settings(), settings);
    _account.setJoining(false);
    outcome.household.applyTo(_store, before);
    if (outcome.household != before) emit merged();
    _report.pulled(*document, outcome);
    co_return true;
  }
  co_return false;
}

QCoro::Task<bool> CloudSync::send() {
  const auto wanted = _session.now();
  _isPushPending = true;
  if (!isWithin(_pulledAt, pullFreshness)) {
    // Calls `fetchAndMerge` directly, because `pull` would queue behind this push. After a merge
    // that threw, pushes rest for 600 s unless a later pull has merged.
    if (isWithin(_mergeFailedAt, restAfterFailedMerge) || !co_await fetchAndMerge() || !wanted())
      co_return false;
  }

  // From here on, a change that has to wait says so anew.
  _isPushPending = false;
  // No wait lies between this and the capture of the values below, so the generations belong to
  // what is sent and not to a change made on the way.
  const QMap<QString, int> dirty = _store.settings().dirty().generations();
  Json document = co_await inBackground(
      [home = HouseholdCopy::of(_store), settings = syncedValuesOf(_store.settings())] {
        return cloudDocumentOf(home, settings);
      });
  _lastPush.stamp(document);
  // `wanted` is asked first, so that a document of the former account never goes out under the new
  // `_key`.
  const bool isSent = wanted() && co_await _cloud.push(_key, std::move(document));
  if (!wanted()) co_return false;
  if (isSent) {
    _lastPush.hasArrived(dirty);
  } else {
    _isPushPending = true;
    _report.pushFailed();
  }
  co_return isSent;
}

bool CloudSync::isWithin(const std::optional<Millis>& then, Millis span) const {
  return then && _clock() - *then <= span;
}

void CloudSync::set(bool& state, bool value) {
  if (std::exchange(state, value) != value) emit changed();
}

void CloudSync::followAccount() {
  if (std::exchange(_key, _account.cloudKey()) == _account.cloudKey()) return;
  _session.end();
  // A pull of the former account may still run; without a fresh flight, the new account's first
  // pull would share its answer.
  _pull = {};
  _pulledAt = _mergeFailedAt = std::nullopt;
  _isPushPending = false;
  set(_isRefused, false);
  set(_isRestoring, _account.isSignedIn());
  _pushTimer.stop();
  if (!_account.isSignedIn()) return _pullTimer.stop();
  _pullTimer.every(pullPeriod, [this] {
    if (_isInFront && !isPlayerOpen()) detach(pull());
  });
}

void CloudSync::pushAsScheduled() {
  // Counts from the start and whether or not the push succeeds, so failing ones are spaced as
  // well.
  _lastPushAt = _clock();
  detach(push());
}
