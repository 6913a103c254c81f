#pragma once

#include "media/media_item.h"

/// Stores the order of these favourite channels. The setting is shared by all sources and profiles:
/// the ids of the others keep their places in it.
void saveFavoriteOrder(const QList<MediaItem>& channels);
