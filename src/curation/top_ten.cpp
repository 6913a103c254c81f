/*
 * Turns the trending chart into cards that the source can play: the chart is matched with the
 * source's titles, put through the audience's filter, and cut to ten. The outcome is kept for 24
 * hours under source, kind and audience. An empty one is not kept, so the next call tries again.
 */
#include "curation/top_ten.h"

#include "catalog/catalog_db.h"
#include "curation/matched_cards.h"
#include "metadata/available_titles.h"
#include "metadata/tmdb.h"

namespace {

QCoro::Task<Cards> playableChart(QString sourceId, MediaKind kind, Audience audience) {
  const auto chart = co_await Tmdb::trending(kind);
  const auto titles = co_await availableTitles(sourceId, chart, audience, kind);
  const auto suits = co_await TopTen::profileFilter(sourceId, kind, audience);
  Cards cards;
  for (const AvailableTitle& title : titles)
    if (suits(title.group)) cards << title.group;
  // Four cards give none at all, twelve give the first ten.
  co_return cards.size() < 5 ? Cards() : cards.mid(0, 10);
}

} // namespace

QCoro::Task<Cards> TopTen::of(QString sourceId, MediaKind kind, Audience audience) {
  static MatchedCards<Cards> charts(
      [](const Cards& cards) { return cards.isEmpty() ? Keep::never : Millis(24h); });
  return charts.get(sourceId + u'|' + kindName(kind), audience,
                    [&] { return playableChart(sourceId, kind, audience); });
}

QCoro::Task<std::function<bool(const VariantGroup&)>>
TopTen::profileFilter(QString sourceId, MediaKind kind, Audience audience) {
  if (!audience.isKids()) co_return [](const VariantGroup&) { return true; };
  // When the categories can't be read the list is empty, and no card passes for a child.
  const auto categories = (co_await CatalogDb::catsOf(sourceId, kind)).valueOr({});
  QSet<QString> open;
  for (const Category& category : audience.permitted(categories)) open << category.id;
  // The set is copied into the test, which is used after this coroutine has ended.
  co_return [open](const VariantGroup& card) {
    const auto isOpen = [&](const MediaItem& item) { return open.contains(item.categoryId); };
    return isOpen(card.item) || std::ranges::any_of(card.versions, isOpen);
  };
}
