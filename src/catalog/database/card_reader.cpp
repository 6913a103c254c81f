#include "catalog/database/card_reader.h"

#include "base/pattern.h"
#include "catalog/database/card_row.h"
#include "catalog/database/catalog_reader.h"
#include "media/catalog_keys.h"
#include "media/kept_title.h"
#include "media/quality.h"
#include "media/title_text.h"
#include "sources/stalker_rows.h"

using namespace KeptTitle;

namespace {

const Pattern titleAndYear(uR"(^(.{2,})\s((?:19|20)\d{2})$)");

/// Earlier versions made "John Wick Chapter 3 Parabellum Chapter 3" of that film.
const Pattern partTwice(uR"(^(.* ([^ ]+ (?:\d+|[IVX]+)) .*) \2$)", Pattern::IgnoreCase);

std::optional<VariantGroup> firstCard(Sqlite& db, const Sql& rest) {
  Statement row = db.prepare(CardRow::selectSql + rest + " LIMIT 1");
  return row.next() ? std::optional(CardRow::read(row)) : std::nullopt;
}

TitleReading readingOf(const MediaItem& item, const QString& name) {
  return TitleReading::of(name, item.kind == MediaKind::series);
}

/// "Tom & Jerry" for "Tom and Jerry", and the like in all languages. None for other titles.
QStringList joinedOtherwise(const QString& title) {
  static const Pattern joint(uR"(\s(?:&|and|et|und|y|e|en)\s)", Pattern::IgnoreCase);
  QStringList others;
  if (joint.test(title))
    for (const QString& word : {" ", " and ", " et ", " und ", " y ", " e ", " en "})
      others << joint.replaced(title, word);
  return others;
}

/// All cards that the title may be, by its name and what else is known of it. One that is surely of
/// its year outdoes those whose year isn't known.
Cards cardsNamed(Sqlite& db, const Sql& isSeen, const MediaItem& title) {
  Cards ofYear;
  Cards undated;
  const QString season = seasonOf(title);
  const QString part = partOf(title);
  const QString year = Quality::yearOf(title);
  /// `others` takes those whose year isn't known.
  const auto look = [&](const QString& clean, const QString& year, Cards* others) {
    Statement row = db.prepare(CardRow::selectSql + Sql(" WHERE clean=?", {clean}) + " AND (" +
                               isSeen + ") ORDER BY rowid");
    while (row.next()) {
      VariantGroup card = CardRow::read(row);
      const QString own = Quality::yearOf(card.item);
      if (!canBeEqual(season, seasonOf(card.item)) || !canBeEqual(part, partOf(card.item)))
        continue;
      if (own == year)
        ofYear << std::move(card);
      else if (others && canBeEqual(own, year))
        *others << std::move(card);
    }
  };
  const auto lookFor = [&](const QString& name) {
    if (normTitle(name).isEmpty()) return;
    look(normTitle(name), year, &undated);
    // One provider writes "Up (2009)", and another "Up 2009". But the year of "Death Race 2000
    // (1975)" belongs to its name.
    if (!year.isEmpty()) look(normTitle(name + year), year, &ofYear);
    if (const Match parts = titleAndYear.match(name); parts && canBeEqual(year, parts.text(2)))
      look(normTitle(parts.text(1)), parts.text(2), year.isEmpty() ? nullptr : &undated);
  };
  QString name = readingOf(title, title.name).title;
  if (title.kind == MediaKind::vod) name = TitleText::withPart(name, title.name);
  lookFor(name);
  if (ofYear.isEmpty() && undated.isEmpty())
    for (const QString& other : joinedOtherwise(name)) lookFor(other);

  Cards found = ofYear.isEmpty() ? undated : ofYear;
  if (found.size() < 2 || !season.isEmpty()) return found;
  // A series that is listed by its seasons begins with the first of them.
  const auto seasonOfCard = [](const VariantGroup& card) { return seasonOf(card.item); };
  const QString first = seasonOfCard(*std::ranges::min_element(found, {}, seasonOfCard));
  found.removeIf([&](const VariantGroup& card) { return seasonOfCard(card) != first; });
  return found;
}

} // namespace

CardReader::CardReader(Sqlite& db, MediaKind kind, const Audience& viewer)
    : _db(db), _kind(kindName(kind)), _stamps(db, kind), _viewer(viewer) {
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

Cards CardReader::called(Sqlite& db, const Audience& audience, const MediaItem& title,
                         std::optional<MediaKind> kind) {
  const auto seen = [&](MediaKind kind) { return CardReader(db, kind, audience).isSeen(); };
  const Sql isSeen = kind ? seen(*kind) : seen(MediaKind::vod) + " OR " + seen(MediaKind::series);
  Cards cards = cardsNamed(db, isSeen, title);
  const int year = Quality::yearOf(title).toInt();
  // Databases and providers may count from the first showing in different countries.
  if (cards.isEmpty() && year > 0)
    for (const int beside : {year - 1, year + 1}) {
      MediaItem other = title;
      other.raw.setText("year", QString::number(beside));
      cards += cardsNamed(db, isSeen, other);
    }
  // "The Batman" isn't "Batman".
  const auto wholeName = [](const MediaItem& item) {
    return normTitle(u'0' + Quality::cleanTitle(item.name));
  };
  std::ranges::stable_partition(
      cards, [&](const VariantGroup& card) { return wholeName(card.item) == wholeName(title); });
  return cards;
}

Cards CardReader::cardsOf(const MediaItem& kept) const {
  if (const auto card = groupOf(kept.id); card && isStill(*card, kept)) return {*card};
  return cardsNamed(_db, isSeen(), kept);
}

std::optional<VariantGroup> CardReader::withoutMark(const QString& formerName) const {
  const Match repeating = partTwice.match(formerName);
  const QString name = repeating ? repeating.text(1) : formerName.section(u' ', 1);
  const Cards cards = cardsNamed(_db, isSeen(), {.name = name});
  if (cards.size() != 1 || !cardsNamed(_db, isSeen(), {.name = formerName}).isEmpty())
    return std::nullopt;
  if (repeating) return cards.first();
  const QString written = Quality::foldTitle(formerName) + u' ';
  const bool isWritten = std::ranges::any_of(cards.first().versions, [&](const MediaItem& version) {
    return (Quality::foldTitle(version.rawName()) + u' ').startsWith(written);
  });
  return isWritten ? std::optional(cards.first()) : std::nullopt;
}

Sql CardReader::isSeen() const { return Sql("(+kind=?", {_kind}) + _seen + ")"; }

std::optional<VariantGroup> CardReader::groupOf(const QString& versionId) const {
  auto card = cardWith(versionId);
  if (card && card->item.kind == MediaKind::series)
    if (const auto version = std::ranges::find(card->versions, versionId, &MediaItem::id);
        version != card->versions.end())
      return card->ledBy(*version);
  const bool isPortalsFilm = _kind == kindName(MediaKind::vod) && versionId.startsWith(u"st_");
  if (card || !isPortalsFilm) return card;
  // Of a film that comes as files only the film itself is stored: it stands for the wanted one.
  if (const QString filmId = StalkerRows::filmIdOf(versionId); filmId != versionId) {
    if ((card = cardWith(filmId)))
      for (MediaItem& version : card->versions)
        if (version.id == filmId) version.id = versionId;
    return card;
  }
  // The series that a portal lists among its films were once kept as films, and play as such.
  card = CardReader(_db, MediaKind::series, _viewer).cardWith(versionId);
  if (!card || std::ranges::none_of(card->versions, StalkerRows::isAmongFilms)) return std::nullopt;
  card->item.kind = MediaKind::vod;
  for (MediaItem& version : card->versions) version.kind = MediaKind::vod;
  return card;
}

std::optional<VariantGroup> CardReader::cardWith(const QString& versionId) const {
  const Sql ofKind = Sql(" WHERE kind=?", {_kind}) + _seen;
  if (auto card = firstCard(_db, ofKind + Sql(" AND id=?", {versionId}))) return card;
  if (_stamps.hasVersions())
    return firstCard(_db, ofKind + Sql(" AND id=(SELECT gid FROM item_ver WHERE kind=? AND vid=?)",
                                       {_kind, versionId}));
  const QString member = uR"("i":)"_qs + json::dump(versionId);
  return firstCard(_db, ofKind + Sql(" AND INSTR(vars, ?)", {member}));
}
