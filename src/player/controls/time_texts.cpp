/*
 * Words the time at which a title ends and how much of it is left.
 */
#include "player/controls/time_texts.h"

#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

#include <cmath>

QString endClock(const QDateTime& now, double duration, double position, double rate) {
  if (duration <= 0 || position >= duration || rate <= 0) return {};
  // At 1800 of 5400 seconds and a rate of 1.5, 3600 seconds remain, which pass in 40 minutes.
  return Format::clock(now.addMSecs(std::llround((duration - position) * 1000 / rate)));
}

QString timeLeftLine(const QDateTime& now, double duration, double position, double rate) {
  if (duration < 1) return {};
  // Minutes of the title, not divided by `rate`; 59 seconds give 0 and so "Almost done".
  const int minutes = static_cast<int>((duration - position) / 60);
  if (minutes < 0) return {};
  QString line = minutes < 1 ? I18n::l("Bientôt terminé", "Almost done")
                             : I18n::l("Reste %1 min", "%1 min left").arg(minutes);
  if (const QString end = endClock(now, duration, position, rate); !end.isEmpty())
    line += u"  ·  "_qs + I18n::l("fin à %1", "ends at %1").arg(end);
  return line;
}
