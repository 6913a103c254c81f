#include "player/ending/next_episode.h"

#include "catalog/catalog.h"
#include "media/up_next.h"
#include "store/store.h"

#include <algorithm>

namespace {

constexpr auto listLife = 30min;
constexpr int mostLists = 8;

struct FetchedList {
  Millis at{};
  QList<Episode> episodes;
};

QCoro::Task<Result<QList<Episode>>> cachedEpisodes(Catalog catalog, QString seriesId) {
  static QHash<QString, FetchedList> lists;
  const QString key = catalog.source().id + u'|' + seriesId;
  if (lists.contains(key) && Clock::steady() - lists.value(key).at < listLife)
    co_return lists.value(key).episodes;

  const auto fetched = co_await withTimeout(catalog.seriesEpisodes(seriesId), 30s);
  if (!fetched) co_return Failure(Failure::Timeout);
  if (*fetched && !(*fetched)->isEmpty()) {
    if (lists.size() >= mostLists) lists.clear();
    lists.insert(key, {Clock::steady(), **fetched});
  }
  co_return *fetched;
}

QCoro::Task<QString> addressOf(Catalog catalog, Episode episode) {
  co_return (co_await withTimeout(catalog.episodePlayUrl(episode), 12s)).value_or(QString());
}

std::optional<NextEpisode> nextInQueue(const EpisodeQueue& queue) {
  const int index = queue.index + 1;
  const QString url = queue.urls.value(index);
  if (url.isEmpty() || index >= queue.items.size()) return std::nullopt;
  return NextEpisode{.item = queue.items.at(index), .url = url, .queueIndex = index};
}

} // namespace

QCoro::Task<Result<SeriesOutlook>> lookUpNext(Source source, PlayRequest playing) {
  if (!playing.is(MediaKind::series)) co_return SeriesOutlook();
  if (const auto queued = playing.queue ? nextInQueue(*playing.queue) : std::nullopt)
    co_return SeriesOutlook{.next = queued};
  const auto id = UpNext::split(playing.item->id);
  if (!id) co_return SeriesOutlook();

  const Catalog catalog(source);
  const auto episodes = co_await cachedEpisodes(catalog, id->series);
  if (!episodes) co_return episodes.failure();
  const auto episode = UpNext::after(*episodes, id->episode);
  if (!episode)
    co_return SeriesOutlook{.isLast = std::ranges::count(*episodes, id->episode, &Episode::id) > 0};

  NextEpisode next{.item = UpNext::itemFor(*episode, *playing.item), .episode = episode};
  if (source.type != SourceType::stalker) next.url = co_await addressOf(catalog, *episode);
  co_return SeriesOutlook{.next = next};
}

QCoro::Task<std::optional<PlayRequest>> requestForNext(Source source, NextEpisode next,
                                                       std::optional<EpisodeQueue> queue) {
  PlayRequest request = playRequestAt(next.url, source, next.item);
  if (!request.hasStream() && next.episode)
    request = (co_await withTimeout(playRequestFor(source, next.item, *next.episode), 12s))
                  .value_or(request);
  if (!request.hasStream()) co_return std::nullopt;

  if (const auto begun = Store::get().history().resumeFor(next.item.id);
      begun && !begun->isFinished())
    request.startSeconds = int(begun->positionSeconds);
  if (queue && next.queueIndex) request.queue = {queue->items, queue->urls, *next.queueIndex};
  co_return request;
}
