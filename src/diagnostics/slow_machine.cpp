#include "diagnostics/slow_machine.h"

namespace {

/// Twenty pictures a second: below that nothing seems to move.
constexpr Millis slow = 50ms;
constexpr int enoughFrames = 60;
constexpr int enoughMinutes = 3;

} // namespace

bool SlowMachine::count(Millis frame) {
  const Millis now = Clock::steady();
  if (_frames == 0) _minuteEnds = now + 1min;
  ++_frames;
  _slowFrames += frame > slow;
  // A minute in which somebody only looks has hardly a frame, and goes on.
  if (now < _minuteEnds || _frames < enoughFrames) return false;
  _slowMinutes = 2 * _slowFrames > _frames ? _slowMinutes + 1 : 0;
  _frames = _slowFrames = 0;
  if (_slowMinutes < enoughMinutes) return false;
  _slowMinutes = 0;
  return true;
}
