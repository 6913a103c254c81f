#pragma once

#include "media/episode_item.h"
#include "media/episode_number.h"
#include "metadata/tmdb_records.h"
#include "store/records.h"

/// The episodes of one series by season and number, and the rules for what to watch next.
/// Season 0 holds the specials, which are no part of the story's order.
class EpisodeOrder {
public:
  EpisodeOrder() = default;
  EpisodeOrder(MediaItem series, QList<Episode> episodes);

  QList<int> seasons() const;
  QList<Episode> ofSeason(int season) const;
  /// All but the specials.
  QList<Episode> story() const;
  /// The story up to this episode, with it.
  QList<Episode> upTo(const Episode& episode) const;
  /// The story behind the last of these.
  QList<Episode> after(const QList<Episode>& episodes) const;
  /// `finished` are the history's `finishedEpisodes`, here and below.
  std::optional<Episode> firstUnseen(const QList<Episode>& among,
                                     const QSet<QString>& finished) const;

  /// What history, marks and player know the episode by.
  QString idOf(const Episode& episode) const { return _series.id + u'_' + episode.id; }
  bool isIn(const QSet<QString>& finished, const Episode& episode) const {
    return finished.contains(EpisodeItem::keyOf(idOf(episode)));
  }
  /// What the provider calls it, without the series' name and the numbers; else "Episode 3".
  QString nameOf(const Episode& episode) const;
  MediaItem itemFor(const Episode& episode, const TmdbDetail& detail = {}) const;
  std::optional<Episode> byId(const QString& id) const;

  /// The episode that was left in its middle last.
  std::optional<WatchEntry> latestResume(const QList<WatchEntry>& history) const;

private:
  MediaItem _series;
  QList<Episode> _episodes;
};
