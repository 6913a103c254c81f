#pragma once

#include "base/clock.h"

#include <optional>

/// Settles with other screens who has the account's line. Many providers give it to whoever asked
/// last, and cut the older stream: so one that is cut again soon after it was taken up is wanted
/// elsewhere. Taken up without end, it would end the other's picture each time, and two programs
/// would do that to each other for ever.
class LineContest {
public:
  /// The stream was cut: how long to rest before it is taken up again. None once it is lost.
  std::optional<Millis> takeUp();
  /// One more cut would be soon after the last.
  bool isOn() const;
  bool isLost() const { return _isLost; }
  /// The viewer wants the line.
  void reset() { *this = {}; }

private:
  std::optional<Millis> _cutAt;
  int _takenUp = 0;
  bool _isLost = false;
};
