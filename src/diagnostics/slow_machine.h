#pragma once

#include "base/clock.h"

/// Tells a machine that is too slow for the effects from one that stutters now and then.
class SlowMachine {
public:
  /// A frame with all effects, and how long it took. True when it completes the third minute of use
  /// in a row in which most frames were slow.
  bool count(Millis frame);

private:
  Millis _minuteEnds{};
  int _frames = 0;
  int _slowFrames = 0;
  int _slowMinutes = 0;
};
