#include "playback/recovery/pause_wait.h"

#include "diagnostics/telemetry.h"

void PauseWait::setCushion(double seconds) {
  _cushion = seconds;
  apply();
}

double PauseWait::seconds() const { return _cushionTimer.isActive() ? 1.5 : _cushion; }

void PauseWait::softenForSeek() {
  if (_state.isLive()) return;
  _released.reset();
  _cushionTimer.once(25s, [this] { apply(); });
  apply();
}

void PauseWait::release(double cached) {
  Telemetry::event(u"stop_released"_qs, {{"wait", QString::number(seconds())},
                                         {"cached", QString::number(cached, 'f', 1)}});
  _released = std::min(std::max(cached - 0.5, 1.0), cached);
  apply();
}

void PauseWait::bufferingEnded() {
  if (_released || _cushionTimer.isActive()) reset();
}

void PauseWait::reset() {
  _released.reset();
  _cushionTimer.stop();
  apply();
}

void PauseWait::apply() const {
  _state.engine->set(u"cache-pause-wait"_qs,
                     QString::number(_released.value_or(seconds()), 'f', 1));
}
