#pragma once

// What benchmarks share.

#include <QElapsedTimer>
#include <QTimer>
#include <algorithm>

/// The longest that a timer of one millisecond had to wait for the interface thread.
template <class Work> double longestHoldOf(Work work) {
  double longest = 0;
  QElapsedTimer sinceTick;
  QTimer tick;
  tick.setTimerType(Qt::PreciseTimer);
  tick.callOnTimeout([&] {
    longest = std::max(longest, double(sinceTick.nsecsElapsed()) / 1e6 - 1);
    sinceTick.start();
  });
  sinceTick.start();
  tick.start(1);
  work();
  return longest;
}
