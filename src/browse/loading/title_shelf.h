#pragma once

#include "store/source.h"

#include "media/media_item.h"

/// What a section shows: the films, or the series, of one source.
struct TitleShelf {
  Source source;
  MediaKind kind = MediaKind::vod;
};
