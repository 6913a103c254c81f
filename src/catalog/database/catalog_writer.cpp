#include "catalog/database/catalog_writer.h"

#include "base/pattern.h"
#include "base/worker.h"
#include "catalog/database/card_row.h"

#include <future>

namespace {

constexpr qsizetype cardsPerBatch = 4096;

CategoryIds adultOnes(const QList<Category>& categories) {
  CategoryIds ids;
  for (const auto& [id, name] : categories)
    if (!id.isEmpty() && adultCategoryPattern().test(name)) ids << id;
  return ids;
}

std::vector<CardRow> rowsOf(const Replacement& all, qsizetype first, const CategoryIds& adult) {
  std::vector<CardRow> rows(std::clamp<qsizetype>(all.cards.size() - first, 0, cardsPerBatch));
  parallelFor(rows.size(), [&](size_t from, size_t to) {
    for (size_t i = from; i < to; ++i) {
      VariantGroup card = all.cards[first + qsizetype(i)];
      if (all.beforeStoring) all.beforeStoring(card);
      rows[i] = CardRow(card, adult);
    }
  });
  return rows;
}

} // namespace

bool CatalogWriter::replace(Replacement replacement) {
  const bool regrouping = replacement.regroupedFrom.has_value();
  if (regrouping && replacement.regroupedFrom != _stamps.written()) return false;

  _db.runScript("BEGIN IMMEDIATE");
  if (regrouping) rememberPreciseDates();
  writeKind(std::move(replacement));
  if (regrouping)
    restorePreciseDates();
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
  if (replacement.cards.size() > staying) catalogSchema::dropIndexes(_db);
  for (const char* table : {"items", "item_ver", "cats"})
    _db.run(Sql("DELETE FROM ") + table + Sql(" WHERE kind=?", {_kind}));
  writeCategories(replacement.categories);
  writeCards(replacement);
  // Letting go of a large catalog takes a while, and its memory is wanted for the indexes.
  const auto released = std::async(std::launch::async, [&] { replacement = {}; });
  catalogSchema::createIndexes(_db);
}

void CatalogWriter::writeCategories(const QList<Category>& categories) {
  Statement insert = _db.prepare("INSERT OR REPLACE INTO cats(kind,id,name,pos) VALUES(?,?,?,?)");
  int position = 0;
  for (const auto& [id, name] : categories) insert.run(_kind, id, name, position++);
}

void CatalogWriter::writeCards(const Replacement& replacement) {
  // SQLite is what takes the time: other threads work out the rows, always one step ahead of it.
  const CategoryIds adult = adultOnes(replacement.categories);
  const auto batchFrom = [&](qsizetype first) {
    return std::async(std::launch::async, [&, first] { return rowsOf(replacement, first, adult); });
  };
  auto nextBatch = batchFrom(0);
  auto versions = std::async(std::launch::async, VersionRow::allOf, std::cref(replacement.cards));

  const std::string kind = _kind.toStdString();
  Statement insertCard = _db.prepare(CardRow::insertSql);
  for (qsizetype at = 0; at < replacement.cards.size() && !_db.hasFailed(); at += cardsPerBatch)
    for (const CardRow& row : std::exchange(nextBatch, batchFrom(at + cardsPerBatch)).get())
      row.insert(insertCard, kind);
  Statement insertVersion = _db.prepare(VersionRow::insertSql);
  for (const VersionRow& row : versions.get())
    insertVersion.run(kind, row.id, row.cardId, row.category);
}

void CatalogWriter::rememberPreciseDates() {
  _db.runScript("CREATE TEMP TABLE old_rd(id TEXT PRIMARY KEY, rd INTEGER)");
  _db.run({"INSERT INTO old_rd SELECT id, rd FROM items WHERE kind=? AND rd>0 AND rd % 10000 <> 0",
           {_kind}});
}

void CatalogWriter::restorePreciseDates() {
  // A new card takes the latest date of the old cards that are now its versions.
  _db.run({"UPDATE items SET rd=known.rd FROM ("
           "SELECT v.gid, MAX(o.rd) rd FROM old_rd o JOIN item_ver v ON v.kind=? AND v.vid=o.id "
           "GROUP BY v.gid) known WHERE items.kind=? AND items.id=known.gid AND items.rd<known.rd",
           {_kind, _kind}});
  _db.runScript("DROP TABLE old_rd");
}
