/*
 * Turns the stored layout and the current sources into the list of rows. For each id in the
 * layout's order that is not hidden, `make` fills a model and gives a row that points to it, or
 * nothing when there is no content. The models are kept by id, so a repeated `show` refreshes them
 * in place.
 */
#include "home/home_rows.h"

#include "home/layout/home_layout.h"
#include "metadata/tmdb.h"

namespace {
constexpr qsizetype mostContinueCards = 14;
}

bool HomeRows::isOffered(const QString& id) {
  const HomeRowKind* const kind = homeRowKind(id);
  return kind && (!kind->needsBackend || Tmdb::isAvailable());
}

void HomeRows::show(const RowSources& from) {
  _continue.show(from.resumable.mid(0, mostContinueCards));
  const HomeLayout layout = HomeLayout::stored();
  std::vector<HomeRow> rows;
  for (const QString& id : layout.order)
    if (const auto row = layout.hidden.contains(id) ? std::nullopt : make(id, from))
      rows.push_back(*row);
  // Rows compare by id, form, title and model pointer, so new cards within the same models don't
  // count as a change here.
  if (rows == _rows.rows()) return;
  emit aboutToChange();
  _rows.show(std::move(rows));
}

bool HomeRows::hasPoster(const MediaItem& item) const {
  return std::ranges::any_of(_rows.rows(), [&](const HomeRow& row) {
    // Rows of tiles and the continue row fail this cast and are passed over.
    const auto* const cards = dynamic_cast<const CardsModel*>(row.content);
    return cards && std::ranges::any_of(cards->rows(), [&](const TitleCard& card) {
             return card.group.item.isSameTitle(item);
           });
  });
}

std::optional<HomeRow> HomeRows::make(const QString& id, const RowSources& from) {
  // With nothing to resume, "continue" goes on to the general path below.
  if (id == u"continue" && !from.resumable.isEmpty()) return HomeRow{id, id, {}, &_continue};
  const HomeRowKind* const kind = homeRowKind(id);
  RowContent content = kind && kind->make ? kind->make(from) : RowContent();
  HomeRow row{id, content.form, content.title};
  if (!content.cards.empty()) {
    auto* const cards = modelOf<CardsModel>(id);
    if (content.cards != cards->rows()) cards->show(std::move(content.cards));
    row.content = cards;
  } else if (!content.tiles.empty()) {
    auto* const tiles = modelOf<TileRow>(id);
    tiles->show(std::move(content.tiles));
    row.content = tiles;
  }
  return row.content ? std::optional(row) : std::nullopt;
}

template <class Model> Model* HomeRows::modelOf(const QString& id) {
  // A reference into the hash, so the assignment below also stores the new model. The static cast
  // needs an id to keep to one model type.
  QObject*& model = _models[id];
  if (!model) model = new Model(this);
  return static_cast<Model*>(model);
}
