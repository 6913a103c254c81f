#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "media/episode_item.h"
#include "store/records.h"
#include "store/source.h"

struct NextEpisode {
  MediaItem item;
  QString url; ///< empty for a portal, whose addresses are made when they are played
  std::optional<int> queueIndex;  ///< when it came from the player's queue
  std::optional<Episode> episode; ///< when it came from the series' list
};

/// What follows an episode.
struct SeriesOutlook {
  std::optional<NextEpisode> next;
  bool isLast = false; ///< the series lists the episode, and none after it
};

namespace SeriesEpisodes {

/// A series' episodes, which are kept for half an hour.
QCoro::Task<Result<QList<Episode>>> of(Source source, QString seriesId);
/// What follows the playable episode `item` in its series' list.
QCoro::Task<Result<SeriesOutlook>> after(Source source, MediaItem item);
/// The offer of `next`, for `WatchHistory::saveUpNext`.
WatchEntry offerOf(const NextEpisode& next);

} // namespace SeriesEpisodes
