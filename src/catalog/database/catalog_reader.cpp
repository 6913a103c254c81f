#include "catalog/database/catalog_reader.h"
#include "catalog/database/card_row.h"

QHash<QString, QString> CatalogReader::covers(const QStringList& cardIds) const {
  constexpr qsizetype idsPerStatement = 400;
  QHash<QString, QString> coverOfCard;
  for (qsizetype from = 0; from < cardIds.size(); from += idsPerStatement) {
    // The versions of a series share its poster.
    Statement row = _db.prepare(
        Sql(_stamps.hasVersions()
                ? "SELECT v.vid, i.cover FROM item_ver v JOIN items i ON i.kind=v.kind AND i.id=v.gid"
                  " WHERE v.kind=? AND i.cover<>'' AND v.vid IN ("
                : "SELECT id, cover FROM items WHERE kind=? AND cover<>'' AND id IN (",
            {_kind}) +
        Sql::repeated("?", ",", cardIds.mid(from, idsPerStatement)) + ")");
    while (row.next()) coverOfCard.insert(row.text(0), row.text(1));
  }
  return coverOfCard;
}

QHash<QString, int> CatalogReader::counts() const {
  Statement row =
      _db.prepare({_stamps.hasVersions()
                       ? "SELECT cat, COUNT(DISTINCT gid) FROM item_ver WHERE kind=? GROUP BY cat"
                       : "SELECT cat_id, COUNT(*) FROM items WHERE kind=? GROUP BY cat_id",
                   {_kind}});
  QHash<QString, int> cardsOfCategory;
  while (row.next()) cardsOfCategory[row.text(0)] += int(row.integer(1));
  return cardsOfCategory;
}

QList<Category> CatalogReader::categories() const {
  Statement row = _db.prepare({"SELECT id, name FROM cats WHERE kind=? ORDER BY pos", {_kind}});
  QList<Category> all;
  while (row.next()) all << Category{row.text(0), row.text(1)};
  return all;
}

CatalogSignature CatalogReader::signature() const {
  Statement row =
      _db.prepare({"SELECT id, name, ts, vars<>'' FROM items NOT INDEXED WHERE kind=?", {_kind}});
  CatalogSignature stored;
  while (row.next()) stored.add(row.text(0), row.text(1), row.integer(2), row.integer(3));
  stored.hasVersions = stored.hasVersions && !lacksNames();
  return stored;
}

bool CatalogReader::lacksNames() const {
  return _db.integer({"SELECT EXISTS(SELECT 1 FROM items NOT INDEXED "
                      "WHERE kind=? AND vars='' AND INSTR(raw, '\"name\":')=0)",
                      {_kind}});
}

bool CatalogReader::hasCards() const {
  return _db.integer({"SELECT EXISTS(SELECT 1 FROM items WHERE kind=?)", {_kind}});
}

QList<MediaItem> CatalogReader::ungrouped() const {
  Statement row =
      _db.prepare(CardRow::selectSql + Sql(" NOT INDEXED WHERE kind=? ORDER BY rowid", {_kind}));
  QList<MediaItem> items;
  while (row.next()) items << CardRow::readUngrouped(row);
  return items;
}
