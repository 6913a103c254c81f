#include "base/pattern.h"
#include "catalog/database/card_reader.h"
#include "catalog/database/card_row.h"
#include "media/plain_letters.h"

namespace {

constexpr qsizetype fewestWithoutSimilar = 5;

/// Too many titles hold a short one: first those that are or begin like the query.
Sql likenessSql(const QString& query) {
  const QString clean = normTitle(query);
  return {"clean=? DESC, INSTR(clean, ?)=1 DESC, ts DESC", {clean, clean}};
}

Sql orderSql(const PageQuery& query) {
  switch (query.sort) {
  case CatalogOrder::Likeness: return likenessSql(query.query);
  case CatalogOrder::OldestAdded: return "ts ASC";
  case CatalogOrder::Year: return "yr DESC, ts DESC";
  case CatalogOrder::Rating: return "rating DESC NULLS LAST";
  case CatalogOrder::Title: return "lname ASC";
  case CatalogOrder::ReleaseDate: return "rd DESC, ts DESC";
  case CatalogOrder::NewestAdded: break;
  }
  return "ts DESC";
}

/// Whether SQLite can read the cards in this order; else it goes through the titles and sorts.
bool hasIndex(CatalogOrder order) { return order != CatalogOrder::Title; }

using Letters = QVarLengthArray<char, 256>;

/// What a letter of two or three bytes counts as in a search, in UTF-8; a blank for all other
/// signs.
QByteArrayView plainBytes(char32_t letter) {
  constexpr char32_t end = 0x2100;
  static const auto all = [] {
    std::vector<QByteArray> plain(end, " ");
    plain[U'’'] = "'";
    for (char32_t c = 0x80; c < end; ++c)
      if (isWordLetter(c))
        plain[c] =
            plainLetters(c).isEmpty() ? QString(QChar(c)).toUtf8() : plainLetters(c).toUtf8();
    return plain;
  }();
  return letter < end ? QByteArrayView(all[letter]) : QByteArrayView();
}

/// Lower case in UTF-8, without the accents. A search does this to every title.
Letters withoutAccents(QByteArrayView text) {
  Letters letters;
  for (qsizetype at = 0; at < text.size(); ++at) {
    const auto byte = [&](qsizetype i) { return char32_t(uchar(text[at + i])); };
    const qsizetype size = byte(0) < 0xc0 ? 1 : byte(0) < 0xe0 ? 2 : byte(0) < 0xf0 ? 3 : 4;
    if (size == 1 || size == 4 || at + size > text.size()) {
      letters << text[at];
      continue;
    }
    const char32_t letter = size == 2
                                ? (byte(0) & 0x1f) << 6 | (byte(1) & 0x3f)
                                : (byte(0) & 0x0f) << 12 | (byte(1) & 0x3f) << 6 | (byte(2) & 0x3f);
    const QByteArrayView plain = plainBytes(letter);
    if (plain.isEmpty())
      letters.append(text.data() + at, size);
    else
      letters.append(plain.data(), plain.size());
    at += size - 1;
  }
  return letters;
}

bool holdsPlainly(QByteArrayView title, QByteArrayView plainPart) {
  return QByteArrayView(withoutAccents(title)).contains(plainPart);
}

/// Some word of the title begins so, whatever stands between the letters: "xme" in "X-Men".
bool beginsAWord(QByteArrayView title, QByteArrayView beginning) {
  const auto counts = [](char letter) {
    return (letter >= 'a' && letter <= 'z') || (letter >= '0' && letter <= '9') || letter < 0;
  };
  const Letters letters = withoutAccents(title);
  for (qsizetype start = 0; start < letters.size(); ++start) {
    if (start > 0 && counts(letters[start - 1])) continue;
    qsizetype found = 0;
    for (qsizetype at = start; at < letters.size() && found < beginning.size(); ++at) {
      if (!counts(letters[at])) continue;
      if (letters[at] != beginning[found]) break;
      ++found;
    }
    if (found == beginning.size()) return true;
  }
  return false;
}

/// Forgives accents, word order and a wrong ending: the title holds the beginning of every word.
/// Empty when the query has no word that tells anything.
Sql titleResembles(const QString& query) {
  static const Pattern blanks(uR"(\s+)");
  // "Fast & Furious" has no "and".
  static const QStringList articles{"the", "les", "los", "las", "des", "une",
                                    "der", "die", "das", "and", "und"};
  const auto beginningOf = [](const QString& word) {
    const qsizetype threeFifths = (3 * word.size() + 4) / 5;
    return word.first(std::max<qsizetype>(3, threeFifths));
  };
  Sql condition;
  for (const QString& typed : blanks.split(query)) {
    const QString word = normTitle(typed);
    if (word.size() < 3 || articles.contains(word)) continue;
    if (!condition.isEmpty()) condition += " AND ";
    // `clean` runs the words together, so "sport" would be in "Ombres pour". It is the quick test.
    // A title that begins with the word may have lost an article there: "Lady in the Water" its
    // "La".
    const QString whole = normTitle(u'0' + typed).sliced(1); // also what looks like an article
    const QString begun = beginningOf(whole);
    const QString afterArticle = normTitle(begun + u"000"_qs).chopped(3);
    condition += {"(clean LIKE ? OR clean LIKE ?) AND BEGINS_A_WORD(lname, ?)",
                  {u'%' + beginningOf(word) + u'%', afterArticle + u'%', begun}};
  }
  return condition;
}

/// Asks `cardsWhere(condition, order)` for the cards whose title holds the query, whatever the
/// accents. With fewer than `enough` of them, similar titles follow. Going through all titles is
/// what takes the time, so one look finds both.
template <class CardsWhere>
Cards titled(Sqlite& db, const QString& query, qsizetype enough, CardsWhere cardsWhere) {
  db.defineTest("HOLDS", holdsPlainly);
  db.defineTest("BEGINS_A_WORD", beginsAWord);
  const Letters part = withoutAccents(query.toLower().remove(u'%').toUtf8());
  const Sql holds("HOLDS(lname, ?)", {QString::fromUtf8(part)});
  const Sql resembles = titleResembles(query);
  if (enough == 0 || resembles.isEmpty()) return cardsWhere(" AND " + holds, {});

  Cards cards = cardsWhere(" AND (" + holds + " OR " + resembles + ")", holds + " DESC, ");
  const auto similar = std::ranges::find_if(cards, [&](const VariantGroup& card) {
    return !holdsPlainly(card.item.name.toLower().toUtf8(), part);
  });
  if (similar - cards.begin() >= enough) cards.erase(similar, cards.end());
  return cards;
}

/// Led by the version that lies there.
VariantGroup inCategory(const VariantGroup& series, const QString& category) {
  const auto isThere = [&](const MediaItem& version) { return version.isInCategory(category); };
  const auto version = std::ranges::find_if(series.versions, isThere);
  return isThere(series.item) || version == series.versions.end() ? series : series.ledBy(*version);
}

} // namespace

Cards CardReader::page(const PageQuery& query) const {
  const Sql filters = filtersOf(query);
  const Way way = query.catId || (query.query.isEmpty() && hasIndex(query.sort))
                      ? Way::ByAnyIndex
                      : Way::ThroughTitles;
  const auto cardsWhere = [&](const Sql& title, const Sql& first) {
    Cards cards = select(title + filters, first + orderSql(query), query.limit, query.offset, way);
    if (query.catId && _kind == kindName(MediaKind::series))
      for (VariantGroup& card : cards) card = inCategory(card, *query.catId);
    return cards;
  };
  if (query.query.isEmpty()) return cardsWhere({}, {});
  return titled(_db, query.query, query.offset > 0 ? 0 : fewestWithoutSimilar, cardsWhere);
}

int CardReader::count(const PageQuery& query) const {
  return int(
      _db.integer(Sql("SELECT COUNT(*) FROM items INDEXED BY ix_title WHERE kind=?", {_kind}) +
                  filtersOf(query) + _seen));
}

Cards CardReader::search(const QString& query, int limit) const {
  return titled(_db, query, 1, [&](const Sql& title, const Sql& first) {
    return select(title + CardRow::notForAdults, first + likenessSql(query), limit, 0,
                  Way::ThroughTitles);
  });
}

Cards CardReader::select(const Sql& condition, const Sql& order, int limit, int offset,
                         Way way) const {
  Statement row = _db.prepare(Sql(CardRow::selectSql) +
                              (way == Way::ThroughTitles ? " INDEXED BY ix_title" : "") +
                              Sql(" WHERE kind=?", {_kind}) + condition + _seen + " ORDER BY " +
                              order + Sql(" LIMIT ? OFFSET ?", {limit, offset}));
  Cards cards;
  while (row.next()) cards << CardRow::read(row);
  return cards;
}

Sql CardReader::filtersOf(const PageQuery& query) const {
  Sql filters;
  if (query.catId && _stamps.hasVersions())
    filters += {" AND id IN (SELECT gid FROM item_ver WHERE kind=? AND cat IS NULLIF(?, ''))",
                {_kind, *query.catId}};
  else if (query.catId)
    filters += {" AND cat_id IS NULLIF(?, '')", {*query.catId}};
  // The plus keeps SQLite from reading all of those years before it sorts: the order has an index.
  if (query.minYear > 0) filters += {" AND +yr>=?", {query.minYear}};
  if (query.minRating > 0)
    filters +=
        {" AND (rating>=? OR rating BETWEEN ? AND 5)", {query.minRating, query.minRating / 2.0}};
  if (query.excludeAdult) filters += CardRow::notForAdults;
  return filters;
}

Sql CardReader::outside(const CategoryIds& hidden) const {
  if (hidden.isEmpty()) return {};
  const Sql ids = Sql::repeated("?", ",", hidden.values());
  Sql condition = " AND (cat_id IS NULL OR cat_id NOT IN (" + ids + ")";
  // Left to itself, SQLite reads all versions for each card, from the index that covers them.
  if (_stamps.hasVersions())
    condition += " OR EXISTS (SELECT 1 FROM item_ver v INDEXED BY ix_ver_gid"
                 " WHERE v.kind=items.kind AND v.gid=items.id"
                 " AND (v.cat IS NULL OR v.cat NOT IN (" +
                 ids + ")))";
  return condition + ")";
}

Sql CardReader::fitFor(const CategoryIds& offered, const CategoryIds& fit) const {
  const Sql amongFit = Sql::repeated("?", ",", fit.values()) + ")";
  if (!_stamps.hasVersions()) return " AND IFNULL(cat_id, '') IN (" + amongFit;
  const Sql amongOffered = Sql::repeated("?", ",", offered.values()) + ")";
  const Sql version = "EXISTS (SELECT 1 FROM item_ver v INDEXED BY ix_ver_gid"
                      " WHERE v.kind=items.kind AND v.gid=items.id AND v.cat ";
  return " AND (cat_id IN (" + amongOffered + " OR (IFNULL(cat_id, '') IN (" + amongFit +
         " AND NOT " + version + "NOT IN (" + amongFit + ")) OR " + version + "IN (" +
         amongOffered + " AND " + VersionRow::isFirst + "))";
}
