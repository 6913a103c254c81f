#include "playback/recovery/silence_watch.h"

namespace {

constexpr Millis silenceStep = 1500ms;
constexpr Millis longestSilence = 15s;

} // namespace

SilenceWatch::SilenceWatch(const PlaybackState& state, std::function<void()> silent)
    : _state(state), _silent(std::move(silent)) {}

void SilenceWatch::start() {
  _quiet = 0ms;
  if (_state.isLive()) lookLater();
}

void SilenceWatch::lookLater() {
  _timer.once(silenceStep, [this, wanted = _state.attempt.now()] {
    if (wanted()) detach(look());
  });
}

QCoro::Task<> SilenceWatch::look() {
  const auto wanted = _state.attempt.now();
  const QString until = co_await _state.engine->read(u"demuxer-cache-time"_qs);
  if (!wanted()) co_return;
  // An empty cache has no end, and a paused channel's may simply be full.
  const bool grew = !until.isEmpty() && std::exchange(_arrivedUntil, until) != until;
  _quiet = grew || !_state.wantPlaying ? 0ms : _quiet + silenceStep;
  if (_quiet >= longestSilence && _state.buffering)
    _silent();
  else
    lookLater();
}
