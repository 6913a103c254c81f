#pragma once

#include <algorithm>

#include "base/clock.h"

/// The time since it was made, by the `Clock` or in reality, whichever is more: a test may skip a
/// wait of the peers, and a frozen clock doesn't make it endless.
class Stopwatch {
public:
  Millis elapsed() const {
    const auto real = std::chrono::steady_clock::now() - _realStart;
    return std::max(std::chrono::duration_cast<Millis>(real), Clock::steady() - _start);
  }

private:
  std::chrono::steady_clock::time_point _realStart = std::chrono::steady_clock::now();
  Millis _start = Clock::steady();
};
