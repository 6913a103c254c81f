/*
 * Makes the content of a section from the stored catalog, and converts it to and from the home
 * snapshot. `read` gets the categories first, lets the audience know them, then asks for the
 * curated rows and last for the category rows. A failure in the first two ends it, while a
 * category row that fails is merely left out. `of` and `toSnapshot` read nothing themselves; on
 * the way through a snapshot, long rows are cut and each card keeps one version.
 */
#include "browse/loading/catalog_content.h"

#include "catalog/catalog_db.h"

namespace {

// A batch is awaited before the next is asked: 20 categories make batches of 8, 8 and 4.
constexpr int rowsAtOnce = 8;

/// How much a snapshot holds.
namespace Most {
constexpr int inCuratedRow = 40;
constexpr int sagas = 20;
constexpr int inSaga = 50;
constexpr int categoryRows = 120;
} // namespace Most

// Takes the `item` of each card and drops its other versions. A row shorter than `count` gives all
// it has.
QList<MediaItem> firstItems(const Cards& cards, qsizetype count) {
  QList<MediaItem> items;
  for (const VariantGroup& card : cards.mid(0, count)) items << card.item;
  return items;
}

/// A few at a time, so that the wall's pages and the other screens have their turn in between.
QCoro::Task<QHash<QString, Cards>> readCategoryRows(QString sourceId, MediaKind kind,
                                                    Audience audience, QStringList ids,
                                                    std::function<bool()> wanted) {
  QHash<QString, Cards> rows;
  for (qsizetype first = 0; first < ids.size() && wanted(); first += rowsAtOnce) {
    std::vector<std::pair<QString, CatalogDb::Reply<Cards>>> asked;
    for (const QString& id : ids.mid(first, rowsAtOnce)) {
      const PageQuery query{.limit = CatalogContent::rowLength, .catId = id, .excludeAdult = false};
      asked.emplace_back(id, CatalogDb::page(sourceId, kind, audience, query));
    }
    // Awaited in the order of asking. A failed reply leaves its category without an entry rather
    // than failing the others.
    for (auto& [id, reply] : asked) {
      const Result<Cards> cards = co_await reply;
      if (cards) rows.insert(id, *cards);
    }
  }
  co_return rows;
}

} // namespace

Cards singleVersionCards(const QList<MediaItem>& items) {
  Cards cards;
  for (const MediaItem& item : items) cards << VariantGroup{item, {item}};
  return cards;
}

QCoro::Task<Result<CountedCategories>> CountedCategories::read(QString sourceId, MediaKind kind,
                                                               Audience audience) {
  const auto list = co_await CatalogDb::catsOf(sourceId, kind);
  if (!list) co_return list.failure();
  auto counts = co_await CatalogDb::counts(sourceId, kind);
  if (!counts) co_return counts.failure();
  const auto titles = co_await CatalogDb::count(sourceId, kind, audience, {.excludeAdult = false});
  if (!titles) co_return titles.failure();
  counts->insert(all.toString(), *titles);
  co_return CountedCategories{*list, *counts, true};
}

CountedCategories CountedCategories::permitted(const Audience& audience) const {
  CountedCategories seen{audience.permitted(list), counts, areCounted};
  // The others keep the counts even of categories that aren't in their list.
  if (!audience.isKids()) return seen;
  // Keeps an earlier true, so that narrowing twice forgets nothing: 10 categories cut to 7 set it,
  // and a second pass that leaves 7 of 7 doesn't clear it.
  seen.lackClosed = lackClosed || seen.list.size() < list.size();
  if (!areCounted) seen.counts.remove(all.toString()); // a snapshot has the household's
  QSet<QString> closed;
  // Starts with the whole list and then loses what may be seen: of a, b and c with a and c
  // permitted, b remains and its count is removed. The total stays even if a closed category's id
  // equals `all`.
  for (const Category& category : list) closed << category.id;
  for (const Category& category : std::as_const(seen.list)) closed.remove(category.id);
  for (const QString& id : std::as_const(closed))
    if (id != all) seen.counts.remove(id);
  return seen;
}

QCoro::Task<Result<CatalogContent>> CatalogContent::read(QString sourceId, MediaKind kind,
                                                         Audience audience,
                                                         std::function<bool()> wanted) {
  const auto categories = co_await CountedCategories::read(sourceId, kind, audience);
  if (!categories) co_return categories.failure();
  // Replaces the parameter, so that the filter and the reads below use the audience that knows
  // these categories.
  audience = audience.knowing(kind, categories->list);
  CatalogContent content{.categories = categories->permitted(audience)};

  // A child's content gets no curated rows, and for that reason `toSnapshot` makes nothing of it.
  if (!audience.isKids()) {
    const auto curated = co_await CatalogDb::curated(sourceId, kind, audience, rowLength);
    if (!curated) co_return curated.failure();
    content.curated = *curated;
  }
  // A category with 3 titles gets a row and one with 2 doesn't; a missing count reads as 0. Hidden
  // categories stay in the list but get no row.
  QStringList ids;
  for (const Category& category : content.categories.list)
    if (categories->counts.value(category.id) >= fewestInCategoryRow &&
        !audience.hiddenCategoryIds(kind).contains(category.id))
      ids << category.id;
  content.catRows = co_await readCategoryRows(sourceId, kind, audience, ids, wanted);
  // `readCategoryRows` returns what it has when it stops early, so a partial result must be turned
  // into a failure here.
  if (!wanted()) co_return Failure(Failure::Cancelled);
  co_return content;
}

// `areCounted` stays false: a category without a count isn't known to be empty, and `permitted`
// drops the total for a child.
CatalogContent CatalogContent::of(const HomeSnapshot& snapshot) {
  CatalogContent content{.categories = {.list = snapshot.cats},
                         .curated = {.top = singleVersionCards(snapshot.top),
                                     .latest = singleVersionCards(snapshot.latest),
                                     .cinema = singleVersionCards(snapshot.cinema)}};
  for (const auto& [id, count] : snapshot.counts.asKeyValueRange())
    content.categories.counts.insert(id, count);
  for (const auto& [title, count, items] : snapshot.sagas)
    content.curated.sagas << Saga{title, count, singleVersionCards(items)};
  for (const auto& [id, items] : snapshot.rows.asKeyValueRange())
    content.catRows.insert(id, singleVersionCards(items));
  return content;
}

std::optional<HomeSnapshot> CatalogContent::toSnapshot() const {
  const auto& [top, latest, cinema, sagas] = curated;
  if (top.isEmpty() && latest.isEmpty() && cinema.isEmpty() && sagas.isEmpty()) return std::nullopt;
  HomeSnapshot snapshot{.cats = categories.list,
                        .top = firstItems(top, top.size()),
                        .latest = firstItems(latest, Most::inCuratedRow),
                        .cinema = firstItems(cinema, Most::inCuratedRow)};
  // The number is taken before the cut: a saga of 60 cards is stored as 60 with its first 50
  // items.
  for (const Saga& saga : sagas.mid(0, Most::sagas))
    snapshot.sagas << HomeSagaEntry{saga.title, int(saga.cards.size()),
                                    firstItems(saga.cards, Most::inSaga)};
  for (const auto& [id, count] : categories.counts.asKeyValueRange())
    snapshot.counts.insert(id, count);
  // The limit is on the categories looked at, not on the rows stored, so one whose row is too
  // short still uses up a place.
  for (const Category& category : categories.list.mid(0, Most::categoryRows))
    if (const Cards row = catRows.value(category.id); row.size() >= fewestInCategoryRow)
      snapshot.rows.insert(category.id, firstItems(row, rowLength));
  return snapshot;
}
