#include "catalog/database/catalog_writer.h"

#include "base/worker.h"
#include "catalog/database/card_row.h"
#include "media/adult_names.h"

#include <future>

namespace {

CategoryIds adultOnes(const QList<Category>& categories) {
  CategoryIds ids;
  for (const auto& [id, name] : categories)
    if (!id.isEmpty() && isAdultCategory(name)) ids << id;
  return ids;
}

/// Inserts `rowAt(0)` to `rowAt(count - 1)`. SQLite is what takes the time, so other threads work
/// the rows out, always one batch ahead of it.
template <class RowAt> void insertRows(Sqlite& db, const QString& kind, size_t count, RowAt rowAt) {
  using Row = std::invoke_result_t<RowAt, size_t>;
  constexpr size_t batchSize = 2048;
  const auto batchFrom = [&](size_t first) {
    std::vector<Row> rows(std::min(count - first, batchSize));
    parallelFor(rows.size(), [&](size_t from, size_t to) {
      for (size_t i = from; i < to; ++i) rows[i] = rowAt(first + i);
    });
    return rows;
  };

  const std::string kindText = kind.toStdString();
  Statement insert = db.prepare(Row::insertSql);
  std::vector<Row> batch = batchFrom(0);
  for (size_t next = batch.size(); !batch.empty() && !db.hasFailed(); next += batch.size()) {
    auto coming = std::async(std::launch::async, batchFrom, next);
    for (const Row& row : batch) row.insert(insert, kindText);
    batch = coming.get();
  }
}

} // namespace

bool CatalogWriter::replace(Replacement replacement) {
  const bool regrouping = replacement.regroupedFrom.has_value();
  if (regrouping && replacement.regroupedFrom != _stamps.written()) return false;

  _db.runScript("BEGIN IMMEDIATE");
  if (regrouping) rememberWhatWasLearned();
  writeKind(std::move(replacement));
  if (regrouping)
    restoreWhatWasLearned();
  else
    _stamps.markWritten();
  _stamps.markVersions();
  _stamps.markGrouped();
  _db.runScript("COMMIT");
  return true;
}

void CatalogWriter::adopt(Replacement legacy) {
  _db.runScript("BEGIN IMMEDIATE");
  writeKind(std::move(legacy));
  _stamps.markVersions();
  _db.runScript("COMMIT");
}

void CatalogWriter::setReleaseDates(const QHash<QString, int>& dateOfCard) {
  _db.runScript("BEGIN IMMEDIATE");
  Statement update = _db.prepare("UPDATE items SET rd=? WHERE kind=? AND id=?");
  for (const auto& [id, date] : dateOfCard.asKeyValueRange()) update.run(date, _kind, id);
  _db.runScript("COMMIT");
}

void CatalogWriter::clear(Sqlite& db) {
  db.runScript("BEGIN IMMEDIATE; DELETE FROM items; DELETE FROM item_ver; DELETE FROM cats; "
               "DELETE FROM meta; COMMIT");
}

void CatalogWriter::writeKind(Replacement replacement) {
  // New indexes cover the other kind too, so they only pay when that is the smaller one.
  const qint64 staying = _db.integer({"SELECT COUNT(*) FROM items WHERE kind<>?", {_kind}});
  if (replacement.cards.size() > staying) CatalogSchema::dropIndexes(_db);
  for (const char* table : {"items", "item_ver", "cats"})
    _db.run(Sql("DELETE FROM ") + table + Sql(" WHERE kind=?", {_kind}));
  writeCategories(replacement.categories);
  writeCards(replacement);
  // Letting go of a large catalog takes a while, and its memory is wanted for the indexes.
  const auto released = std::async(std::launch::async, [&] { replacement = {}; });
  CatalogSchema::createIndexes(_db);
}

void CatalogWriter::writeCategories(const QList<Category>& categories) {
  Statement insert = _db.prepare("INSERT OR REPLACE INTO cats(kind,id,name,pos) VALUES(?,?,?,?)");
  int position = 0;
  for (const auto& [id, name] : categories) insert.run(_kind, id, name, position++);
}

void CatalogWriter::writeCards(const Replacement& replacement) {
  const Cards& cards = replacement.cards;
  auto sorting = std::async(std::launch::async, VersionRow::originsIn, std::cref(cards));
  const CategoryIds adult = adultOnes(replacement.categories);
  insertRows(_db, _kind, cards.size(), [&](size_t i) {
    VariantGroup card = cards[qsizetype(i)];
    if (replacement.beforeStoring) replacement.beforeStoring(card);
    return CardRow(card, adult);
  });
  const std::vector<VersionRow::Origin> versions = sorting.get();
  CategoryIds listed;
  for (const Category& category : replacement.categories)
    if (!adult.contains(category.id)) listed << category.id;
  insertRows(_db, _kind, versions.size(),
             [&](size_t i) { return VersionRow(versions[i], listed); });
}

void CatalogWriter::rememberWhatWasLearned() {
  _db.runScript("CREATE TEMP TABLE old_rd(id TEXT PRIMARY KEY, rd INTEGER)");
  _db.run({"INSERT INTO old_rd SELECT id, rd FROM items WHERE kind=? AND rd>0 AND rd % 10000 <> 0",
           {_kind}});
}

void CatalogWriter::restoreWhatWasLearned() {
  // A new card takes the latest date of the old cards that are now its versions.
  _db.run({"UPDATE items SET rd=known.rd FROM ("
           "SELECT v.gid, MAX(o.rd) rd FROM old_rd o JOIN item_ver v ON v.kind=? AND v.vid=o.id "
           "GROUP BY v.gid) known WHERE items.kind=? AND items.id=known.gid AND items.rd<known.rd",
           {_kind, _kind}});
  _db.runScript("DROP TABLE old_rd");
}
