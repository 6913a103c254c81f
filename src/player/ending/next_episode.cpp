/*
 * Finds the episode after the one playing and builds the request that plays it. Both coroutines
 * take their requests by value, so these outlive the caller across each wait.
 */
#include "player/ending/next_episode.h"

#include "downloads/offline.h"
#include "store/store.h"

namespace {

std::optional<NextEpisode> nextInQueue(const EpisodeQueue& queue) {
  const int index = queue.index + 1;
  // Past the end value() gives an empty string: after index 4 of five there is no next. The items
  // are checked apart, as that list may be shorter.
  const QString url = queue.urls.value(index);
  if (url.isEmpty() || index >= queue.items.size()) return std::nullopt;
  return NextEpisode{.item = queue.items.at(index), .url = url, .queueIndex = index};
}

} // namespace

QCoro::Task<Result<SeriesOutlook>> lookUpNext(PlayRequest playing) {
  if (!playing.is(MediaKind::series)) co_return SeriesOutlook();
  if (const auto queued = playing.queue ? nextInQueue(*playing.queue) : std::nullopt)
    co_return SeriesOutlook{.next = queued};

  // On the train there is no provider to ask.
  const auto source = playing.source();
  const auto stored = offlineEpisodeAfter(*playing.item, playing.sourceId);
  if (!stored && !source) co_return SeriesOutlook();
  if (!stored) co_return co_await SeriesEpisodes::after(*source, *playing.item);
  // A stored episode that does not follow at once may hide one in between, so the provider gets
  // five seconds to name it. Failing that, the stored one is taken.
  if (source && !stored->followsAtOnce)
    if (const auto told = co_await withTimeout(SeriesEpisodes::after(*source, *playing.item), 5s);
        told && *told)
      co_return *told;
  co_return SeriesOutlook{.next = NextEpisode{.item = stored->item, .url = stored->url}};
}

QCoro::Task<std::optional<PlayRequest>> requestForNext(PlayRequest playing, NextEpisode next) {
  const auto source = playing.source();
  // A download goes first, then the episode's own address; an episode without a stream there is
  // asked for last.
  auto request = offlineRequest(next.item.id, playing.sourceId);
  if (!request && source) request = playRequestAt(next.url, *source, next.item);
  if (request && !request->hasStream() && next.episode)
    request = co_await withTimeout(playRequestFor(*source, next.item, *next.episode), 12s);
  if (!request || !request->hasStream()) co_return std::nullopt;

  if (const auto begun = Store::get().history().resumeFor(next.item.id, playing.sourceId);
      begun && !begun->isFinished())
    request->startSeconds = int(begun->positionSeconds);
  if (playing.queue && next.queueIndex)
    request->queue = {playing.queue->items, playing.queue->urls, *next.queueIndex};
  co_return request;
}
