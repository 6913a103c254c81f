#pragma once

#include "base/clock.h"

class QObject;

/// What couldn't be fetched for want of a network is asked for again in rounds, this far apart.
inline constexpr Millis retryRoundEvery = 30s;

/// Runs `action` once in the next round, if `owner` still lives. Interface thread only.
void onNextRetry(QObject* owner, std::function<void()> action);
