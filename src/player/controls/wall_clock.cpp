/*
 * Keeps the text at the time of day: while the clock is on, tick() arms itself again for 20
 * seconds later, and a changed setting runs it at once to fill or empty the text.
 */
#include "player/controls/wall_clock.h"

#include "store/store.h"
#include "ui/texts/format.h"

WallClock::WallClock(QObject* parent) : QObject(parent) {
  connect(&Store::get(), &Store::settingChanged, this, &WallClock::tick);
  tick();
}

bool WallClock::isOn() { return Store::get().settings().get(setting::playerShowClock); }

void WallClock::setOn(bool on) { Store::get().settings().set(setting::playerShowClock, on); }

void WallClock::tick() {
  const QString text = isOn() ? Format::clock(Clock::now()) : QString();
  if (isOn()) _timer.once(20s, [this] { tick(); });
  if (std::exchange(_text, text) != text) emit changed();
}
