/*
 * Turns the playback figures of one source into text lines, a trend sentence and coloured day bars
 * for QML. setSourceId() takes one summary, and figures(), trend() and bars() work from that copy
 * whenever they are read. Plays recorded later therefore show only after the id has been set
 * again.
 */
#include "onboarding/manage/health_report.h"

#include "onboarding/manage/source_words.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"
#include "ui/theme/palette.h"

namespace {

// Days with plays are 6 to 46 high, measured against the busiest day: 10 opens where the busiest
// had 20 give 10 * 40 / 20 + 6 = 26. One fail in those 10 is a share of 0.9, which takes the
// warning colour. A day without plays returns early with a stub of 3, which also keeps the share
// from dividing by zero.
QVariantMap barOf(const DayHealth& day, int mostOpens) {
  if (day.opens <= 0) return {{"height", 3}, {"color", C::border()}, {"tooltip", day.day}};
  const int successes = day.opens - day.fails;
  const double share = double(successes) / day.opens;
  QStringList tooltip{day.day, u"%1/%2"_qs.arg(successes).arg(day.opens)};
  if (day.mbps) tooltip += SourceWords::speed(*day.mbps);
  return {{"height", day.opens * 40.0 / mostOpens + 6},
          {"color", share >= 0.95  ? C::success()
                    : share >= 0.8 ? C::warning()
                                   : C::danger()},
          {"tooltip", tooltip.join(u" · ")}};
}

} // namespace

void HealthReport::setSourceId(const QString& sourceId) {
  _sourceId = sourceId;
  _summary = SourceHealth::summary(sourceId);
  emit changed();
}

QString HealthReport::figures() const {
  QStringList lines{
      Format::labelled(I18n::l("Lectures réussies", "Successful playbacks"),
                       QString::asprintf("%d %% (%d/%d)", _summary.availabilityPct().value_or(0),
                                         _summary.opens - _summary.fails, _summary.opens))};
  if (_summary.avgTtffMs)
    lines += Format::labelled(I18n::l("Démarrage moyen", "Average start"),
                              u"%1 s"_qs.arg(Format::decimal(*_summary.avgTtffMs / 1000.0)));
  if (_summary.avgMbps)
    lines += Format::labelled(I18n::l("Débit moyen reçu", "Average speed received"),
                              SourceWords::speed(*_summary.avgMbps));
  return lines.join(u'\n');
}

QString HealthReport::trend() const {
  const int points = _summary.trendPct().value_or(0);
  // Changes under 5 points either way give an empty text: 4 and -4 say nothing, 5 and -5 do.
  if (std::abs(points) < 5) return {};
  if (points > 0)
    return I18n::l("En hausse : +%1 points sur les 7 derniers jours.",
                   "Improving: +%1 points over the last 7 days.")
        .arg(points);
  // A falling number brings its own minus sign, while the rising sentence writes its plus by hand.
  return I18n::l("En baisse : %1 points sur les 7 derniers jours par rapport aux semaines d’avant. "
                 "Si rien n’a changé chez toi (box, réseau), c’est probablement le fournisseur qui "
                 "faiblit.",
                 "Getting worse: %1 points over the last 7 days compared with the weeks before. If "
                 "nothing changed at home (device, network), the provider is probably weakening.")
      .arg(points);
}

QVariantList HealthReport::bars() const {
  // Starts at 1 so that the divisor in barOf() is never zero.
  int mostOpens = 1;
  for (const DayHealth& day : _summary.days) mostOpens = std::max(mostOpens, day.opens);
  QVariantList bars;
  for (const DayHealth& day : _summary.days) bars += barOf(day, mostOpens);
  return bars;
}
