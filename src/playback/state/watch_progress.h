#pragma once

#include "playback/state/resume_point.h"

/// Writes how far a film or an episode has been watched into the store.
class WatchProgress {
public:
  /// `saved` hears of each second that was stored.
  WatchProgress(const PlaybackState& state, const ResumePoint& resume,
                std::function<void(int second)> saved);

  void newAttempt() { _hadPlayed = _hasPlayed; }
  /// What has played since was not the title.
  void forgetAttempt() { _hasPlayed = _hadPlayed; }
  /// Saves whenever playback is a minute away from the last save, in either direction.
  void positionChanged();
  /// Saves unless playback is within its first five seconds; says whether it is past them.
  bool saveIfStarted();
  /// The same as the viewer leaves, who often does so during the credits: an episode that the
  /// history then takes as watched counts.
  bool saveAtExit();
  /// Adds an episode to those that the child has watched today; only the first call counts.
  void countEpisode();

  /// Whether a stream that ends at `position` has played the whole title. Both are whole seconds.
  static bool isTrueEnd(int position, int duration);

private:
  void save();

  const PlaybackState& _state;
  const ResumePoint& _resume;
  const std::function<void(int)> _saved;
  /// Until then the position is only where the viewer has asked to start.
  bool _hasPlayed = false;
  bool _hadPlayed = false; ///< before the present attempt
  int _lastSavedSecond = 0;
  double _lastPosition = 0;
  double _watched = 0; ///< seconds since the last save, without those that were skipped
  bool _isSaved = false;
  bool _isFinished = false; ///< as it was last saved
  bool _isCounted = false;
};
