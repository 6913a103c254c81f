/*
 * Counts a hole's bytes and tells their speed from samples taken each second.
 */
#include "relay/worker/gap_speed.h"

GapSpeed::GapSpeed(std::function<void(double)> tell) : _tell(std::move(tell)) {
  _timer.every(1s, [this] { tick(); });
}

GapSpeed::~GapSpeed() { tell(0); }

void GapSpeed::tick() {
  const Millis now = Clock::steady();
  _samples.push_back({now, _bytes});
  while (_samples.size() > 2 && now - _samples[1].at >= 5s) _samples.pop_front();
  // At 6 s the sample of 0 s has gone, since that of 1 s is already 5 s old.
  const Sample& first = _samples.front();
  if (now - _began >= 3s && now > first.at)
    tell(double(_bytes - first.bytes) * 1000 / double((now - first.at).count()));
}

void GapSpeed::tell(double speed) {
  if (std::exchange(_told, speed) != speed) _tell(speed);
}
