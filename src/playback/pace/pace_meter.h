#pragma once

#include "playback/ahead/disk_cache_guard.h"
#include "playback/opening/stream_opener.h"
#include "playback/recovery/pause_wait.h"

/// Measures every five seconds how fast a film's source delivers beside what the film consumes. It
/// tells the `PauseWait`, and remembers it for the next title of that source and series.
class PaceMeter {
public:
  /// `onFullySaved`: the rest of the title is in the engine's cache.
  PaceMeter(const PlaybackState& state, const StreamOpener& opener, const DiskCacheGuard& disk,
            PauseWait& pauseWait, std::function<void()> onFullySaved);

  void start();
  void stop() { _timer.stop(); }

private:
  struct Sample {
    Millis at;
    double cached;
    double position;
  };

  QCoro::Task<> measure();
  double deliveredSince(const Sample& before, const Sample& now, double rate) const;
  void remember(const Pace& pace);

  const PlaybackState& _state;
  const StreamOpener& _opener;
  const DiskCacheGuard& _disk;
  PauseWait& _pauseWait;
  const std::function<void()> _onFullySaved;
  std::optional<Sample> _last;
  std::optional<Millis> _rememberedAt;
  Timer _timer;
};
