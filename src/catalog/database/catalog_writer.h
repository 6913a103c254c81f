#pragma once

#include "catalog/catalog_values.h"
#include "catalog/database/catalog_schema.h"

#include <functional>

/// All that one kind is to hold from now on.
struct Replacement {
  QList<Category> categories{};
  Cards cards{};
  /// Applied to each card before it is stored, on any thread.
  std::function<void(VariantGroup&)> beforeStoring{};
  /// Set when the cards are the stored ones grouped anew: the stamp that they were read with.
  /// The stamp then stays, and so do the precise release dates that were learned since the import.
  std::optional<QString> regroupedFrom{};
};

/// Writes one kind of a catalog. Each call is one transaction; it has failed when the connection
/// has, whose `outcome` then rolls it back.
class CatalogWriter {
public:
  CatalogWriter(Sqlite& db, MediaKind kind) : _db(db), _kind(kindName(kind)), _stamps(db, kind) {}

  /// False, and nothing is written, for a regrouping that an import has overtaken.
  bool replace(Replacement replacement);
  /// Fills a kind without stamping it, so that it will be grouped anew.
  void adopt(Replacement legacy);
  void setReleaseDates(const QHash<QString, int>& dateOfCard);

  /// Empties both kinds.
  static void clear(Sqlite& db);

private:
  void writeKind(Replacement replacement);
  void writeCategories(const QList<Category>& categories);
  void writeCards(const Replacement& replacement);
  void rememberWhatWasLearned();
  void restoreWhatWasLearned();

  Sqlite& _db;
  QString _kind;
  KindStamps _stamps;
};
