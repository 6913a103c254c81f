/*
 * Runs one episode of buffering at a time as a chain of timed checks, each of which may release
 * what is cached and then either schedules the next or gives up. Progress or a cancel ends the
 * episode and voids an answer still on its way. The count of attempts outlives both, until a
 * minute without buffering or a reset clears it.
 */
#include "playback/recovery/vod_buffer_recovery.h"

namespace {

constexpr Millis checkPeriod = 6s;
constexpr Millis releaseAfter = 18s;
constexpr Millis stuckLimit = 18s;
constexpr Millis longestEpisode = 120s;
constexpr double leastGrowth = 0.5;
constexpr int mostFilmAttempts = 2;

} // namespace

void VodBufferRecovery::buffering(double position) {
  _progressTimer.stop();
  if (_episode || !_callbacks.canRecover()) return;
  _episode = Episode{.startPosition = position};
  scheduleCheck();
}

void VodBufferRecovery::progress() {
  endEpisode();
  // Not restarted while it runs, or frequent reports of progress would keep putting off the
  // minute.
  if (!_progressTimer.isActive()) _progressTimer.once(60s, [this] { _attempts = 0; });
}

void VodBufferRecovery::cancel() {
  endEpisode();
  _progressTimer.stop();
}

void VodBufferRecovery::reset() {
  cancel();
  _attempts = 0;
}

void VodBufferRecovery::endEpisode() {
  _episode.reset();
  _checks.end();
  _checkTimer.stop();
}

void VodBufferRecovery::scheduleCheck() {
  _checkTimer.once(checkPeriod, [this] { detach(check()); });
}

QCoro::Task<> VodBufferRecovery::check() {
  const auto wanted = _checks.now();
  const auto cached = co_await _callbacks.cachedSeconds();
  if (!wanted()) co_return;
  if (!_callbacks.canRecover()) co_return cancel();

  Episode& episode = *_episode;
  episode.elapsed += checkPeriod;
  // Measured against the previous check, so a cache creeping from 3.0 to 3.4 to 3.8 counts as
  // stuck. The third such check in a row reaches 18 s.
  const bool grew = cached && *cached >= episode.lastCached + leastGrowth;
  episode.stuck = grew ? 0s : episode.stuck + checkPeriod;
  episode.lastCached = cached.value_or(episode.lastCached);

  if (episode.elapsed >= releaseAfter && episode.lastCached >= _callbacks.releaseAt() &&
      !std::exchange(episode.released, true))
    _callbacks.onRelease(episode.lastCached);

  if (episode.stuck >= stuckLimit ||
      (episode.elapsed >= longestEpisode && !_callbacks.holdLonger()))
    giveUp(episode.startPosition);
  else
    scheduleCheck();
}

// The position comes by value because cancel() destroys the episode it was read from.
void VodBufferRecovery::giveUp(double position) {
  cancel();
  if (_attempts < mostFilmAttempts)
    _callbacks.onReconnect(++_attempts, position);
  else
    _callbacks.onExhausted();
}
