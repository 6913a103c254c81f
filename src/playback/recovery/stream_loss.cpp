#include "playback/recovery/stream_loss.h"

namespace {

/// A viewer isn't kept waiting for longer between two tries.
constexpr Millis longestRest = 5s;
constexpr Millis longestNotice = 2min;
constexpr Millis questionPause = 1min;

} // namespace

StreamLoss::StreamLoss(const PlaybackState& state, StreamRecovery& recovery, Callbacks callbacks)
    : _state(state), _recovery(recovery), _callbacks(std::move(callbacks)),
      _absence(state.request.localFile.isEmpty() ? state.request.url : QString(),
               _callbacks.changed) {}

QCoro::Task<std::optional<Millis>> StreamLoss::takeUp(StreamReport cut) {
  const auto wanted = _state.attempt.now();
  cut.isLive = _state.isLive();
  _wasCut = true;
  const auto verdict = co_await _judge.judge(cut);
  if (!wanted()) co_return std::nullopt;
  if (verdict.goesOn()) {
    if (cut.isLive && cut.lasted < longestNotice) detach(endIfNotice());
    co_return verdict.rest;
  }
  co_await _callbacks.learnStanding();
  if (!wanted()) co_return std::nullopt;
  _isLineLost = true;
  if (_state.buffering || !_state.opened) _callbacks.fail(Cause::LineLost);
  co_return std::nullopt;
}

/// In place of a channel, too, some providers send a notice, again and again. Others end every
/// stream after some seconds, and their panel isn't to be asked each time.
QCoro::Task<> StreamLoss::endIfNotice() {
  const Millis now = Clock::steady();
  if (_askedAt && now - *_askedAt < questionPause) co_return;
  _askedAt = now;
  const auto wanted = _question.next();
  if (co_await _callbacks.isLockedOut() && wanted() && _state.isWanted())
    _callbacks.fail(Cause::LiveLost);
}

QCoro::Task<> StreamLoss::channelEnded() {
  if (!_state.isWanted()) co_return;
  if (_isLineLost) co_return _callbacks.fail(Cause::LineLost);
  const StreamReport report = _state.engine->report();
  _callbacks.letGo();
  const auto wanted = _state.attempt.now();
  const auto rest = co_await takeUp(report);
  if (!rest || !wanted()) co_return;
  if (*rest == 0ms) _recovery.reset(); // it had lasted: that counts as no lost try
  reconnectChannel();
}

void StreamLoss::reconnectChannel() {
  if (_recovery.liveStreamEnded()) _callbacks.letGo();
}

QCoro::Task<> StreamLoss::filmCut() {
  const StreamReport report = _state.engine->report();
  _callbacks.letGo();
  const auto wanted = _state.attempt.now();
  const bool wasAway = co_await _absence.isOver();
  if (!wanted()) co_return;
  const auto rest = wasAway ? 0ms : co_await takeUp(report);
  if (!rest) co_return;
  co_await delay(*rest);
  if (wanted()) _callbacks.reopen();
}

QCoro::Task<> StreamLoss::filmRefused(int status) {
  _callbacks.letGo();
  const auto wanted = _state.attempt.now();
  const auto verdict = co_await _judge.judge({.status = status});
  if (!wanted()) co_return;
  if (verdict.rest > longestRest) co_return co_await giveUp(Cause::CutShort);
  co_await delay(verdict.rest);
  if (wanted()) _callbacks.reopen();
}

QCoro::Task<> StreamLoss::giveUp(Cause cause) {
  _callbacks.letGo();
  const auto wanted = _state.attempt.now();
  const bool wasAway = co_await _absence.isOver();
  if (!wanted()) co_return;
  if (!wasAway) {
    co_await _callbacks.learnStanding();
    if (wanted()) _callbacks.fail(cause);
    co_return;
  }
  reset();
  _recovery.reset();
  // A channel that was paused meanwhile is opened when it is to go on.
  if (_state.wantPlaying || !_state.isLive()) _callbacks.reopen();
}

void StreamLoss::reset() {
  _judge.reset();
  _question.end();
  _askedAt.reset();
  _isLineLost = false;
}
