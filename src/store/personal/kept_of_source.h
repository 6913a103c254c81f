#pragma once

#include "store/household.h"

/// What all profiles keep of a source, by the ids under which it is kept (see `TitleNumbers`) and
/// with all that is known of each title.
namespace KeptOfSource {

/// Films, channels, or series: an episode stands for its series. Each id once.
QList<MediaItem> titles(const Household& home, const Source& source, MediaKind kind);
/// Their names tell season and episode, but for some that were marked as seen long ago.
QList<MediaItem> episodes(const Household& home, const Source& source);

} // namespace KeptOfSource
