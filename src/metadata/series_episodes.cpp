/*
 * Gets the episodes of a series and works out what to offer after one of them. `after` takes the
 * list from `of`, leaves the choice to `EpisodeItem` and adds an address where that can be had
 * ahead; `offerOf` turns the result into a watch entry.
 */
#include "metadata/series_episodes.h"

#include "base/cache.h"
#include "catalog/catalog.h"
#include "catalog/kept_ids.h"
#include "store/store.h"

QCoro::Task<Result<QList<Episode>>> SeriesEpisodes::of(Source source, QString seriesId) {
  using List = Result<QList<Episode>>;
  // Failed and empty lists aren't kept, so the next call asks the source again.
  static Cache<QString, List> lists(
      8, [](const List& list) { return list && !list->isEmpty() ? Millis(30min) : Keep::never; });
  return lists.get(KeptIds::memoryKey(source, seriesId),
                   [&] { return within(30s, Catalog(source).seriesEpisodes(seriesId)); });
}

QCoro::Task<Result<SeriesOutlook>> SeriesEpisodes::after(Source source, MediaItem item) {
  const auto id = EpisodeItem::split(item.id);
  if (!id) co_return SeriesOutlook();
  const auto episodes = co_await of(source, id->series);
  if (!episodes) co_return episodes.failure();
  const QSet<QString> finished = Store::get().history().finishedEpisodes(source.id);
  QSet<QString> seen;
  for (const Episode& each : *episodes)
    if (finished.contains(EpisodeItem::keyOf(id->series + u'_' + each.id))) seen << each.id;
  const auto episode = EpisodeItem::after(*episodes, id->episode, seen);
  // Without a successor the episode counts as the last just when the list contains it; an unknown
  // one proves nothing.
  if (!episode)
    co_return SeriesOutlook{.isLast = std::ranges::count(*episodes, id->episode, &Episode::id) > 0};

  NextEpisode next{.item = EpisodeItem::itemFor(*episode, item), .episode = episode};
  // A link that works once isn't fetched ahead. The address then stays empty, as it does when the
  // source takes longer than twelve seconds.
  if (!source.linksWorkOnce())
    next.url = (co_await withTimeout(Catalog(source).episodePlayUrl(*episode), 12s)).value_or("");
  co_return SeriesOutlook{.next = next};
}

WatchEntry SeriesEpisodes::offerOf(const NextEpisode& next) {
  return {.id = next.item.id,
          .kind = MediaKind::series,
          .title = next.item.datedTitle(),
          .cover = next.item.cover,
          .url = next.url,
          .versionName = next.item.raw.text("_written")};
}
