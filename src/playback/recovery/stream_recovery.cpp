/*
 * Feeds the player's state changes to two recoveries, _live for channels and _vod for films, and
 * carries out what they decide: another connection, the end of the tries, or the end of a wait or
 * a pause. Their callbacks look at the state when they are called, not when they are made. A
 * channel is reconnected without a position, a film at the position that _vod names.
 */
#include "playback/recovery/stream_recovery.h"

#include "diagnostics/telemetry.h"

namespace {

QCoro::Task<std::optional<double>> cachedSecondsOf(EnginePlayer* engine) {
  co_return numberIn(co_await engine->read(u"demuxer-cache-duration"_qs));
}

} // namespace

StreamRecovery::StreamRecovery(const PlaybackState& state, PauseWait& pauseWait,
                               Callbacks callbacks)
    : _state(state), _pauseWait(pauseWait), _callbacks(std::move(callbacks)),
      _live(liveCallbacks()), _vod(vodCallbacks()) {}

LiveStreamRecovery::Callbacks StreamRecovery::liveCallbacks() {
  return {
      .canRecover = [this] { return _state.isLive() && _state.isWanted(); },
      .onReconnect =
          [this](int attempt) {
            Telemetry::event(u"live_reconnect"_qs, {{"attempt", attempt}});
            _callbacks.reconnect(std::nullopt);
          },
      .onExhausted =
          [this] {
            Telemetry::event(u"live_reconnect_exhausted"_qs);
            _callbacks.exhausted();
          },
      .canResumePause = [this] { return canResumeNativePause(); },
      .resumePause = [this] { return resumeNativePause(); },
  };
}

VodBufferRecovery::Callbacks StreamRecovery::vodCallbacks() {
  return {
      .canRecover = [this] { return !_state.isLive() && _state.isWanted() && _state.opened; },
      .cachedSeconds = [this] { return cachedSecondsOf(_state.engine.get()); },
      .onReconnect =
          [this](int attempt, double position) {
            Telemetry::event(u"vod_buffer_reconnect"_qs,
                             {{"attempt", attempt}, {"position", int(position)}});
            _callbacks.reconnect(position);
          },
      .onExhausted =
          [this] {
            Telemetry::event(u"vod_buffer_reconnect_exhausted"_qs);
            _callbacks.exhausted();
          },
      .onRelease =
          [this](double cached) {
            // The cached seconds come from an asynchronous read, so the buffering may be over by
            // now. A wait that is banking isn't cut short here.
            if (!_state.buffering || _pauseWait.isBanking()) return;
            Telemetry::event(u"stop_released"_qs, {{"wait", QString::number(_pauseWait.seconds())},
                                                   {"cached", QString::number(cached, 'f', 1)}});
            _pauseWait.release(cached);
          },
      .releaseAt = [this] { return _pauseWait.cushion(); },
      .holdLonger = [this] { return _pauseWait.isSteady(); },
  };
}

void StreamRecovery::positionChanged() {
  if (_state.isLive()) {
    if (_state.isRunning()) _live.progress(_state.position);
  } else if (_state.buffering) {
    _vod.buffering(_state.position);
  } else if (_state.isRunning()) {
    _vod.progress();
  }
}

void StreamRecovery::playingChanged() {
  if (_state.playing)
    _live.cancelPauseRecovery();
  else
    _live.stoppedUnexpectedly();
}

void StreamRecovery::bufferingChanged() {
  if (_state.buffering) return _vod.buffering(_state.position);
  _vod.cancel();
  // Films get here too; for them canResumeNativePause() is false.
  _live.stoppedUnexpectedly();
}

void StreamRecovery::foregroundChanged() {
  if (_callbacks.isInForeground())
    _live.stoppedUnexpectedly();
  else
    _live.cancelPauseRecovery();
}

void StreamRecovery::intentChanged() {
  cancel();
  // The engine itself is asked: a buffering that outlasts the change has just lost its watch
  // through cancel() and needs a new one.
  if (_state.engine->isBuffering()) _vod.buffering(_state.position);
}

void StreamRecovery::seeking(double target) {
  // The old wait is dropped first. The new one starts from the target, which _state.position
  // needn't have reached yet.
  _vod.cancel();
  _vod.buffering(target);
}

bool StreamRecovery::liveStreamEnded() {
  // On false, StreamLoss::reconnectChannel() doesn't let the stream go.
  if (!_live.streamEnded()) return false;
  Telemetry::event(u"live_disconnect"_qs, {{"pos", _state.second()}});
  return true;
}

void StreamRecovery::replayEndedEarly() { _vod.giveUp(_state.position); }

void StreamRecovery::cancel() {
  _live.cancel();
  _vod.cancel();
}

// StreamLoss calls this when a cut stream had lasted or the network was away, so that earlier
// tries don't count.
void StreamRecovery::reset() {
  _live.reset();
  _vod.reset();
}

// A stream that has played to its end is excluded: it needs a new connection, and lifting the
// pause would bring nothing.
bool StreamRecovery::canResumeNativePause() const {
  return _state.isLive() && _state.isWanted() && _state.opened && !_state.engine->isPlaying() &&
         !_state.engine->isCompleted() && _callbacks.isInForeground();
}

QCoro::Task<bool> StreamRecovery::resumeNativePause() {
  const auto wanted = _state.attempt.now();
  const auto read = co_await _state.engine->readAll({"pause", "paused-for-cache"});
  // The viewer may have paused or left during the read, so the condition is tested again.
  if (!wanted() || !canResumeNativePause()) co_return false;
  // With both properties at yes, the engine also waits for its cache, and it is left alone. The
  // same goes for a value that couldn't be read.
  if (read["pause"] != u"yes" || read["paused-for-cache"] != u"no") co_return false;
  Telemetry::event(u"live_pause_resume"_qs);
  _state.engine->setPaused(false);
  co_return true;
}
