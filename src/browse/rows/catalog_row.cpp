#include "browse/rows/catalog_row.h"

#include "ui/pages/pages.h"

namespace {
constexpr size_t tilesInRow = 12;
}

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
  const bool isAnother = !_row.id.isEmpty() && row.id != _row.id;
  _row = row;
  show();
  if (isAnother) emit replaced();
}

void RowModels::setWhole(bool whole) {
  _whole = whole;
  show();
}

void RowModels::show() {
  std::vector<SagaEntry> sagas = _row.sagas;
  if (!_whole && sagas.size() > tilesInRow) sagas.resize(tilesInRow);
  _sagas.show(std::move(sagas));
  _cards.show(_whole ? _row.cards : _row.cards.mid(0, _row.ranked ? 10 : tilesInRow));
  emit changed();
}
