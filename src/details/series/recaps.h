#pragma once

#include "base/waiting.h"
#include "details/series/episode_order.h"

// Both recaps are written by the backend's chat, from the movie database's summaries of episodes.
// `tmdbId` is the series'.

/// A few sentences about one season, in a dialog.
QCoro::Task<> showSeasonRecap(MediaItem series, int tmdbId, int season,
                              std::function<bool()> wanted);
/// "Where was I?": the story before an episode, in a dialog that opens at once.
QCoro::Task<> showStorySoFar(MediaItem series, int tmdbId, EpisodeNumber next);

/// What the chat is asked about a season; none when no episode has a summary.
std::optional<Json> seasonRecapMessages(const QString& title, int season,
                                        const QList<TmdbEpisode>& episodes);
