/*
 * Swaps what plays for another request in one asynchronous run, which checks after each wait
 * whether its turn has been ended by a newer run, `cancel` or `dispose`.
 */
#include "player/playback_handoff.h"

void PlaybackHandoff::leaveEarly() {
  if (!_disposed && !_busy && !std::exchange(_hasLeft, true)) _steps.stop();
}

void PlaybackHandoff::comeBack() {
  if (!_busy && std::exchange(_hasLeft, false)) _steps.recover();
}

QCoro::Task<bool> PlaybackHandoff::run(Resolver resolve) {
  if (_disposed || _busy) co_return false;
  const auto current = _turn.next();
  const auto request = co_await resolve();
  if (!current()) co_return false;
  if (!request || !request->hasStream() || !_steps.stillWanted()) {
    comeBack();
    co_return false;
  }

  _busy = true;
  // While this waits, `_busy` turns away new runs and `cancel`, so of the methods here only
  // `dispose` can still end the turn.
  co_await _steps.stop();
  if (!current()) co_return false;
  _busy = _hasLeft = false;
  if (!_steps.stillWanted()) {
    _steps.recover();
    co_return false;
  }
  _steps.replace(*request);
  co_return true;
}

void PlaybackHandoff::cancel() {
  if (!_busy) _turn.end();
}

void PlaybackHandoff::dispose() {
  _disposed = true;
  _turn.end();
}
