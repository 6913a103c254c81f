#pragma once

#include "base/waiting.h"

/// Brings a live channel back when it ends or stops by itself: three reconnects, 1, 2 and 4 s after
/// the stop, and before those the cheap cure of lifting the engine's own pause. Thirty seconds of
/// good playback make it forget.
class LiveStreamRecovery {
public:
  struct Callbacks {
    std::function<bool()> canRecover;
    std::function<void(int attempt)> onReconnect;
    std::function<void()> onExhausted;
    /// The engine stands still although it should play.
    std::function<bool()> canResumePause;
    /// False when there was no pause to lift: the engine waits for its cache.
    std::function<QCoro::Task<bool>()> resumePause;
  };

  explicit LiveStreamRecovery(Callbacks callbacks) : _callbacks(std::move(callbacks)) {}

  void stoppedUnexpectedly();
  /// Whether a reconnect was scheduled.
  bool streamEnded();
  void progress(double position);

  void cancelPauseRecovery();
  /// Keeps the count of attempts.
  void cancel();
  void reset();
  bool isReconnectPending() const { return _reconnectTimer.isActive(); }

private:
  bool canResume() const { return _callbacks.canRecover() && _callbacks.canResumePause(); }
  QCoro::Task<> checkPause();

  const Callbacks _callbacks;
  Timer _pauseTimer;
  Turn _pauseCheck;
  bool _pauseBusy = false;
  /// Lifting the pause has been tried: the next stop reconnects at once.
  bool _ended = false;
  Timer _reconnectTimer;
  int _attempts = 0;
  std::optional<double> _healthySince;
};
