/*
 * Keeps the wanted percentage apart from what the engine is told, so that playback can begin
 * silent and rise to it by timer. A volume set before the stream is accepted is only stored.
 */
#include "playback/state/playback_volume.h"

#include "store/store.h"
#include "ui/theme/perf.h"

namespace {

constexpr int fadeSteps = 6;
constexpr Millis fadeStepLength = 90ms;

} // namespace

PlaybackVolume::PlaybackVolume(const PlaybackState& state) : _state(state) {
  if (state.isLive())
    _percent = Store::get().channels().volume(state.request.item->id).value_or(100);
}

void PlaybackVolume::set(double percent) {
  _percent = std::clamp(percent, 0.0, loudest);
  if (_state.accepted) restore();
}

void PlaybackVolume::prepare() {
  if (Perf::reduced())
    restore();
  else
    _state.engine->setVolume(0);
}

void PlaybackVolume::fadeIn() {
  if (!std::exchange(_fadedIn, true)) fadeStep(1);
}

void PlaybackVolume::restore() {
  _fadedIn = true;
  cancelFade();
  _state.engine->setVolume(_percent);
}

void PlaybackVolume::fadeStep(int step) {
  _fadeTimer.once(fadeStepLength, [this, step] {
    if (step == fadeSteps) return restore();
    // At 200 percent five steps set about 17 to 83, then restore() jumps to 200.
    _state.engine->setVolume(step * std::min(_percent, 100.0) / fadeSteps);
    fadeStep(step + 1);
  });
}
