#pragma once

#include "playback/state/playback_state.h"

/// Compares the engine's dropped frames from one probe to the next with what the stream should have
/// shown, and says which reports that calls for.
class FrameDrops {
public:
  /// -1 where the engine gave none.
  struct Counters {
    int drops = -1;
    int decoderDrops = -1;
    int mistimed = -1;
  };
  struct Window {
    Counters added;
    double seconds = 0;
    double expectedFrames = 0;
    bool reportDrops = false;
    bool reportSmoothness = false;
  };

  Window note(const Counters& counters, double framesPerSecond, Millis now);

private:
  Counters _last;
  Millis _lastAt{};
  int _voDropReports = 0;
  int _smoothReports = 0;
};

/// Every 25 s of running playback, journals how smooth it is, and reports it when it is jerky.
class HealthProbe {
public:
  explicit HealthProbe(const PlaybackState& state) : _state(state) {}

  void start();
  void stop() { _timer.stop(); }
  void resetMeasurements() { _frames = {}; }

private:
  QCoro::Task<> probe();

  const PlaybackState& _state;
  FrameDrops _frames;
  Timer _timer;
};
