#pragma once

#include "base/clock.h"

#include <algorithm>
#include <utility>

/// The pauses after which a question that got no answer is asked again by itself, each twice as
/// long as the one before. A box that starts with the television has its network some seconds
/// later; a router takes minutes.
class RetryPauses {
public:
  explicit RetryPauses(Millis first = 10s, Millis longest = 1min)
      : _first(first), _longest(longest) {}

  Millis next() { return std::exchange(_pause, std::min(2 * _pause, _longest)); }
  void reset() { _pause = _first; }

private:
  Millis _first;
  Millis _longest;
  Millis _pause = _first;
};
