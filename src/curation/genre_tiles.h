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

/// Of ten genres, those that the stored catalog can fill for the audience.
QCoro::Task<QList<GenreTile>> load(QString sourceId, Audience audience);
/// The fullest category whose name holds one of the keywords; never an adult or an empty one.
std::optional<QString> bestCategory(const QList<Category>& categories,
                                    const QHash<QString, int>& counts, const QStringList& keywords);

} // namespace GenreTiles
