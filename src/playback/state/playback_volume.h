#pragma once

#include "playback/state/playback_state.h"

/// The volume of one playback, and its fade-in at the first picture.
class PlaybackVolume {
public:
  static constexpr double loudest = 200;

  /// A live channel starts at the volume remembered for it.
  explicit PlaybackVolume(const PlaybackState& state);

  double percent() const { return _percent; }
  /// Ends a running fade.
  void set(double percent);

  /// Before the first open: silence until the fade, or the full volume in the reduced modes.
  void prepare();
  /// Only the first call does anything.
  void fadeIn();
  void cancelFade() { _fadeTimer.stop(); }
  /// After a stop, which silences the engine. No fade follows.
  void restore();

private:
  void fadeStep(int step);

  const PlaybackState& _state;
  double _percent = 100;
  bool _fadedIn = false;
  Timer _fadeTimer;
};
