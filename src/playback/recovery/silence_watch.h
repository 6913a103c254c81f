#pragma once

#include "playback/state/playback_state.h"

/// Notices a channel that stands still while its connection stands: the provider sends nothing, or
/// no more sound, for which the picture then waits. The engine itself would wait for minutes or for
/// ever.
class SilenceWatch {
public:
  /// `silent`: for 15 s nothing has arrived and nothing is left to play, or nothing has moved
  /// though the engine waits for nothing.
  SilenceWatch(const PlaybackState& state, std::function<void()> silent);

  /// For the attempt that has just opened; the watch ends with it.
  void start();

private:
  void lookLater();
  QCoro::Task<> look();

  const PlaybackState& _state;
  const std::function<void()> _silent;
  EngineReadings _last;
  Millis _quiet{};
  Millis _still{};
  Timer _timer;
};
