#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"

/// The first card of the same film on another source of the household that has it in a higher
/// quality than any of `versions`.
QCoro::Task<std::optional<SourcedCard>> findBetterCopy(MediaItem film, QList<MediaItem> versions);
