#pragma once

#include "playback/state/engine_tuning.h"

enum class VideoHealth { Unknown, Healthy, Suspect, Failed };

/// Judges from the engine's frame counters whether pictures still arrive. Two bad samples in a row
/// are a failure.
class VideoHealthMonitor {
public:
  struct Sample {
    bool active = true; ///< playback should be running
    std::optional<qint64> drops;
    Millis now{};
    bool hasVideo = true;
    std::optional<double> vfFps; ///< what the video output receives
    std::optional<double> containerFps;
    /// A channel may show a slide for hours: only dropped pictures count against it.
    bool mayStandStill = false;
  };

  VideoHealth sample(const Sample& sample);
  void reset() { *this = {}; }

private:
  int _strikes = 0;
  std::optional<Sample> _previous;
};

/// Notices a picture that has frozen while the sound goes on, and tries software decoding once
/// before it gives the picture up.
class PictureCheck {
public:
  struct Callbacks {
    std::function<void()> switchedToSoftware;
    std::function<void()> pictureDead;
  };

  PictureCheck(const PlaybackState& state, EngineTuning& tuning, Callbacks callbacks);

  /// At the first position of an open; the checks end with that attempt.
  void start();
  void forgetSamples() { _monitor.reset(); }
  /// While the viewer picks a place to seek to, nothing is judged.
  void setSeekPending(bool pending) { _seekPending = pending; }

private:
  bool isActive() const { return _state.isRunning() && !_seekPending; }
  void schedule(Millis after);
  QCoro::Task<> check();
  QCoro::Task<> handleDeadPicture(bool framesArrive);

  const PlaybackState& _state;
  EngineTuning& _tuning;
  const Callbacks _callbacks;
  VideoHealthMonitor _monitor;
  double _highestFps = 0;
  bool _seekPending = false;
  bool _softwareTried = false;
  Timer _timer;
};
