/*
 * Mixes titles to take up again with shuffled suggestions. `build` gets the former from
 * resumablesOf, which drops old entries and orders the rest by the time of day, and the latter
 * from suggestionsOf, which filters the candidates. One `now` decides the age, the order at night
 * and the wording of the reasons.
 */
#include "curation/launch_something.h"

#include "media/quality.h"
#include "ui/texts/i18n.h"

#include <QRandomGenerator>

namespace {

QList<LaunchPick> resumablesOf(QList<WatchEntry> entries, const QDateTime& now) {
  const qint64 since = now.toMSecsSinceEpoch() - Millis(std::chrono::days(14)).count();
  // An entry of exactly fourteen days ago is dropped too.
  entries.removeIf([since](const WatchEntry& entry) { return entry.updatedAt <= since; });
  // At night an episode is more likely to be wanted than a whole film.
  if (const int hour = now.time().hour(); hour >= 22 || hour < 5)
    std::ranges::stable_sort(entries, std::greater(), [](const WatchEntry& entry) {
      // Sorted from high to low: series before films, and the newest first within both. An episode
      // of last week thus precedes a film of an hour ago. By day the given order stays.
      return std::pair(entry.kind == MediaKind::series, entry.updatedAt);
    });

  QList<LaunchPick> picks;
  for (const WatchEntry& entry : std::as_const(entries))
    picks.append({entry, entry.title, entry.cover, LaunchSomething::resumeReason(entry, now)});
  return picks;
}

QList<LaunchPick> suggestionsOf(const LaunchSomething::Choice& choice) {
  // Starts with the excluded ids and takes in those met on the way, so a repeated candidate is
  // dropped as well.
  QSet<QString> metIds = choice.excludedIds;
  QList<LaunchPick> picks;
  for (const auto& [card, reason] : choice.candidates) {
    const MediaItem& item = card.item;
    if (metIds.contains(item.id) ||
        choice.passedTitles.contains(Quality::cleanTitle(item.name), Qt::CaseInsensitive))
      continue;
    metIds << item.id;
    picks.append({.title = item.name, .cover = item.cover, .reason = reason, .card = card});
  }
  std::ranges::shuffle(picks, *QRandomGenerator::global());
  return picks;
}

} // namespace

QList<LaunchPick> LaunchSomething::build(const Choice& choice, const QDateTime& now) {
  constexpr qsizetype most = 12;
  const QList<LaunchPick> resumables = resumablesOf(choice.recent, now);
  const QList<LaunchPick> suggestions = suggestionsOf(choice);
  QList<LaunchPick> picks;
  // With plenty of both, four rounds fill the list with 4 titles to resume and 8 suggestions.
  // `mid` past the end gives nothing, so when one kind runs out the other fills up; twelve rounds
  // are enough even for resumables alone.
  for (qsizetype round = 0; round < most; ++round)
    picks << resumables.mid(round, 1) << suggestions.mid(round * 2, 2);
  return picks.mid(0, most);
}

QString LaunchSomething::resumeReason(const WatchEntry& entry, const QDateTime& now) {
  if (entry.upNext) return I18n::l("L’épisode suivant t’attend", "The next episode is waiting");

  // Calendar days, not spans of 24 hours: started at 23:50 and seen at 0:10, it was "yesterday".
  const qint64 days = QDateTime::fromMSecsSinceEpoch(entry.updatedAt).date().daysTo(now.date());
  const QString started =
      days <= 0   ? I18n::l("Commencé tout à l’heure", "Started earlier today")
      : days == 1 ? I18n::l("Commencé hier", "Started yesterday")
                  : I18n::l("Commencé il y a %1 jours", "Started %1 days ago").arg(days);
  // 5400 seconds with 3180 played leave 2220, or 37 minutes. Under 30 seconds round to 0, and the
  // rest isn't mentioned.
  const qint64 minutes = qRound64(double(entry.durationSeconds - entry.positionSeconds) / 60);
  if (entry.durationSeconds < 1 || minutes < 1) return started;
  return started + u" · "_qs + I18n::l("encore %1 min", "%1 min left").arg(minutes);
}
