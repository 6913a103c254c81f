#pragma once

#include "browse/loading/catalog_content.h"
#include "browse/rows/catalog_row.h"
#include "store/records.h"

/// All that the named rows are chosen from, as the profile may see it.
struct RowMakings {
  MediaKind kind;
  const CatalogContent& content;
  bool hasContinue = false;
  Cards trending{};
  QString seasonTitle{};
  Cards seasonal{};
  Cards cinema{};
  QList<WatchEntry> history{};
  QList<MediaList> lists{};
};

/// Those that have enough to show, in their default order.
std::vector<CatalogRow> namedRows(const RowMakings& makings);
/// What the organiser calls it.
QString organizerLabel(const CatalogRow& row);
