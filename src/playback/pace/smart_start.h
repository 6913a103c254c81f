#pragma once

#include "playback/opening/stream_opener.h"
#include "playback/recovery/pause_wait.h"

/// Holds back the first picture of a title whose source is known to be slow, until half a minute or
/// more of it is there, but for 15 s at most. Once per playback.
class SmartStart {
public:
  SmartStart(const PlaybackState& state, const StreamOpener& opener, PauseWait& pauseWait)
      : _state(state), _opener(opener), _pauseWait(pauseWait) {}

  /// Before every open.
  void arm();
  void end();

  /// How long to hold. `fill`: the seconds that gathering the lead is expected to take.
  static Millis capFor(double fill, double lead);

private:
  const PlaybackState& _state;
  const StreamOpener& _opener;
  PauseWait& _pauseWait;
  bool _used = false;
  bool _active = false;
  Timer _capTimer;
};
