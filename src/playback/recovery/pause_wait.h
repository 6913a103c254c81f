#pragma once

#include "playback/state/playback_state.h"

/// The one writer of the engine's "cache-pause-wait": the seconds of media it gathers after a stall
/// before it plays on. That is the cushion, but less right after a seek, and less again when a wait
/// drags on although enough is there.
class PauseWait {
public:
  explicit PauseWait(const PlaybackState& state) : _state(state) {}

  void setCushion(double seconds);
  double cushion() const { return _cushion; }
  /// What is wanted, whatever a release has lowered it to.
  double seconds() const;

  /// Until the buffering that follows ends, or for 25 s.
  void softenForSeek();
  /// Until the current buffering ends.
  void release(double cached);
  void bufferingEnded();
  /// Back to the cushion.
  void reset();

private:
  void apply() const;

  const PlaybackState& _state;
  double _cushion = 10;
  std::optional<double> _released;
  /// Runs while the wait is softened.
  Timer _cushionTimer;
};
