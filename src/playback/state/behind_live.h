#pragma once

#include "base/clock.h"

/// How far the viewer's pauses have put a time-shifted channel behind the broadcast.
class BehindLive {
public:
  void pause() {
    if (!_pausedAt) _pausedAt = Clock::steady();
  }
  void resume() {
    _pausedTotal = span();
    _pausedAt.reset();
  }
  Millis span() const { return _pausedTotal + (_pausedAt ? Clock::steady() - *_pausedAt : 0ms); }

private:
  std::optional<Millis> _pausedAt;
  Millis _pausedTotal{};
};
