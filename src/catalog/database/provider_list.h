#pragma once

// The files that a catalog is filled from. Both readers block: not for the interface thread.

#include "catalog/database/catalog_writer.h"

/// Reads a panel's list of films or series, piece by piece. Items keep only the raw fields that
/// the grouping and the database look at.
///
/// A row that can't be read, has no id or repeats one is left out and journaled. The whole fails
/// only when the file is missing, no list, cut short, or without a single readable row.
Result<QList<MediaItem>> readProviderList(const QString& path, MediaKind kind);

/// Groups what `readProviderList` gave, and drops the raw fields that only the grouping needed.
Cards groupProviderList(QList<MediaItem> items);

/// Reads a catalog of the older storage: a line with the categories, then a line for each card.
/// None when the file is missing or of another version.
std::optional<Replacement> readLegacyCatalog(const QString& path);
