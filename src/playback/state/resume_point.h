#pragma once

#include "playback/state/playback_state.h"

/// Where an open starts, and seeing to it that playback really gets there.
class ResumePoint {
public:
  /// `beforeSeek` is called whenever the engine is sent into the middle of the title.
  ResumePoint(const PlaybackState& state, std::function<void(double target)> beforeSeek);

  /// None: from the beginning.
  static std::optional<double> openStartFor(double knownDuration, bool live, bool startApplied,
                                            double resume, int startSeconds);

  /// The next opens go back to `position`; at 0, to the requested start unless `startApplied`.
  void resumeAt(double position, bool startApplied);
  /// The start position of an open that begins now.
  std::optional<double> beginOpen();
  void durationKnown();
  void openSucceeded();
  /// The viewer has chosen another place.
  void abandon();
  /// A seek to the resume point is under way: an end of the stream meanwhile is not the title's.
  bool isSeeking() const { return _seekTimer.isActive(); }

private:
  void landOrSeek(double target);
  void checkLanding();
  void seek(double target, int triesLeft);
  bool isFarFrom(double target) const;

  const PlaybackState& _state;
  const std::function<void(double)> _beforeSeek;
  double _resumeAt = 0;
  bool _startApplied = false;
  std::optional<double> _openAt;
  /// Taken by an open that has not played yet: if that fails, the next one needs it again.
  std::optional<double> _unreached;
  Timer _landingTimer;
  Timer _seekTimer;
};
