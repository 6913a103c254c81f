#pragma once

#include "details/series/episode_order.h"
#include "store/source.h"

/// Asks first. These two end silently once they are no longer `wanted`.
QCoro::Task<> downloadEpisode(Source source, EpisodeOrder order, TmdbDetail detail, Episode episode,
                              std::function<bool()> wanted);
/// Queues those of the episodes that aren't in the downloads yet.
QCoro::Task<> downloadEpisodes(Source source, EpisodeOrder order, TmdbDetail detail,
                               QList<Episode> episodes, std::function<bool()> wanted);
