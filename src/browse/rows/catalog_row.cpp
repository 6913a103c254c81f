/*
 * Turns a row into models of sagas and cards for a view, and opens the pages behind it. A new row
 * passes through `show`, which hands its cards to `showCards`; while `ahead` is set, that function
 * calls itself by timer with a growing count until the row is complete.
 */
#include "browse/rows/catalog_row.h"

#include "ui/pages/pages.h"

namespace {
constexpr size_t tilesInRow = 12;
constexpr int cardsPerFrame = 3;
constexpr Millis frameTime{16};
} // namespace

void CatalogRow::openWhole() const {
  Pages::get().push(isOfSagas() ? "all_sagas" : "see_all", {{"row", QVariant::fromValue(*this)}});
}

void RowModels::openSaga(int place) const {
  const SagaEntry& saga = _sagas.at(place);
  CatalogRow{.title = saga.title, .cards = saga.cards}.openWhole();
}

void RowModels::setRow(const QVariant& value) {
  const auto row = value.value<CatalogRow>();
  if (row == _row) return;
  // Neither the first row nor new content under the same id counts as another row.
  const bool isAnother = !_row.id.isEmpty() && row.id != _row.id;
  _row = row;
  show();
  if (isAnother) emit replaced();
}

void RowModels::setWhole(bool whole) {
  _whole = whole;
  show();
}

void RowModels::setAhead(bool ahead) {
  _ahead = ahead;
  // Once the view is in sight, the cards still due come in one go.
  if (!ahead && _filling.isActive()) showCards(_row.cards.size());
}

void RowModels::show() {
  std::vector<SagaEntry> sagas = _row.sagas;
  if (!_whole && sagas.size() > tilesInRow) sagas.resize(tilesInRow);
  _sagas.show(std::move(sagas));
  showCards(_ahead ? cardsPerFrame : _row.cards.size());
  emit changed();
}

/// The others stay as they are until their turn has come: a view builds less when it can reuse.
void RowModels::showCards(qsizetype count) {
  const Cards all = _whole ? _row.cards : _row.cards.mid(0, _row.ranked ? 10 : tilesInRow);
  std::vector<TitleCard> cards;
  for (const VariantGroup& group : all.mid(0, count)) cards.push_back(_row.cardOf(group));
  const bool isAll = count >= all.size();
  // With 12 cards and a count of 3, places 3 to 11 keep the cards they had. The counts run 3, 6, 9
  // and 12, and the last round drops any leftovers.
  for (int place = int(cards.size()); !isAll && place < _cards.count(); ++place)
    cards.push_back(_cards.at(place));
  _cards.show(std::move(cards));

  _filling.stop();
  if (!isAll) _filling.once(frameTime, [=, this] { showCards(count + cardsPerFrame); });
}
