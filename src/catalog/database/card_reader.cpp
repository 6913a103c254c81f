#include "catalog/database/card_reader.h"

#include "base/pattern.h"
#include "catalog/database/card_row.h"
#include "catalog/database/catalog_reader.h"

namespace {

std::optional<VariantGroup> firstCard(Sqlite& db, const Sql& rest) {
  Statement row = db.prepare(CardRow::selectSql + rest + " LIMIT 1");
  return row.next() ? std::optional(CardRow::read(row)) : std::nullopt;
}

} // namespace

CardReader::CardReader(Sqlite& db, MediaKind kind, const Audience& viewer)
    : _db(db), _kind(kindName(kind)), _stamps(db, kind) {
  const Audience audience = viewer.needsCategories(kind)
                                ? viewer.knowing(kind, CatalogReader(db, kind).categories())
                                : viewer;
  _seen = outside(audience.hiddenCategoryIds(kind));
  if (!audience.isKids()) return;
  db.defineTest("SUITS_KIDS", ParentalFilter::suitsKids);
  _seen += " AND adult=0 AND IFNULL(cat_id, '') NOT IN (" +
           Sql::repeated("?", ",", audience.forbiddenCategoryIds(kind).values()) +
           ") AND SUITS_KIDS(lname)";
}

std::optional<VariantGroup> CardReader::find(Sqlite& db, const Audience& audience,
                                             const QString& clean, const QString& year,
                                             std::optional<MediaKind> kind) {
  const auto seen = [&](MediaKind kind) {
    return Sql("(+kind=?", {kindName(kind)}) + CardReader(db, kind, audience)._seen + ")";
  };
  const Sql isSeen =
      Sql(" AND (") +
      (kind ? seen(*kind) : seen(MediaKind::vod) + " OR " + seen(MediaKind::series)) + ")";
  const auto titled = [&](const QString& title) {
    const Sql ofYearFirst = year.isEmpty() ? Sql() : Sql("yr=? DESC, ", {year.toInt()});
    return firstCard(db, Sql(" WHERE clean=?", {title}) + isSeen + " ORDER BY " + ofYearFirst +
                             "rowid");
  };
  static const Pattern titleAndYear(uR"(^(.{3,})(?:19|20)\d{2}$)");
  if (auto card = titled(clean)) return card;
  const Match parts = titleAndYear.match(clean);
  return parts ? titled(parts.text(1)) : std::nullopt;
}

std::optional<VariantGroup> CardReader::groupOf(const QString& versionId) const {
  const Sql ofKind = Sql(" WHERE kind=?", {_kind}) + _seen;
  if (auto card = firstCard(_db, ofKind + Sql(" AND id=?", {versionId}))) return card;
  if (_stamps.hasVersions())
    return firstCard(_db, ofKind + Sql(" AND id=(SELECT gid FROM item_ver WHERE kind=? AND vid=?)",
                                       {_kind, versionId}));
  const QString member = uR"("i":)"_qs + json::dump(versionId);
  return firstCard(_db, ofKind + Sql(" AND INSTR(vars, ?)", {member}));
}
