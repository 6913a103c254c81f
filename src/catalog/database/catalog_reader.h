#pragma once

#include "catalog/catalog_values.h"
#include "catalog/database/catalog_schema.h"

/// Answers questions about one kind of a catalog, whoever is looking. An answer is only good when
/// the connection's `outcome` is. `CatalogDb` tells what each question means.
class CatalogReader {
public:
  CatalogReader(Sqlite& db, MediaKind kind) : _db(db), _kind(kindName(kind)), _stamps(db, kind) {}

  [[nodiscard]] QHash<QString, QString> covers(const QStringList& cardIds) const;
  /// Of cards and of their versions, by their ids.
  [[nodiscard]] QHash<QString, QString> categoriesOf(const QStringList& ids) const;
  [[nodiscard]] QHash<QString, int> counts() const;
  [[nodiscard]] QList<Category> categories() const;
  [[nodiscard]] CatalogSignature signature() const;
  [[nodiscard]] bool hasCards() const;
  /// The provider's items that the cards were made of, in the order in which they are stored.
  [[nodiscard]] QList<MediaItem> ungrouped() const;

private:
  Sqlite& _db;
  QString _kind;
  KindStamps _stamps;
};
