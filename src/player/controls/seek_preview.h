#pragma once

#include <chrono>
#include <optional>

/// Adds up a run of Left and Right presses into one target, so that the stream is asked for one
/// seek and not for one per press.
class SeekPreview {
public:
  /// One press of a seek key.
  struct Press {
    int seconds = 0;                 ///< Negative: backwards.
    bool repeat = false;             ///< Sent by a held key.
    std::chrono::milliseconds at{0}; ///< On a monotonic clock.
  };

  /// Adds a press; false when it was dropped. A `duration` of 0 means "not known".
  bool move(Press press, int position, int duration);

  /// The second that the run has reached; none outside a run.
  std::optional<int> target() const { return _target; }
  /// How far the run has moved from where it began.
  int deltaSeconds() const { return _target ? *_target - _origin : 0; }

  /// Ends the run. A key that is still held keeps its slow pace.
  std::optional<int> takeTarget();
  void reset() { *this = {}; }

private:
  int _origin = 0;
  std::optional<int> _target;
  std::chrono::milliseconds _lastMoveAt{0};
  int _direction = 0;
};
