/*
 * Builds the rows of newly added titles from the stored catalog. One path mixes the latest films
 * and series through merge(), the other filters the newest films by the viewer's profile. A
 * catalog that can't be read counts as empty.
 */
#include "curation/recently_added.h"

#include "catalog/catalog_db.h"
#include "curation/top_ten.h"
#include "media/catalog_keys.h"

QCoro::Task<Cards> RecentlyAdded::of(QString sourceId, Audience audience) {
  const auto films = co_await CatalogDb::latest(sourceId, MediaKind::vod, audience);
  const auto series = co_await CatalogDb::latest(sourceId, MediaKind::series, audience);
  co_return merge(films.valueOr({}), series.valueOr({}));
}

QCoro::Task<Cards> RecentlyAdded::films(QString sourceId, Audience audience) {
  const auto newest = co_await CatalogDb::page(sourceId, MediaKind::vod, audience, {.limit = 200});
  const auto suits = co_await TopTen::profileFilter(sourceId, MediaKind::vod, audience);
  Cards films;
  for (const VariantGroup& film : newest.valueOr({}))
    if (suits(film)) films << film;
  co_return films;
}

Cards RecentlyAdded::merge(const Cards& films, const Cards& series) {
  const auto stampOf = [](const VariantGroup& card) { return addedTs(card.item.raw); };
  Cards all = films + series;
  // One stamp of 0 among the cards is enough to give up sorting by date. The sort is stable, so at
  // equal stamps films stay ahead of series.
  if (std::ranges::all_of(all, [](qint64 stamp) { return stamp > 0; }, stampOf)) {
    std::ranges::stable_sort(all, std::greater(), stampOf);
  } else {
    all.clear();
    // mid() past the end gives an empty list, so the longer list goes on alone.
    for (qsizetype place = 0; place < std::max(films.size(), series.size()); ++place)
      all << films.mid(place, 1) << series.mid(place, 1);
  }
  return all.mid(0, mostCards);
}
