#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "store/audience.h"

/// A film genre, with the category that stands for it in a source.
struct GenreTile {
  QString label; ///< in the interface's language
  QString categoryId;
  QStringList covers; ///< three posters

  bool operator==(const GenreTile&) const = default;
};

namespace GenreTiles {

/// Of ten genres, those that the stored catalog can fill for the audience. Each opens the fullest
/// category that tells it in its name.
QCoro::Task<QList<GenreTile>> load(QString sourceId, Audience audience);

} // namespace GenreTiles
