/*
 * The wall grows page by page: `show` sets the start, `fetchIfNear` decides whether more is
 * needed, and `fetchPage` appends. `fetchAgain` instead reads everything anew from the top. Both
 * hand their outcome to `take`, which asks `fetchIfNear` again, so pages follow one another until
 * the view has enough cards ahead or the rows end. Every fetch takes a turn, and one that is no
 * longer wanted after its wait drops what it read.
 */
#include "browse/wall/results_grid.h"

#include "catalog/catalog_db.h"
#include "store/store.h"

namespace {

/// The next page is asked for when the view is so many cards from the end.
constexpr int lookAhead = 16;
/// How far new titles may push the focused one down, and a reload still finds it.
constexpr int farthestPush = 10 * ResultsGrid::pageSize;

} // namespace

void ResultsGrid::show(const DrillChoices& choices, const Cards& first) {
  // Comes first, so that a page still being read for the old choices can't land among the new
  // cards.
  _turn.end();
  _choices = choices;
  // The next page starts after these, so the first cards must be the catalog's first rows for the
  // same choices.
  _rowsRead = int(first.size());
  _reached = 0;
  _loading = false;
  _ended = !choices.showGrid() || choices.aiResults;
  _cards.show(choices.aiResults.value_or(first));
  emit restarted();
  emit changed();
  if (_cards.count() > 0) emit filled();
  fetchIfNear();
}

void ResultsGrid::reload() {
  if (_choices.showGrid() && !_choices.aiResults) detach(fetchAgain());
}

void ResultsGrid::reach(int place) {
  _reached = place;
  fetchIfNear();
}

void ResultsGrid::fetchIfNear() {
  // With 60 cards, reaching place 44 asks for more. With none, the limit is below zero and the
  // first page is read at once.
  if (!_loading && !_ended && _reached >= _cards.count() - lookAhead) detach(fetchPage());
}

QCoro::Task<> ResultsGrid::fetchPage() {
  const auto wanted = _turn.next();
  _loading = true;
  // A failed read counts as an empty last page: the cards stay and nothing more is asked for.
  auto page = (co_await read(_rowsRead, pageSize)).valueOr({.isLast = true});
  if (!wanted()) co_return;
  std::vector<TitleCard> cards = _cards.rows();
  std::ranges::move(page.cards, std::back_inserter(cards));
  // The offset advances by rows, not cards. If 50 of 60 rows are left out as watched, 10 cards are
  // added, but the next read starts 60 further on.
  take({std::move(cards), _rowsRead + page.rows, page.isLast});
}

QCoro::Task<> ResultsGrid::fetchAgain() {
  const auto wanted = _turn.next();
  _loading = true;
  emit changed();
  const int limit = std::max(_rowsRead, pageSize);
  const auto holdsFocused = [this](const Reading& reading) {
    return _cards.current() < 0 ||
           std::ranges::count(reading.cards, _cards.at(_cards.current()).key, &TitleCard::key) > 0;
  };
  auto fresh = co_await read(0, limit);
  // After 180 rows, the second read takes up to 780, but only if the focused card is missing and
  // the catalog has more rows.
  if (wanted() && fresh && !fresh->isLast && !holdsFocused(*fresh))
    fresh = co_await read(0, limit + farthestPush);
  if (wanted()) take(std::move(fresh).valueOr({_cards.rows(), _rowsRead, true}));
}

/// Touches nothing of its own after a wait.
QCoro::Task<Result<ResultsGrid::Reading>> ResultsGrid::read(int offset, int limit) {
  const TitleShelf shelf = _shelf;
  const DrillChoices choices = _choices;
  const Audience audience = Audience::current();
  const auto page =
      co_await CatalogDb::page(shelf.source.id, shelf.kind, audience,
                               {.limit = limit,
                                .offset = offset,
                                .catId = choices.catId,
                                .query = choices.query,
                                .sort = choices.sort.value_or(CatalogOrder::NewestAdded),
                                .minYear = choices.minYear,
                                .minRating = choices.minRating,
                                .excludeAdult = false});
  if (!page) co_return page.failure();
  // A full page is never taken for the last, so a catalog of exactly 120 titles costs a third,
  // empty read.
  Reading reading{.rows = int(page->size()), .isLast = page->size() < limit};
  for (const VariantGroup& group : *page)
    if (TitleCard card = TitleCard::of(group, shelf.source.id);
        !choices.unseenOnly || !card.watched)
      reading.cards.push_back(std::move(card));

  // Other sources are searched only once this one has no more rows. Their cards come at the end
  // and aren't counted in `rows`, which would shift the offset.
  if (reading.isLast && !choices.query.isEmpty() &&
      Store::get().settings().get(setting::searchAllSources)) {
    const auto others = co_await CatalogDb::searchOthers(
        Store::get().sources().idsBesides(shelf.source.id), shelf.kind, audience, choices.query);
    // A source may have been removed during the wait, and its cards are then left out.
    for (const auto& [sourceId, group] : others.valueOr({}))
      if (Store::get().sources().byId(sourceId))
        reading.cards.push_back(TitleCard::of(group, sourceId));
  }
  co_return reading;
}

void ResultsGrid::take(Reading all) {
  const bool wasEmpty = _cards.count() == 0;
  _rowsRead = all.rows;
  _ended = all.isLast;
  _cards.show(std::move(all.cards));
  // `hasEnded` looks at this too, so it must be reset before `changed` is emitted.
  _loading = false;
  emit changed();
  if (wasEmpty && _cards.count() > 0) emit filled();
  fetchIfNear();
}
