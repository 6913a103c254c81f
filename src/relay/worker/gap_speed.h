#pragma once

#include "base/clock.h"

#include <deque>

/// How fast the provider fills a hole, over the last five seconds. The engine can't measure that:
/// it sees the speed of the loopback interface.
class GapSpeed {
public:
  /// Told the bytes per second whenever they change: 0 in the first 3 s, and at the end.
  explicit GapSpeed(std::function<void(double)> tell);
  ~GapSpeed();

  void add(qint64 bytes) { _bytes += bytes; }

private:
  struct Sample {
    Millis at;
    qint64 bytes;
  };
  void tick();
  void tell(double speed);

  const std::function<void(double)> _tell;
  const Millis _began = Clock::steady();
  qint64 _bytes = 0;
  std::deque<Sample> _samples{{_began, 0}};
  double _told = 0;
  Timer _timer;
};
