#include "playback/recovery/pause_wait.h"

#include "relay/no_pause.h"

void PauseWait::setCushion(double seconds) {
  _cushion = seconds;
  apply();
}

void PauseWait::setPace(const Pace& pace) {
  _pace = pace;
  apply();
}

double PauseWait::seconds() const {
  if (_start) return *_start;
  if (_cushionTimer.isActive()) return 1.5;
  if (_cushionOnly) return _cushion;
  return std::round(NoPause::stopWait(_cushion, _pace.rate, _pace.lead, _pace.speed));
}

void PauseWait::setForSteadyWait(std::optional<double> seconds) {
  _steady = seconds;
  apply();
}

void PauseWait::setForStart(std::optional<double> seconds) {
  _start = seconds;
  apply();
}

void PauseWait::softenForSeek() {
  if (_state.isLive() || _start) return;
  _released.reset();
  _cushionTimer.once(25s, [this] { apply(); });
  apply();
}

void PauseWait::release(double cached) {
  _released = std::max(cached - 0.5, 1.0);
  apply();
}

void PauseWait::settleForCushion() {
  _cushionOnly = true;
  apply();
}

void PauseWait::bufferingEnded() { reset(); }

void PauseWait::reset() {
  _released.reset();
  _cushionOnly = false;
  _cushionTimer.stop();
  apply();
}

void PauseWait::apply() {
  const auto text = QString::number(_steady.value_or(_released.value_or(seconds())), 'f', 1);
  if (std::exchange(_applied, text) != text) _state.engine->set(u"cache-pause-wait"_qs, text);
}
