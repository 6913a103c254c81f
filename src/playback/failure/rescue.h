#pragma once

#include "base/waiting.h"
#include "playback/play_request.h"
#include "store/source.h"

/// A film that failed, as another of the household's sources lists it.
struct Rescue {
  Source source;
  MediaItem item;
};

/// Looks through the other sources in their order. Only films are rescued, and only once.
QCoro::Task<std::optional<Rescue>> lookForRescue(PlayRequest failed);

/// What to play in place of `failed`, which had come to `second`. None when that source gives no
/// address either.
QCoro::Task<std::optional<PlayRequest>> rescueRequest(Rescue rescue, PlayRequest failed,
                                                      int second);
