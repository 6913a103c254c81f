#pragma once
#include "ui/texts/format.h"

#include <QDate>
#include <QString>

// How the statistics and the recap write their figures.

/// "6.4"
inline QString exactHours(qint64 seconds) { return Format::decimal(double(seconds) / 3600); }
/// "9.5", and from ten hours on "10".
inline QString roundHours(qint64 seconds) {
  return seconds < 36'000 ? exactHours(seconds) : QString::number(qRound(double(seconds) / 3600));
}
/// "21h – 22h"
inline QString hourSpan(int hour) { return u"%1h – %2h"_qs.arg(hour).arg(hour + 1); }
/// "7/3"
inline QString dayAndMonth(QDate day) { return day.toString(u"d/M"); }
