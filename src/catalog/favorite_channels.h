#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "media/media_item.h"
#include "store/source.h"

/// The favourite channels of the current source, as its live section lists and numbers them.
QCoro::Task<Result<QList<MediaItem>>> favoriteChannelsOf(Source source);
