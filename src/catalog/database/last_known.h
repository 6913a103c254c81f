#pragma once

#include "catalog/catalog_values.h"

// A provider's answer may for once lack categories whose titles still come. These stay in the
// categories in which they were last known: those tell who may see them.

/// A panel's and a portal's titles still name theirs. Without a single category, the titles for
/// adults would be stored as everybody's, so that is a failure.
Result<QList<Category>> withLastKnown(QList<Category> listed, const QList<Category>& known,
                                      const Cards& cards);

/// Titles that lost their category together with its name, as all of a playlist do.
class StrayTitles {
public:
  StrayTitles(const QList<Category>& listed, const QList<Category>& known, const Cards& cards);

  bool mayBeKnown() const { return !_lost.isEmpty(); }
  /// Brings them back to where they are `stored`.
  void settle(QList<Category>& listed, Cards& cards, const QList<MediaItem>& stored) const;

private:
  bool isStray(const MediaItem& title) const { return _nowhere.contains(title.categoryId); }

  CategoryIds _nowhere; ///< What a title without a category has as its own.
  QList<Category> _lost;
};
