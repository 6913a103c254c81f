/*
 * A history entry of the series kind stands for one episode, while its card stands for the whole
 * series. `ContinueEntry::of` bridges the two: `titleOf` gives the item that has a page, `keyOf`
 * the key, and the entry itself stays for playing and for the progress. Season and episode are
 * read out of the entry's title, so labels stay empty where no number is found there.
 */
#include "cards/continue_entry.h"

#include "cards/open_title.h"
#include "curation/new_episodes.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/quality.h"
#include "metadata/series_posters.h"
#include "store/store.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

/// `form` takes the season and the episode.
QString episodeText(const WatchEntry& entry, const QString& form) {
  const auto number = EpisodeNumber::in(entry.title);
  // A film's title may happen to hold something like an episode number, so the kind is checked as
  // well.
  return number && entry.kind == MediaKind::series ? number->label(form) : QString();
}

/// A film's own name may end in a year.
QString withoutTags(const QString& title) {
  return Quality::displayTitle(title, Quality::markedYear(title), true);
}

} // namespace

MediaItem itemOf(const WatchEntry& entry) {
  MediaItem item{.kind = entry.kind, .id = entry.id, .name = entry.title, .cover = entry.cover};
  if (entry.kind == MediaKind::series && !entry.versionName.isEmpty())
    item.raw.setText("_written", entry.versionName);
  return item;
}

MediaItem titleOf(const WatchEntry& entry) {
  // Anything but an episode is its own title.
  if (entry.kind != MediaKind::series) return itemOf(entry);
  return {.kind = MediaKind::series,
          .id = EpisodeItem::seriesOf(entry.id),
          .name = EpisodeItem::seriesName(entry.title),
          .cover = SeriesPosters::get().coverFor(entry, Store::get().sources().currentId())};
}

QString titleText(const WatchEntry& entry) {
  if (entry.kind != MediaKind::series) return withoutTags(entry.title);
  const QString pretty = EpisodeItem::prettyTitle(entry.title),
                series = EpisodeItem::seriesName(pretty);
  // Only the series' name loses its tags. From "Dark — S1 E3 · Secrets" the name is "Dark", and
  // what follows its 4 characters is put back untouched. This relies on the pretty title starting
  // with that name.
  return withoutTags(series) + pretty.sliced(series.size());
}

int minutesLeft(const WatchEntry& entry) {
  // With an unknown length of 0 the second comparison fails, so nothing is counted as left.
  const bool isBegun = entry.positionSeconds > 0 && entry.positionSeconds < entry.durationSeconds;
  if (!isBegun || entry.isFinished()) return 0; // the credits don't count
  // Adding 59 rounds up: 61 seconds give 2 minutes, and 60 give 1.
  return int((entry.durationSeconds - entry.positionSeconds + 59) / 60);
}

QString episodeLabel(const WatchEntry& entry) { return episodeText(entry, u"S%1 E%2"_qs); }

QString tileKey(const QString& sourceId, MediaKind kind, const QString& id) {
  const QStringList keptIds = Store::get().titleIds().keptIds(sourceId, kind, id);
  // Ids of one title give the same key as long as they share their first kept id. The list must
  // not be empty.
  return sourceId + u'|' + itemKey(kind, keptIds.first());
}

QString ContinueEntry::keyOf(const WatchEntry& entry) {
  const bool isEpisode = entry.kind == MediaKind::series;
  return tileKey(entry.sourceId, entry.kind,
                 isEpisode ? EpisodeItem::seriesOf(entry.id) : entry.id);
}

std::vector<ContinueEntry> ContinueEntry::of(const QList<WatchEntry>& entries) {
  std::vector<ContinueEntry> cards;
  QSet<QString> taken;
  for (const auto& entry : entries) {
    const QString key = keyOf(entry);
    // Stays null for the current source, and for one that is no longer known; the card then has no
    // label.
    const Source* const other =
        isOtherSource(entry.sourceId) ? Store::get().sources().byId(entry.sourceId) : nullptr;
    // Two episodes of one series share a key. The first in the list gets it plain, and the second
    // gets it followed by "#" and the key of the episode itself, so the row has no duplicates.
    cards.push_back({.key = taken.contains(key)
                                ? key + u'#' + tileKey(entry.sourceId, entry.kind, entry.id)
                                : key,
                     .entry = entry,
                     .item = titleOf(entry),
                     .sourceLabel = other ? Store::get().sources().labelOf(*other) : QString(),
                     .newEpisode = entry.kind == MediaKind::series &&
                                   NewEpisodes::get().isFlagged(entry.title)});
    taken << key;
  }
  return cards;
}

QString ContinueEntry::title() const { return withoutTags(item.name); }

QString ContinueEntry::line() const {
  QStringList parts{episodeText(entry, I18n::isFrench() ? u"S%1 · É%2"_qs : u"S%1 · E%2"_qs)};
  // The order matters: an episode that is up next says so whatever its progress, and minutes are
  // shown only for one that isn't finished.
  if (entry.upNext)
    parts << I18n::l("Épisode suivant", "Next episode");
  else if (entry.isFinished())
    parts << I18n::l("Vu", "Watched");
  else if (const int minutes = minutesLeft(entry); minutes > 0)
    parts << Format::timeLeft(minutes);
  // A film has no episode text, and without this its line would start with a separator.
  parts.removeAll(QString());
  return parts.join(u" · ");
}
