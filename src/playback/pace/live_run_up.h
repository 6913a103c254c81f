#pragma once

#include "playback/recovery/pause_wait.h"

/// Gets a channel's picture moving as early as it soundly can.
///
/// Left alone, the engine listens to a stream for a second before it plays, and for five when a
/// track starts late. It needn't: the stream's tables name every track. But that second is also the
/// reserve that evens out the network, and without it the first late packet would freeze the
/// picture for the whole cushion. So the reserve is gathered while the channel plays, a little too
/// slowly to be noticed, and for half a minute a stall waits for next to nothing.
class LiveRunUp {
public:
  /// `reopen`: the picture has turned out too large for the way that it was opened.
  LiveRunUp(const PlaybackState& state, PauseWait& pauseWait, std::function<void()> reopen)
      : _state(state), _pauseWait(pauseWait), _reopen(std::move(reopen)) {}

  /// Before every open, also a film's: the engine may have played a channel before.
  void prepare();
  /// `maySlowDown`: sound that is passed through to an amplifier can't be.
  void openSucceeded(bool maySlowDown);
  /// The engine is at its normal speed again, and has its cushion.
  void end();

private:
  QCoro::Task<> lookAtPicture();
  QCoro::Task<> lookAtReserve();
  void setSlow(bool slow);

  const PlaybackState& _state;
  PauseWait& _pauseWait;
  const std::function<void()> _reopen;
  bool _slow = false;
  Timer _lookTimer;
  Timer _endTimer;
};
