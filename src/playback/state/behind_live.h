#pragma once

#include "base/clock.h"

#include <algorithm>

/// How far the viewer's pauses have put a channel behind the broadcast.
class BehindLive {
public:
  void pause() {
    if (!_pausedAt) _pausedAt = Clock::steady();
  }
  void resume() {
    _pausedTotal = span();
    _pausedAt.reset();
  }
  /// The stream had broken, and goes on with what is broadcast now. What has arrived before, up to
  /// `position`, is played first.
  void takenUp(double position) { _seam = {position, Clock::steady()}; }
  void positionChanged(double position) {
    // Behind the seam the times may begin anew.
    const bool isPast = _seam && (position > _seam->position || position < _position - 5);
    _position = position;
    if (isPast) _pausedTotal = std::min(_pausedTotal, Clock::steady() - _seam->broadcastAt);
    if (isPast) _seam.reset();
  }
  Millis span() const { return _pausedTotal + (_pausedAt ? Clock::steady() - *_pausedAt : 0ms); }

private:
  struct Seam {
    double position;
    Millis broadcastAt;
  };

  std::optional<Millis> _pausedAt;
  Millis _pausedTotal{};
  double _position = 0;
  std::optional<Seam> _seam;
};
