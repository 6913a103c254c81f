#pragma once

#include "base/waiting.h"
#include "playback/play_request.h"
#include "store/source.h"

/// A film that failed, as another of the household's sources lists it.
struct Rescue {
  Source source;
  MediaItem item;
  QStringList tried; ///< the ids of the sources where it has failed, and of its own
};

/// Looks through the sources that haven't been tried, first those on other hosts: two logins at one
/// provider share its dead files. Only films are rescued.
QCoro::Task<std::optional<Rescue>> lookForRescue(PlayRequest failed);

/// What to play in place of `failed`, which had come to `second`. None when that source gives no
/// address either.
QCoro::Task<std::optional<PlayRequest>> rescueRequest(Rescue rescue, PlayRequest failed,
                                                      int second);
