/*
 * Samples the engine's frame rate and drop count to find a picture that has died, then tries
 * software decoding or gives it up. `check` reads the values, `VideoHealthMonitor::sample`
 * compares them with the previous sample, and the verdict either sets the delay to the next check
 * or leads to `handleDeadPicture`. Each check schedules its successor, so the chain ends once the
 * attempt is over or the picture is given up.
 */
#include "playback/health/video_health.h"

#include "diagnostics/telemetry.h"

namespace {

constexpr Millis soon = 8s;
constexpr double leastFps = 0.5;

// Reads `containerFps` without a test; `sample` has made sure of it before it calls this.
bool dropsHeavily(const VideoHealthMonitor::Sample& before, const VideoHealthMonitor::Sample& now) {
  if (!before.drops || !now.drops || now.now <= before.now) return false;
  const auto drops = double(*now.drops - *before.drops);
  const double seconds = std::chrono::duration<double>(now.now - before.now).count();
  // At 25 frames per second and 8 s between samples, 200 frames are due and 101 drops are heavy.
  // The floor of 60 decides when samples lie close together.
  return drops > 60 && drops > *now.containerFps * seconds * 0.5;
}

} // namespace

VideoHealth VideoHealthMonitor::sample(const Sample& sample) {
  // Also clears the strikes, so two bad samples count only if nothing unjudgeable came between
  // them.
  if (!sample.active || !sample.hasVideo || sample.containerFps.value_or(0) <= 5 ||
      sample.vfFps.value_or(-1) < 0) {
    reset();
    return VideoHealth::Unknown;
  }
  const auto previous = std::exchange(_previous, sample);
  const bool moves = sample.mayStandStill || *sample.vfFps > leastFps;
  if (moves && !(previous && dropsHeavily(*previous, sample))) {
    _strikes = 0;
    return VideoHealth::Healthy;
  }
  return ++_strikes == 1 ? VideoHealth::Suspect : VideoHealth::Failed;
}

PictureCheck::PictureCheck(const PlaybackState& state, EngineTuning& tuning, Callbacks callbacks)
    : _state(state), _tuning(tuning), _callbacks(std::move(callbacks)) {}

void PictureCheck::start() {
  _monitor.reset();
  schedule(soon);
}

void PictureCheck::schedule(Millis after) {
  _timer.once(after, [this, wanted = _state.attempt.now()] {
    if (wanted()) detach(check());
  });
}

QCoro::Task<> PictureCheck::check() {
  // Starts over while paused or seeking, so no sample from before is compared with one from after.
  if (!isActive()) co_return start();
  const auto wanted = _state.attempt.now();
  const auto read = co_await _state.engine->readAll(
      {"estimated-vf-fps", "container-fps", "decoder-frame-drop-count"});
  if (!wanted()) co_return;

  auto vfFps = numberIn(read["estimated-vf-fps"]);
  if (vfFps && _state.engine->showsFields()) *vfFps /= 2; // as many as are decoded
  // A channel is opened before its rate has been measured.
  if (_state.isLive()) _highestFps = std::max(_highestFps, vfFps.value_or(0));
  // A live channel without a container rate is judged by the highest rate measured so far. A film
  // without one gets 0, which makes the verdict `Unknown` and the next check come after 8 s.
  const auto verdict =
      _monitor.sample({.active = isActive(),
                       .drops = numberIn(read["decoder-frame-drop-count"]),
                       .now = Clock::steady(),
                       .hasVideo = !_state.engine->tracks().of(EngineTrack::Type::Video).isEmpty(),
                       .vfFps = vfFps,
                       .containerFps = numberIn(read["container-fps"]).value_or(_highestFps),
                       .mayStandStill = _state.isLive()});
  // `Failed` implies that `vfFps` has a value, as `sample` answers `Unknown` without one.
  if (verdict == VideoHealth::Failed)
    co_await handleDeadPicture(*vfFps > leastFps);
  else
    schedule(verdict != VideoHealth::Healthy ? soon : _state.isLive() ? 20s : 30s);
}

QCoro::Task<> PictureCheck::handleDeadPicture(bool framesArrive) {
  // `_softwareTried` is set only if hardware decoding was in use, and `start` doesn't clear it, so
  // later attempts get no second try.
  const bool trySoftware = !_tuning.softwareDecode() && !std::exchange(_softwareTried, true);
  const QSize size = _state.engine->videoSize();
  const Json facts{{"why", framesArrive ? "decoder_drops" : "no_frames"},
                   {"res", u"%1x%2"_qs.arg(size.width()).arg(size.height())},
                   {"fix", trySoftware ? "sw" : "pause"}};
  Telemetry::event(u"video_dead"_qs, facts);

  if (trySoftware) {
    const auto wanted = _state.attempt.now();
    const bool applied = co_await _tuning.trySoftwareDecoding();
    if (!wanted()) co_return;
    if (applied) {
      // Fresh samples, so the new decoder isn't judged by the old one's strikes.
      start();
      co_return _callbacks.switchedToSoftware();
    }
  }
  Telemetry::report(u"video_dead"_qs, u"Video pipeline failed; playback paused"_qs, facts);
  _callbacks.pictureDead();
}
