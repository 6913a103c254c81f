#include "player/controls/time_texts.h"

#include <cmath>

#include "ui/texts/i18n.h"

QString playTime(int seconds) {
  const auto twoDigits = [](int value) { return QString::number(value).rightJustified(2, u'0'); };
  const QString withinHour = twoDigits(seconds / 60 % 60) + u':' + twoDigits(seconds % 60);
  return seconds < 3600 ? withinHour : QString::number(seconds / 3600) + u':' + withinHour;
}

QString clockTime(const QDateTime& time) { return time.toLocalTime().toString(u"HH:mm"); }

QString endClock(const QDateTime& now, double duration, double position, double rate) {
  if (duration <= 0 || position >= duration || rate <= 0) return {};
  return clockTime(now.addMSecs(std::llround((duration - position) * 1000 / rate)));
}

QString timeLeftLine(const QDateTime& now, double duration, double position, double rate) {
  if (duration < 1) return {};
  const int minutes = static_cast<int>((duration - position) / 60);
  if (minutes < 0) return {};
  QString line = minutes < 1 ? I18n::l("Bientôt terminé", "Almost done")
                             : I18n::l("Reste %1 min", "%1 min left").arg(minutes);
  if (const QString end = endClock(now, duration, position, rate); !end.isEmpty())
    line += u"  ·  "_qs + I18n::l("fin à %1", "ends at %1").arg(end);
  return line;
}

QString behindText(int seconds) {
  if (seconds < 60) return u"%1s"_qs.arg(seconds);
  if (seconds % 60 == 0) return u"%1min"_qs.arg(seconds / 60);
  return u"%1min %2s"_qs.arg(seconds / 60).arg(seconds % 60);
}
