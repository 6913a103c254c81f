#include "catalog/database/card_reader.h"

#include "base/pattern.h"
#include "catalog/database/card_row.h"
#include "catalog/database/catalog_reader.h"
#include "media/catalog_keys.h"
#include "media/quality.h"
#include "media/title_reading.h"

namespace {

const Pattern titleAndYear(uR"(^(.{3,})((?:19|20)\d{2})$)");

std::optional<VariantGroup> firstCard(Sqlite& db, const Sql& rest) {
  Statement row = db.prepare(CardRow::selectSql + rest + " LIMIT 1");
  return row.next() ? std::optional(CardRow::read(row)) : std::nullopt;
}

std::optional<VariantGroup> cardTitled(Sqlite& db, const Sql& isSeen, const QString& clean,
                                       const QString& year) {
  const auto named = [&](const QString& title) {
    const Sql ofYearFirst = year.isEmpty() ? Sql() : Sql("yr=? DESC, ", {year.toInt()});
    return firstCard(db, Sql(" WHERE clean=?", {title}) + " AND (" + isSeen + ") ORDER BY " +
                             ofYearFirst + "rowid");
  };
  if (auto card = named(clean)) return card;
  const Match parts = titleAndYear.match(clean);
  return parts ? named(parts.text(1)) : std::nullopt;
}

} // namespace

bool isCardOf(const VariantGroup& card, const MediaItem& kept) {
  const auto titleOf = [](const MediaItem& item) {
    // "Dark Saison 1" and "Dark (S01)"
    return item.kind == MediaKind::series ? TitleReading::of(item.name, true).title
                                          : Quality::cleanTitle(item.name);
  };
  const QString year = u" (%1)"_qs.arg(Quality::yearOf(card.item)); // a playlist's names lose it
  return titleOf(card.item).compare(titleOf(kept), Qt::CaseInsensitive) == 0 ||
         std::ranges::any_of(card.versions, [&](const MediaItem& version) {
           return Quality::isReadingOf(kept.name, version.rawName() + year);
         });
}

CardReader::CardReader(Sqlite& db, MediaKind kind, const Audience& viewer)
    : _db(db), _kind(kindName(kind)), _stamps(db, kind) {
  const Audience audience = viewer.needsCategories(kind)
                                ? viewer.knowing(kind, CatalogReader(db, kind).categories())
                                : viewer;
  _seen = outside(audience.hiddenCategoryIds(kind));
  if (!audience.isRestricted()) return;
  _seen +=
      " AND adult=0" + fitFor(audience.offeredCategoryIds(kind), audience.fitCategoryIds(kind));
  if (!audience.isKids()) return;
  db.defineTest("SUITS_KIDS", ParentalFilter::suitsKids);
  _seen += " AND SUITS_KIDS(lname)";
}

std::optional<VariantGroup> CardReader::find(Sqlite& db, const Audience& audience,
                                             const QString& clean, const QString& year,
                                             std::optional<MediaKind> kind) {
  const auto seen = [&](MediaKind kind) { return CardReader(db, kind, audience).isSeen(); };
  return cardTitled(db,
                    kind ? seen(*kind) : seen(MediaKind::vod) + " OR " + seen(MediaKind::series),
                    clean, year);
}

std::optional<VariantGroup> CardReader::recognize(const MediaItem& kept) const {
  const auto byId = groupOf(kept.id);
  if (kept.name.isEmpty() || (byId && isCardOf(*byId, kept))) return byId;
  const QString clean = normTitle(Quality::cleanTitle(kept.name));
  return clean.isEmpty() ? std::nullopt : cardTitled(_db, isSeen(), clean, {});
}

std::optional<VariantGroup> CardReader::onceCalled(const QString& name) const {
  const QString clean = normTitle(name);
  if (clean.isEmpty()) return std::nullopt;
  if (auto card = firstCard(_db, Sql(" WHERE clean=?", {clean}) + " AND " + isSeen())) return card;
  // The marks that were read for words stand around the title, or the other way round.
  // Half the catalog is like "It".
  constexpr int mostLookedAt = 50;
  const Sql isAlike(" AND LENGTH(clean)>2 AND (INSTR(?, clean) OR INSTR(clean, ?))",
                    {clean, clean});
  const Sql nearestFirst("ABS(LENGTH(clean)-?)", {int(clean.size())});
  for (const VariantGroup& card :
       select(isAlike, nearestFirst, mostLookedAt, 0, Way::ThroughTitles))
    if (isCardOf(card, {.name = name})) return card;
  return std::nullopt;
}

std::optional<VariantGroup> CardReader::counterpartOf(const MediaItem& title) const {
  const QString clean = normTitle(Quality::cleanTitle(title.name));
  const QString year = Quality::yearOf(title);
  if (clean.isEmpty()) return std::nullopt;
  if (auto card = cardOfYear(clean, year)) return card;
  // One provider writes "Up (2009)", and another "Up 2009". But the year of "Death Race 2000
  // (1975)" belongs to its name.
  if (!year.isEmpty())
    if (auto card = cardOfYear(clean + year, year)) return card;
  const Match parts = titleAndYear.match(clean);
  if (!parts || (!year.isEmpty() && year != parts.view(2))) return std::nullopt;
  auto card = cardOfYear(parts.text(1), parts.text(2));
  const bool isSure = card && (!year.isEmpty() || !Quality::yearOf(card->item).isEmpty());
  return isSure ? card : std::nullopt;
}

std::optional<VariantGroup> CardReader::cardOfYear(const QString& clean,
                                                   const QString& year) const {
  Statement row = _db.prepare(CardRow::selectSql + Sql(" WHERE clean=?", {clean}) + " AND " +
                              isSeen() + " ORDER BY rowid");
  std::optional<VariantGroup> undated;
  while (row.next()) {
    VariantGroup card = CardRow::read(row);
    const QString own = Quality::yearOf(card.item);
    if (own == year) return card;
    if (!undated && (own.isEmpty() || year.isEmpty())) undated = std::move(card);
  }
  return undated;
}

Sql CardReader::isSeen() const { return Sql("(+kind=?", {_kind}) + _seen + ")"; }

std::optional<VariantGroup> CardReader::groupOf(const QString& versionId) const {
  const Sql ofKind = Sql(" WHERE kind=?", {_kind}) + _seen;
  if (auto card = firstCard(_db, ofKind + Sql(" AND id=?", {versionId}))) return card;
  if (_stamps.hasVersions())
    return firstCard(_db, ofKind + Sql(" AND id=(SELECT gid FROM item_ver WHERE kind=? AND vid=?)",
                                       {_kind, versionId}));
  const QString member = uR"("i":)"_qs + json::dump(versionId);
  return firstCard(_db, ofKind + Sql(" AND INSTR(vars, ?)", {member}));
}
