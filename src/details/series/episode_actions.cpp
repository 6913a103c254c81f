/*
 * Builds the requests that play an episode or go on with a history entry, and marks episodes as
 * seen. A downloaded file comes before a stream from the provider in both kinds of request. The
 * coroutines take their arguments by value, since they may still run when the caller's own objects
 * are gone.
 */
#include "details/series/episode_actions.h"

#include "catalog/catalog.h"
#include "downloads/offline.h"
#include "metadata/series_episodes.h"
#include "store/store.h"

namespace {

/// Empty where it can't be had ahead of playing.
QCoro::Task<QString> lastingAddressOf(Source source, Episode episode) {
  if (source.linksWorkOnce()) co_return QString();
  auto asking = Catalog(source).episodePlayUrl(episode);
  // An answer that is already there needs no timeout.
  if (asking.isReady()) co_return co_await std::move(asking);
  // After 12 seconds the address is given up as empty, so one slow episode can't hold up the
  // request for good.
  co_return (co_await withTimeout(std::move(asking), 12s)).value_or(QString());
}

} // namespace

int startOf(const QString& episodeId) {
  const auto entry = Store::get().history().resumeFor(episodeId);
  // An entry left at 754.8 seconds gives 754; a finished or unknown episode starts at 0.
  return entry && !entry->isFinished() ? int(entry->positionSeconds) : 0;
}

QCoro::Task<PlayRequest> episodeRequest(Source source, EpisodeOrder order, TmdbDetail detail,
                                        Episode episode, int startSeconds) {
  const MediaItem item = order.itemFor(episode, detail);
  const auto stored = offlineRequest(item.id, source.id);
  PlayRequest request = stored ? *stored : co_await playRequestFor(source, item, episode);
  // With nothing to play, the request goes back as it is, without a queue.
  if (!request.hasStream()) co_return request;
  request.title = item.name;
  request.item = item; // with the ids that a stored file's record lacks
  request.startSeconds = startSeconds;
  EpisodeQueue& queue = request.queue.emplace();
  // `items` and `urls` grow in step, so one index serves both. An address may be empty, but it is
  // still added to keep them aligned.
  for (const Episode& other : order.ofSeason(episode.season)) {
    const bool isChosen = other.id == episode.id;
    // Taken before the episode is appended, so the third of the season gets index 2.
    if (isChosen) queue.index = int(queue.items.size());
    queue.items << order.itemFor(other, detail);
    queue.urls << co_await lastingAddressOf(source, other);
  }
  co_return request;
}

QCoro::Task<PlayRequest> resumeRequest(Source source, EpisodeOrder order, TmdbDetail detail,
                                       WatchEntry entry) {
  // Without the episode at hand, the item is made up from what the entry itself recorded.
  const auto episode = order.byId(entry.id);
  const MediaItem item =
      episode ? order.itemFor(*episode, detail)
              : MediaItem{
                    .kind = entry.kind, .id = entry.id, .name = entry.title, .cover = entry.cover};
  // Starts from the address in the history, which is kept only if no case below applies: no
  // download, no known episode, and links that last.
  PlayRequest request = playRequestAt(entry.url, source, item);
  if (const auto stored = offlineRequest(entry.id, source.id))
    request = *stored;
  else if (episode)
    request = co_await playRequestFor(source, item, *episode);
  else if (source.linksWorkOnce())
    request = co_await playRequestFor(source, item);
  request.title = entry.title;
  request.startSeconds = int(entry.positionSeconds);
  co_return request;
}

QCoro::Task<> markEpisodes(Source source, EpisodeOrder order, QList<Episode> episodes, bool seen) {
  WatchHistory& history = Store::get().history();
  QList<MediaItem> marked;
  for (const Episode& episode : episodes) marked << order.itemFor(episode);
  // Must come before `finishedEpisodes` is read below, or the episodes just marked would still
  // count as unseen.
  history.markSeen(marked, seen);
  // Looks only behind the last marked episode: after marking 3 with 4 already finished, 5 is
  // offered. Unmarking offers nothing.
  const auto next = order.firstUnseen(order.after(episodes), history.finishedEpisodes());
  if (!seen || !next) co_return;

  const MediaItem item = order.itemFor(*next);
  const QString url = co_await lastingAddressOf(source, *next);
  history.saveUpNext(SeriesEpisodes::offerOf({.item = item, .url = url}), source.id,
                     /*notify=*/true);
}
