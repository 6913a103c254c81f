#include "playback/recovery/live_stream_recovery.h"

namespace {

constexpr int mostAttempts = 3;
constexpr double healthySeconds = 30;

} // namespace

void LiveStreamRecovery::stoppedUnexpectedly() {
  if (isReconnectPending() || _pauseTimer.isActive() || _pauseBusy || !canResume()) return;
  if (_ended)
    streamEnded();
  else
    _pauseTimer.once(600ms, [this] { detach(checkPause()); });
}

QCoro::Task<> LiveStreamRecovery::checkPause() {
  if (!canResume()) co_return;
  _ended = _pauseBusy = true;
  const auto wanted = _pauseCheck.next();
  const bool resumed = co_await _callbacks.resumePause();
  if (!wanted()) co_return;
  _pauseBusy = false;
  _ended = resumed;
  if (!resumed) co_return;
  _pauseTimer.once(1s, [this] {
    if (canResume()) streamEnded();
  });
}

bool LiveStreamRecovery::streamEnded() {
  cancelPauseRecovery();
  if (isReconnectPending() || !_callbacks.canRecover()) return false;
  _healthySince.reset();
  if (_attempts >= mostAttempts) {
    _callbacks.onExhausted();
    return false;
  }
  const int attempt = ++_attempts;
  _reconnectTimer.once(1s * (1 << (attempt - 1)), [this, attempt] {
    if (_callbacks.canRecover()) _callbacks.onReconnect(attempt);
  });
  return true;
}

void LiveStreamRecovery::progress(double position) {
  if (isReconnectPending() || !_callbacks.canRecover()) return;
  if (!_healthySince || position < *_healthySince) _healthySince = position;
  if (position - *_healthySince < healthySeconds) return;
  _attempts = 0;
  _ended = false;
}

void LiveStreamRecovery::cancelPauseRecovery() {
  _pauseCheck.end();
  _pauseTimer.stop();
  _pauseBusy = false;
}

void LiveStreamRecovery::cancel() {
  cancelPauseRecovery();
  _reconnectTimer.stop();
  _healthySince.reset();
}

void LiveStreamRecovery::reset() {
  cancel();
  _ended = false;
  _attempts = 0;
}
