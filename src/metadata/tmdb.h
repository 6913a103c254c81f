#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "media/media_item.h"
#include "metadata/tmdb_records.h"

/// The public movie database, through the backend. Answers are remembered, and callers that ask
/// the same at the same time share one request. A failure reads as "nothing known"; whoever must
/// not wait 10 to 15 s for that adds `withTimeout`. Interface thread only.
namespace Tmdb {

/// False without a backend. Every call then answers at once, and a screen need not wait for it.
bool isAvailable();

struct MatchOptions {
  QString imdb{};
  /// For a title that the user has opened: keeps the answer on the disk for 30 days, and asks even
  /// though the title failed less than a minute ago.
  bool persist = false;
};

/// `title` is a cleaned one, `year` may be empty, `kind` is "movie", "series" or "tv".
QCoro::Task<TmdbDetail> match(QString title, QString year, QString kind, MatchOptions options = {});
/// `item` is a film or a series, not an episode.
QCoro::Task<TmdbDetail> matchItem(MediaItem item, bool persist = false);
/// The same for whoever remembers answers: tells a failure from a title that is unknown.
QCoro::Task<Result<TmdbDetail>> tryMatchItem(MediaItem item, bool persist = false);
/// What `matchItem` would answer without asking anybody, for a first frame.
std::optional<TmdbDetail> known(const MediaItem& item);

/// This week's chart of films or series.
QCoro::Task<QList<TmdbRef>> trending(MediaKind kind);
/// `seriesId` is a `TmdbDetail::tmdbId`.
QCoro::Task<QList<TmdbEpisode>> season(int seriesId, int season);
QCoro::Task<std::optional<TmdbPerson>> person(int id);
/// Nothing for fewer than two letters.
QCoro::Task<QList<TmdbPersonHit>> searchPeople(QString query);

struct Collection {
  QList<TmdbRef> titles;
  bool complete = false; ///< else the backend still gathers it, and the next call asks again
};
QCoro::Task<Collection> collection(QString name);

} // namespace Tmdb
