#pragma once

#include "base/result.h"
#include "media/episode.h"
#include "playback/play_request.h"
#include "store/source.h"

#include <QCoroTask>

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

/// From the request's queue, else from the series' list, which is kept for half an hour.
QCoro::Task<Result<SeriesOutlook>> lookUpNext(Source source, PlayRequest playing);

/// What plays `next`, from where it was left. None when it has no address.
QCoro::Task<std::optional<PlayRequest>> requestForNext(Source source, NextEpisode next,
                                                       std::optional<EpisodeQueue> queue);
