#pragma once

#include "catalog/catalog_values.h"
#include "catalog/database/catalog_schema.h"

/// Answers questions about one kind of a catalog, whoever is looking. An answer is only good when
/// the connection's `outcome` is. `CatalogDb` tells what each question means.
class CatalogReader {
public:
  CatalogReader(Sqlite& db, MediaKind kind) : _db(db), _kind(kindName(kind)), _stamps(db, kind) {}

  QHash<QString, QString> covers(const QStringList& cardIds) const;
  QHash<QString, int> counts() const;
  QList<Category> categories() const;
  /// One that lacks names stands for no fresh list.
  CatalogSignature signature() const;
  bool hasCards() const;
  /// Earlier versions stored the titles of a playlist without the names that its seller gave them.
  bool lacksNames() const;
  /// The provider's items that the cards were made of, in the order in which they are stored.
  QList<MediaItem> ungrouped() const;

private:
  Sqlite& _db;
  QString _kind;
  KindStamps _stamps;
};
