#pragma once

#include "base/waiting.h"

/// Watches a film that buffers. When the cache stops growing for 18 s, or the wait lasts two
/// minutes, it reconnects, twice at most; a minute of clean playback makes it forget.
class VodBufferRecovery {
public:
  struct Callbacks {
    std::function<bool()> canRecover;
    std::function<QCoro::Task<std::optional<double>>()> cachedSeconds;
    std::function<void(int attempt, double position)> onReconnect;
    std::function<void()> onExhausted;
    /// The wait is long and enough is cached: play that.
    std::function<void(double cached)> onRelease;
    std::function<double()> releaseAt;
    /// The viewer has been told of a long wait: it may last while the cache grows.
    std::function<bool()> holdLonger = [] { return false; };
  };

  explicit VodBufferRecovery(Callbacks callbacks) : _callbacks(std::move(callbacks)) {}

  void buffering(double position);
  void progress();
  /// The stream gives nothing more: another is opened there, unless two already were.
  void giveUp(double position);
  /// Keeps the count of attempts.
  void cancel();
  void reset();

private:
  /// One stretch of buffering.
  struct Episode {
    double startPosition = 0;
    Millis elapsed{};
    Millis stuck{};
    double lastCached = 0;
    bool released = false;
  };

  void endEpisode();
  void scheduleCheck();
  QCoro::Task<> check();

  const Callbacks _callbacks;
  std::optional<Episode> _episode;
  Turn _checks;
  Timer _checkTimer;
  Timer _progressTimer;
  int _attempts = 0;
};
