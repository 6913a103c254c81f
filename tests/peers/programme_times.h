#pragma once

#include "base/clock.h"

/// Sets the clock to an afternoon when no programme begins or ends for three minutes.
inline void goBetweenProgrammes() { Clock::set({{2026, 3, 3}, {14, 22}}); }
