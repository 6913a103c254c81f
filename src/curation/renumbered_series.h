#pragma once

#include "base/waiting.h"
#include "media/media_item.h"
#include "store/source.h"

/// For a series that its provider lists under another id than when it was `kept`: the viewer's
/// heart, places and seen marks go with it. The old id may be another series' by now, and its
/// episodes may have new ids as well. Does nothing once another source is current.
QCoro::Task<> followSeries(Source source, MediaItem kept, MediaItem today);
