#pragma once

#include "playback/state/playback_state.h"

/// Where an open starts, and seeing to it that playback really gets there.
class ResumePoint {
public:
  struct Callbacks {
    /// The engine is about to be sent into the middle of the title.
    std::function<void(double target)> beforeSeek;
    /// The server lets nobody in there: the title plays from its beginning.
    std::function<void()> missed;
  };

  ResumePoint(const PlaybackState& state, Callbacks callbacks);

  /// Not within the last seconds, from which nothing is played any more.
  static bool liesBeforeEnd(double position, double duration);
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
  /// Playback stands before a resume point that it has never reached: that one is worth more.
  bool fallsShort() const;

private:
  void aimAt(double target);
  void judgeLater();
  void landOrSeek(double target);
  void checkLanding();
  void seek(double target, int triesLeft);
  bool isFarFrom(double target) const;

  const PlaybackState& _state;
  const Callbacks _callbacks;
  double _resumeAt = 0;
  bool _startApplied = false;
  std::optional<double> _openAt;
  /// Taken by an open that has not played yet: if that fails, the next one needs it again.
  std::optional<double> _unreached;
  /// Where playback was sent, until it is seen to have got there.
  std::optional<double> _goal;
  /// The same for the present open, until it is judged.
  std::optional<double> _target;
  bool _missed = false;
  Timer _verdictTimer;
  Timer _landingTimer;
  Timer _seekTimer;
};
