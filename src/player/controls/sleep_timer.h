#pragma once

#include "base/clock.h"

/// Ends the evening after the minutes that the viewer has chosen.
class SleepTimer {
public:
  explicit SleepTimer(std::function<void()> due) : _due(std::move(due)) {}

  int minutes() const { return _minutes; }

  /// Counts from now; 0 turns it off.
  void set(int minutes) {
    _minutes = minutes;
    if (minutes > 0)
      _timer.once(std::chrono::minutes(minutes), _due);
    else
      _timer.stop();
  }

private:
  const std::function<void()> _due;
  int _minutes = 0;
  Timer _timer;
};
