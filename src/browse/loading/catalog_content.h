#pragma once

#include "catalog/catalog_cache.h"
#include "catalog/catalog_values.h"

/// A provider's categories of one kind, with the number of cards in each.
struct CountedCategories {
  /// Stands in `counts` for all titles together, each of which may lie in several categories.
  static constexpr QStringView all = u"*";

  QList<Category> list;
  QHash<QString, int> counts;
  bool areCounted = false; ///< a category without a count is empty
  bool lackClosed = false; ///< some are closed to this child, and not listed

  /// All that the catalog's database holds; only the number of all titles is the audience's own.
  static QCoro::Task<Result<CountedCategories>> read(QString sourceId, MediaKind kind,
                                                     Audience audience);
  [[nodiscard]] CountedCategories permitted(const Audience& audience) const;
};

/// What the rows of a section are made of, as far as it comes from the stored catalog.
struct CatalogContent {
  static constexpr int rowLength = 24;
  static constexpr int fewestInCategoryRow = 3;

  CountedCategories categories;
  CuratedRows curated;           ///< empty for a child
  QHash<QString, Cards> catRows; ///< by category id

  /// Stops asking, with a failure, once it is no longer `wanted`.
  static QCoro::Task<Result<CatalogContent>> read(QString sourceId, MediaKind kind,
                                                  Audience audience, std::function<bool()> wanted);
  /// Its cards know one version each.
  static CatalogContent of(const HomeSnapshot& snapshot);
  /// None without curated rows: what a child sees must not replace the snapshot of the others.
  std::optional<HomeSnapshot> toSnapshot() const;
};

/// One card for each.
Cards singleVersionCards(const QList<MediaItem>& items);
