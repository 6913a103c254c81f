/*
 * Puts the present time and date into words for QML and, while running, signals each new minute so
 * that they are read again. Every tick arms a single timer for the next one, so clearing the flag
 * ends the chain.
 */
#include "ambience/minute_clock.h"

#include "ui/texts/format.h"
#include "ui/texts/lang_dates.h"

MinuteClock::MinuteClock(QObject* parent) : QObject(parent) {
  connect(this, &MinuteClock::runningChanged, this, &MinuteClock::tick);
}

QString MinuteClock::time() { return Format::clock(Clock::now()); }

QString MinuteClock::date() {
  const QDate today = Clock::now().date();
  const QString month = LangDates::monthsShort().at(today.month() - 1);
  return u"%1 %2 %3"_qs.arg(today.day()).arg(month).arg(today.year());
}

QString MinuteClock::day() {
  const QDate today = Clock::now().date();
  return u"%1 %2 %3"_qs.arg(LangDates::daysLong().at(today.dayOfWeek() - 1),
                            QString::number(today.day()),
                            LangDates::monthsLong().at(today.month() - 1));
}

void MinuteClock::tick() {
  if (!_running) return _minute.stop();
  // At 09:05:40 this waits 60 - 40 = 20 s. Measured anew each time, small delays don't add up.
  _minute.once(1min - Millis(Clock::nowMs()) % 1min, [this] { tick(); });
  emit ticked();
}
