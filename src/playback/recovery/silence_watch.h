#pragma once

#include "playback/state/playback_state.h"

/// Notices a channel whose provider has fallen silent while the connection stands. The engine
/// itself would wait for minutes.
class SilenceWatch {
public:
  /// `silent`: nothing has arrived for 15 s, and nothing is left to play.
  SilenceWatch(const PlaybackState& state, std::function<void()> silent);

  /// For the attempt that has just opened; the watch ends with it.
  void start();

private:
  void lookLater();
  QCoro::Task<> look();

  const PlaybackState& _state;
  const std::function<void()> _silent;
  QString _arrivedUntil;
  Millis _quiet{};
  Timer _timer;
};
