/*
 * Drives one timer from three properties, starting over whenever one changes.
 */
#include "ui/controls/countdown.h"

void Countdown::componentComplete() {
  // Connected only now, so that the initial values don't each start it.
  connect(this, &Countdown::changed, this, &Countdown::restart);
  restart();
}

void Countdown::restart() {
  const auto action = [this] { emit elapsed(); };
  if (!_running)
    _timer.stop();
  else if (_repeat)
    _timer.every(Millis(_interval), action);
  else
    _timer.once(Millis(_interval), action);
}
