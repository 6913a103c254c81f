/*
 * Keeps a series' episodes sorted and answers questions of order from that: seasons, what comes
 * before or after, and what to watch next. It also turns an episode into the item that the history
 * and the player work with. That item's id joins the ids of series and episode, and `byId` and
 * `latestResume` find the way back from it.
 */
#include "details/series/episode_order.h"

#include "media/episode_name.h"
#include "media/quality.h"
#include "ui/texts/i18n.h"

EpisodeOrder::EpisodeOrder(MediaItem series, QList<Episode> episodes)
    : _series(std::move(series)), _episodes(std::move(episodes)) {
  // `seasons`, `ofSeason` and `story` rely on this order. The sort is stable, so episodes with
  // equal numbers stay as the provider listed them.
  std::ranges::stable_sort(_episodes, {}, EpisodeNumber::of);
}

QList<int> EpisodeOrder::seasons() const {
  QList<int> seasons;
  // Seasons lie together in the sorted list, so comparing with the last one is enough to avoid
  // duplicates.
  for (const Episode& episode : _episodes)
    if (seasons.isEmpty() || seasons.last() != episode.season) seasons << episode.season;
  return seasons;
}

QList<Episode> EpisodeOrder::ofSeason(int season) const {
  // A binary search, which works only on the sorted list; a season that isn't there gives an empty
  // list.
  const auto found = std::ranges::equal_range(_episodes, season, {}, &Episode::season);
  return {found.begin(), found.end()};
}

QList<Episode> EpisodeOrder::story() const {
  // Starts at the first season above 0, which skips the specials at the front.
  return {std::ranges::upper_bound(_episodes, 0, {}, &Episode::season), _episodes.end()};
}

QList<Episode> EpisodeOrder::upTo(const Episode& episode) const {
  const QList<Episode> all = story();
  return QList<Episode>(all.begin(), std::ranges::find(all, episode.id, &Episode::id)) << episode;
}

QList<Episode> EpisodeOrder::after(const QList<Episode>& episodes) const {
  QSet<QString> ids;
  for (const Episode& episode : episodes) ids << episode.id;
  const QList<Episode> all = story();
  // Searches from the back, and `base` then points just behind the match: for episodes 2 and 5 the
  // rest starts at 6. If none of them is in the story, as with specials, the whole story is
  // returned.
  const auto last = std::find_if(all.rbegin(), all.rend(),
                                 [&](const Episode& episode) { return ids.contains(episode.id); });
  return {last.base(), all.end()};
}

std::optional<Episode> EpisodeOrder::firstUnseen(const QList<Episode>& among,
                                                 const QSet<QString>& finished) const {
  for (const Episode& episode : among)
    if (!isIn(finished, episode)) return episode;
  return std::nullopt;
}

QString EpisodeOrder::nameOf(const Episode& episode) const {
  const QString name = episodeName(episode.title, _series.cardTitle(), episode.episodeNum);
  return name.isEmpty() ? I18n::l("Épisode %1", "Episode %1").arg(episode.episodeNum) : name;
}

MediaItem EpisodeOrder::itemFor(const Episode& episode, const TmdbDetail& detail) const {
  MediaItem item{.kind = MediaKind::series,
                 .id = idOf(episode),
                 .name = _series.name + u" — "_qs + EpisodeNumber::of(episode).label() + u" · "_qs +
                         episode.title,
                 .cover = episode.cover.isEmpty() ? _series.cover : episode.cover,
                 .ext = episode.containerExtension,
                 .categoryId = _series.categoryId};
  if (const QString year = Quality::yearOf(_series); !year.isEmpty())
    item.raw.setText("year", year);
  // Goes along in the raw record because the item's own name is now that of the episode.
  item.raw.setText("_written", _series.writtenName());
  if (detail.found) item.raw.set("series_tmdb", detail.tmdbId);
  // Anything that doesn't look like an IMDb title id is left out.
  if (detail.imdb.startsWith(u"tt")) item.raw.setText("series_imdb", detail.imdb);
  return item;
}

std::optional<Episode> EpisodeOrder::byId(const QString& id) const {
  // Both sides are compared by `keyOf`, not by the ids as they stand.
  const QString key = EpisodeItem::keyOf(id);
  for (const Episode& episode : _episodes)
    if (EpisodeItem::keyOf(idOf(episode)) == key) return episode;
  return std::nullopt;
}

std::optional<WatchEntry> EpisodeOrder::latestResume(const QList<WatchEntry>& history) const {
  std::optional<WatchEntry> latest;
  for (const WatchEntry& entry : history) {
    // An entry counts if it is unfinished, beyond 5 seconds, has an address or a known episode to
    // play, and belongs to this series. The underscore matters for the last: without it, series
    // "12" would also claim "123_4". Ids that `keyOf` changes are accepted if they lead to an
    // episode here.
    const bool isOpen =
        !entry.isFinished() && entry.positionSeconds > 5 &&
        (!entry.url.isEmpty() || byId(entry.id)) &&
        ((entry.kind == MediaKind::series && entry.id.startsWith(_series.id + u'_')) ||
         (EpisodeItem::keyOf(entry.id) != entry.id && byId(entry.id)));
    if (isOpen && (!latest || entry.updatedAt > latest->updatedAt)) latest = entry;
  }
  return latest;
}
