/*
 * Picks the stretch of time the grid covers from one given moment, and judges later whether an
 * hour fits into it. `opening` starts from `around` and can only move the end later, never the
 * start.
 */
#include "guide/grid/guide_window.h"

#include "ui/theme/perf.h"

namespace {
constexpr qint64 hour = 3600;
}

GuideWindow GuideWindow::around(const QDateTime& time) {
  const int intoHour = time.time().msecsSinceStartOfDay() % (hour * 1000);
  // At 20:25 this goes back 25 minutes and one hour more, so that full effects give 19:00 to
  // 08:00.
  const QDateTime start = time.addMSecs(-intoHour).addSecs(-hour);
  return {start, start.addSecs((Perf::reduced() ? 6 : 13) * hour)};
}

GuideWindow GuideWindow::opening(const QDateTime& now) {
  GuideWindow window = around(now);
  if (Perf::reduced()) return window;
  const QDate night = now.date().addDays(now.time().hour() >= 6 ? 1 : 0);
  // Counted from midnight, since 02:00 doesn't exist in the night when summer time begins.
  window.end = std::max(window.end, night.startOfDay().addSecs(2 * hour));
  return window;
}

bool GuideWindow::holdsHourFrom(const QDateTime& time) const {
  return time >= start && time.addSecs(hour) <= end;
}

bool GuideWindow::isFreshAt(const QDateTime& now) const {
  return end > now && now.secsTo(start) < 36 * hour;
}
