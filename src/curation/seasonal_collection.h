#pragma once

#include "catalog/catalog_values.h"

#include <QDate>

/// A theme of the time of year.
struct SeasonalCollection {
  QString id;          ///< "halloween", "christmas", "valentine" or "summer"
  QString title;       ///< the heading of its row, in the interface's language
  SeasonalQuery query; ///< for `CatalogDb::seasonal`

  static std::optional<SeasonalCollection> current(QDate day);
};
