#include "catalog/database/card_reader.h"
#include "catalog/database/card_row.h"

namespace {

/// With fewer cards in the row's language, a row shows all languages.
constexpr int enoughForHomeRows = 20;
constexpr int enoughForASeason = 6;

QString titleCase(const QString& key) {
  QStringList words = key.split(u' ');
  for (QString& word : words) word.replace(0, 1, word.left(1).toUpper());
  return words.join(u' ');
}

QStringList holdingPatterns(QStringList words) {
  for (QString& word : words) word = u'%' + word.toLower() + u'%';
  return words;
}

double ratingOf(const VariantGroup& card) { return card.item.ratingOutOfTen(); }

} // namespace

CuratedRows CardReader::curated(RowLanguage language, int limit) const {
  const Sql suited = suitedTo(language, enoughForHomeRows);
  const auto row = [&](const char* condition, const char* order) {
    return select(suited + condition, order, limit);
  };
  // One query for each scale, so that both can walk the index.
  const auto bestOf = [&](const char* outOfFive, const char* outOfTen) {
    Cards best = row(outOfTen, "rating DESC, ts DESC") + row(outOfFive, "rating DESC, ts DESC");
    std::ranges::stable_sort(best, std::greater(), ratingOf);
    return best.mid(0, limit);
  };
  // A perfect rating is mostly a single vote; it only counts where little else is rated.
  Cards top = bestOf(" AND rating>=2.5 AND rating<=4.7", " AND rating>5 AND rating<=9.4");
  if (top.size() < 10) top = bestOf(" AND rating>0 AND rating<=5", " AND rating>5");
  return {.top = std::move(top),
          .latest = row("", "ts DESC"),
          .cinema = row(" AND rd>0", "rd DESC, ts DESC"),
          .sagas = sagas(suited)};
}

Cards CardReader::latest(RowLanguage language, int limit) const {
  return select(suitedTo(language, enoughForHomeRows), "ts DESC", limit);
}

Cards CardReader::seasonal(const SeasonalQuery& query, RowLanguage language) const {
  QStringList categoryIds;
  if (!query.cats.isEmpty()) {
    Statement category =
        _db.prepare(Sql("SELECT id FROM cats WHERE kind=? AND (", {_kind}) +
                    Sql::repeated("LOWER(name) LIKE ?", " OR ", holdingPatterns(query.cats)) + ")");
    while (category.next()) categoryIds << category.text(0);
  }
  if (query.words.isEmpty() && categoryIds.isEmpty()) return {};

  const Sql inCategory = "cat_id IN (" + Sql::repeated("?", ",", categoryIds) + ")";
  const Sql matches = " AND (" + inCategory +
                      Sql::repeated(" OR lname LIKE ?", "", holdingPatterns(query.words)) + ")" +
                      (query.needsCover ? " AND cover!=''" : "");
  const Sql categoryFirst = categoryIds.isEmpty() ? Sql() : "(" + inCategory + ") IS TRUE DESC, ";
  return select(matches + suitedTo(language, enoughForASeason, matches),
                categoryFirst +
                    "CASE WHEN rating BETWEEN 2.5 AND 4.7 THEN rating*2 "
                    "WHEN rating>5 AND rating<=9.4 THEN rating ELSE 0 END DESC, ts DESC",
                query.limit, 0, query.words.isEmpty() ? Way::ByAnyIndex : Way::ThroughTitles);
}

Sql CardReader::suitedTo(RowLanguage language, int enough, const Sql& among) const {
  const Sql notAdult = CardRow::notForAdults;
  if (language == RowLanguage::Any) return notAdult;
  const Sql inLanguage = notAdult + (language == RowLanguage::French ? " AND fr=1" : " AND en=1");
  const qint64 tagged = _db.integer(
      Sql("SELECT COUNT(*) FROM (SELECT 1 FROM items NOT INDEXED WHERE kind=?", {_kind}) +
      inLanguage + among + Sql(" LIMIT ?)", {enough}));
  return tagged >= enough ? inLanguage : notAdult;
}

QList<Saga> CardReader::sagas(const Sql& suited) const {
  constexpr int mostCardsOfASaga = 100;
  Statement row = _db.prepare(
      Sql("SELECT saga, COUNT(*) c FROM items NOT INDEXED WHERE kind=? AND LENGTH(saga)>=3",
          {_kind}) +
      suited + _seen + " GROUP BY saga HAVING c>=2 ORDER BY c DESC LIMIT 40");
  QList<Saga> found;
  while (row.next()) {
    const QString key = row.text(0);
    found << Saga{.title = titleCase(key),
                  .count = int(row.integer(1)),
                  .cards = select(Sql(" AND saga=?", {key}) + CardRow::notForAdults,
                                  "yr ASC, ts DESC, rowid", mostCardsOfASaga)};
  }
  return found;
}
