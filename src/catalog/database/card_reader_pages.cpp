#include "base/pattern.h"
#include "catalog/database/card_reader.h"
#include "catalog/database/card_row.h"

namespace {

constexpr qsizetype fewestWithoutSimilar = 5;

const char* orderSql(CatalogOrder order) {
  switch (order) {
  case CatalogOrder::oldestAdded: return "ts ASC";
  case CatalogOrder::year: return "yr DESC, ts DESC";
  case CatalogOrder::rating: return "rating DESC NULLS LAST";
  case CatalogOrder::title: return "lname ASC";
  case CatalogOrder::releaseDate: return "rd DESC, ts DESC";
  case CatalogOrder::newestAdded: break;
  }
  return "ts DESC";
}

/// The letter with and without every accent; empty for one that takes none.
QString spellingsOf(QChar letter) {
  static const auto byPlainLetter = [] {
    QHash<QString, QString> all;
    for (char16_t accented = u'à'; accented <= u'ž'; ++accented)
      if (const QString plain = normTitle(QChar(accented)); !plain.isEmpty())
        all.insert(plain, all.value(plain, plain) + QChar(accented));
    return all;
  }();
  return byPlainLetter.value(normTitle(letter));
}

/// Whatever the accents. LIKE is the quick sieve; GLOB, which knows sets of letters, decides.
Sql titleHolds(const QString& query) {
  QString sieve, exact;
  const QString text = query.toLower().remove(u'%');
  for (const QChar letter : text) {
    const QString spellings = spellingsOf(letter);
    sieve += spellings.isEmpty() ? letter : u'_';
    if (!spellings.isEmpty())
      exact += u'[' + spellings + u']';
    else if (QStringView(u"*?[").contains(letter))
      exact += u"[%1]"_qs.arg(letter);
    else
      exact += letter == u'_' ? u'?' : letter;
  }
  return {" AND lname LIKE ? AND lname GLOB ?", {u'%' + sieve + u'%', u'*' + exact + u'*'}};
}

/// Forgives accents, word order and a wrong ending: the title holds the beginning of every word.
/// Empty when the query has no word that tells anything.
Sql titleResembles(const QString& query) {
  static const Pattern blanks(uR"(\s+)");
  static const QStringList articles{"the", "les", "los", "las", "des", "une", "der", "die", "das"};
  QStringList patterns;
  for (const QString& typed : blanks.split(query)) {
    const QString word = normTitle(typed);
    if (word.size() < 3 || articles.contains(word)) continue;
    const qsizetype threeFifths = (3 * word.size() + 4) / 5;
    patterns << u'%' + word.first(std::max<qsizetype>(3, threeFifths)) + u'%';
  }
  return Sql::repeated(" AND clean LIKE ?", "", patterns);
}

} // namespace

Cards CardReader::page(const PageQuery& query) const {
  const Sql filters = filtersOf(query);
  const bool orderHasIndex = query.sort != CatalogOrder::year && query.sort != CatalogOrder::title;
  const Way way = query.catId || (query.query.isEmpty() && orderHasIndex) ? Way::byAnyIndex
                                                                          : Way::throughTitles;
  const auto cardsWhere = [&](const Sql& title) {
    return select(title + filters, orderSql(query.sort), query.limit, query.offset, way);
  };
  if (query.query.isEmpty()) return cardsWhere({});

  Cards cards = cardsWhere(titleHolds(query.query));
  const Sql similar = titleResembles(query.query);
  if (query.offset > 0 || cards.size() >= fewestWithoutSimilar || similar.isEmpty()) return cards;
  for (VariantGroup& card : cardsWhere(similar)) {
    const auto isSame = [&](const VariantGroup& found) { return found.item.id == card.item.id; };
    if (cards.size() < query.limit && std::ranges::none_of(cards, isSame)) cards << std::move(card);
  }
  return cards;
}

Cards CardReader::search(const QString& query, int limit) const {
  const auto cardsWhere = [&](const Sql& title) {
    return select(title + " AND adult=0", "ts DESC", limit, 0, Way::throughTitles);
  };
  const Cards cards = cardsWhere(titleHolds(query));
  const Sql similar = titleResembles(query);
  return cards.isEmpty() && !similar.isEmpty() ? cardsWhere(similar) : cards;
}

Cards CardReader::select(const Sql& condition, const Sql& order, int limit, int offset,
                         Way way) const {
  Statement row = _db.prepare(Sql(CardRow::selectSql) +
                              (way == Way::throughTitles ? " INDEXED BY ix_title" : "") +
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
  if (query.minYear > 0) filters += {" AND yr>=?", {query.minYear}};
  if (query.minRating > 0) filters += {" AND rating>=?", {query.minRating}};
  if (query.excludeAdult) filters += " AND adult=0";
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
