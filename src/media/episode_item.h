#pragma once

#include "media/episode.h"
#include "media/media_item.h"

#include <optional>

/// The ids and names of playable episodes. Such a one is an item of the series kind with the id
/// "<series>_<episode>" and the name "Dark — S1E3 · Secrets".
namespace EpisodeItem {

struct EpisodeId {
  QString series;
  QString episode;
};

/// None for an id that is not an episode's.
std::optional<EpisodeId> split(const QString& id);
/// Any other id than an episode's is its own series.
QString seriesOf(const QString& id);
QString seriesName(const QString& title);
/// The series that it is of, with its year if that is known.
MediaItem seriesItem(const MediaItem& episode);
/// What tells an episode from all others of its source. A playlist's entry has a number of its own,
/// whatever series an earlier version took it for, and even if that was a film.
QString keyOf(const QString& id);

/// The episode that follows in the order of seasons and numbers. The specials, season 0, are no
/// beginning: behind the last one the story goes on with the first episode that isn't `seen`.
std::optional<Episode> after(QList<Episode> episodes, const QString& episodeId,
                             const QSet<QString>& seen = {});
/// The episode that was kept under that name, where its id is gone: by its number, or by its own
/// name where nobody tells numbers. `end()` without one.
QList<Episode>::const_iterator find(const QList<Episode>& episodes, const QString& title);
/// `episode` as a playable item; `sibling` is another episode of its series, or what was kept of
/// one.
MediaItem itemFor(const Episode& episode, const MediaItem& sibling);

/// "Dark — S1 E3 · Secrets", without the episode's name where that says nothing. Any other title
/// than an episode's stays as it is.
QString prettyTitle(const QString& title);

} // namespace EpisodeItem
