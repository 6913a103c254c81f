#pragma once
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

#include <QDate>
#include <QString>

#include <cmath>

// How the statistics and the recap write their figures.

/// "6.4"
inline QString exactHours(qint64 seconds) { return Format::decimal(double(seconds) / 3600); }
/// "9.5", and from ten hours on "10".
inline QString roundHours(qint64 seconds) {
  return seconds < 36'000 ? exactHours(seconds) : QString::number(qRound(double(seconds) / 3600));
}
/// What `roundHours` counts.
inline QString hoursLabel(qint64 seconds) {
  return I18n::plural(std::round(double(seconds) / 360) / 10, I18n::l("heure", "hour"),
                      I18n::l("heures", "hours"));
}
/// What stands below a number of days.
inline QString streakLabel(int days) {
  return I18n::plural(days, I18n::l("jour de suite", "day in a row"),
                      I18n::l("jours de suite", "days in a row"));
}
/// What stands below a number of titles.
inline QString finishedLabel(qsizetype titles) {
  return I18n::plural(double(titles), I18n::l("titre fini", "title finished"),
                      I18n::l("titres finis", "titles finished"));
}
/// "21h – 22h"
inline QString hourSpan(int hour) { return u"%1h – %2h"_qs.arg(hour).arg(hour + 1); }
/// "7/3"
inline QString dayAndMonth(QDate day) { return day.toString(u"d/M"); }
