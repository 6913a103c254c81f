/*
 * Numbers the weeks and puts a count of days into words.
 */
#include "curation/list_nudge.h"

#include "ui/texts/i18n.h"

// A new week begins on Thursday at midnight UTC, the weekday of 1 January 1970.
qint64 listNudgeWeek(const QDateTime& moment) { return moment.toSecsSinceEpoch() / 604'800; }

QString listNudgeSince(int days) {
  if (days < 14) return I18n::l("depuis %1 jours", "for %1 days").arg(days);
  // 59 days give 8 weeks, 60 give 2 months.
  if (days < 60) return I18n::l("depuis %1 semaines", "for %1 weeks").arg(days / 7);
  return I18n::l("depuis %1 mois", "for %1 months").arg(days / 30);
}
