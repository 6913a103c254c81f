#pragma once

#include "catalog/database/sqlite.h"
#include "media/media_item.h"

/// The tables of a catalog file.
///
/// `items` has a row for each card, `item_ver` one for each version of a card with its own
/// category, `cats` the provider's categories, and `meta` the stamps below. Films and series share
/// the tables and are written independently.
namespace CatalogSchema {

/// Opens a catalog for writing, and makes what is missing of it. A damaged file is replaced by an
/// empty catalog; one that is only locked or out of reach is left alone.
Result<std::unique_ptr<Sqlite>> open(const QString& path);
/// Deletes a catalog that is not open, with its companion files.
void removeFiles(const QString& path);

/// For a large write: building an index in one go is faster than keeping it up row by row.
void dropIndexes(Sqlite& db);
void createIndexes(Sqlite& db);

} // namespace CatalogSchema

/// When one kind was written, and whether what is derived from it belongs to that write.
class KindStamps {
public:
  KindStamps(Sqlite& db, MediaKind kind) : _db(db), _kind(kindName(kind)) {}

  /// Milliseconds since 1970; empty when the kind was never written.
  QString written() const;
  /// `item_ver` can be relied on.
  bool hasVersions() const;
  /// The cards were made by other rules than today's.
  bool groupStale() const;

  void markWritten();
  void markVersions();
  void markGrouped();

  /// The later `written` of both kinds; 0 when there is none.
  static qint64 lastWrittenMs(Sqlite& db);

private:
  Sqlite& _db;
  QString _kind;
};
