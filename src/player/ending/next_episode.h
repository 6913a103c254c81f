#pragma once

#include "metadata/series_episodes.h"
#include "playback/play_request.h"

/// From the request's queue, else from the series' list, which is kept for half an hour.
QCoro::Task<Result<SeriesOutlook>> lookUpNext(PlayRequest playing);

/// What plays `next`, from where it was left. None when it has no address.
QCoro::Task<std::optional<PlayRequest>> requestForNext(PlayRequest playing, NextEpisode next);
