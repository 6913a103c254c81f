#pragma once

#include "details/series/episode_order.h"
#include "playback/play_request.h"

/// Where an episode would start: where it was left, unless it was watched to its end.
int startOf(const QString& episodeId);

/// The request that plays `episode`, with its season as the queue. A portal's links are made for
/// one play each, so of a portal only this episode's is asked for.
QCoro::Task<PlayRequest> episodeRequest(Source source, EpisodeOrder order, TmdbDetail detail,
                                        Episode episode, int startSeconds);
/// The request that goes on with an entry of the history; `order` may still be empty.
QCoro::Task<PlayRequest> resumeRequest(Source source, EpisodeOrder order, TmdbDetail detail,
                                       WatchEntry entry);

/// Marking episodes as seen also offers the next unseen one to continue with.
QCoro::Task<> markEpisodes(Source source, EpisodeOrder order, QList<Episode> episodes, bool seen);
