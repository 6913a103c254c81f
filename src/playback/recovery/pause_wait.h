#pragma once

#include "playback/state/playback_state.h"

/// How a source keeps up with a title. Each is 0 while unknown.
struct Pace {
  double rate = 0;  ///< bytes in a second of media
  double speed = 0; ///< bytes that arrive in a second
  double lead = 0;  ///< seconds of media to have in hand so that the rest plays through
};

/// The one writer of the engine's "cache-pause-wait": the seconds of media it gathers after a stall
/// before it plays on. Of all who have a say, the first in this order decides: a steady wait, a
/// release, the start of the stream, a seek, the pace of the source, the cushion.
class PauseWait {
public:
  explicit PauseWait(const PlaybackState& state) : _state(state) {}

  void setCushion(double seconds);
  double cushion() const { return _cushion; }
  void setPace(const Pace& pace);
  const Pace& pace() const { return _pace; }
  /// What is wanted, whatever a steady wait or a release has made of it.
  double seconds() const;

  /// These two hold until they are called with none.
  void setForSteadyWait(std::optional<double> seconds);
  void setForStart(std::optional<double> seconds);
  /// Somebody waits on purpose, for more than the cushion.
  bool isBanking() const { return _steady || _start > _cushion; }
  bool isSteady() const { return bool(_steady); }

  /// Until the buffering that follows ends, or for 25 s.
  void softenForSeek();
  // These two hold until the current buffering ends.
  /// Plays what is `cached`.
  void release(double cached);
  void settleForCushion();
  void bufferingEnded();
  /// Ends all that holds for one buffering.
  void reset();

private:
  void apply();

  const PlaybackState& _state;
  double _cushion = 10;
  Pace _pace;
  std::optional<double> _steady;
  std::optional<double> _released;
  std::optional<double> _start;
  bool _cushionOnly = false;
  /// Runs while the wait is softened.
  Timer _cushionTimer;
  QString _applied;
};
