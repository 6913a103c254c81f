#include "playback/recovery/silence_watch.h"

namespace {

constexpr Millis silenceStep = 1500ms;
constexpr Millis longestSilence = 15s;

} // namespace

SilenceWatch::SilenceWatch(const PlaybackState& state, std::function<void()> silent)
    : _state(state), _silent(std::move(silent)) {}

void SilenceWatch::start() {
  _quiet = _still = 0ms;
  if (_state.isLive()) lookLater();
}

void SilenceWatch::lookLater() {
  _timer.once(silenceStep, [this, wanted = _state.attempt.now()] {
    if (wanted()) detach(look());
  });
}

QCoro::Task<> SilenceWatch::look() {
  const auto wanted = _state.attempt.now();
  const auto now = co_await _state.engine->readAll({"demuxer-cache-time", "time-pos", "audio-pts"});
  if (!wanted()) co_return;
  const auto before = std::exchange(_last, now);
  // A reading that is missing has not moved: an empty cache has no end.
  const auto moved = [&](const QString& name) {
    return !now[name].isEmpty() && now[name] != before[name];
  };
  const auto add = [this](Millis& span, bool ends) {
    // A paused channel's cache may simply be full.
    span = ends || !_state.wantPlaying ? 0ms : span + silenceStep;
  };
  add(_quiet, moved("demuxer-cache-time"));
  // Under a slide only the sound moves, and on a slow line neither while the reserve is gathered.
  add(_still, _state.buffering || moved("time-pos") || moved("audio-pts"));
  if ((_quiet >= longestSilence && _state.buffering) || _still >= longestSilence)
    _silent();
  else
    lookLater();
}
