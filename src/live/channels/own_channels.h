#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "media/media_item.h"
#include "store/source.h"

/// Plays a channel, or says that it can't. Ends when the viewer is back. Without `sourceId`, it is
/// the current source's.
QCoro::Task<> watchChannel(MediaItem channel, QList<MediaItem> zapList = {}, QString sourceId = {});
