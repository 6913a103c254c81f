#include "catalog/database/card_marks.h"

#include "store/store.h"

namespace {

/// Spares most items the parsing of their raw fields.
bool mayHoldAnAddress(const RawFields& raw) {
  return raw.toText().contains('/') || raw.toText().contains('=');
}

} // namespace

CardMarks::CardMarks(const QString& sourceId) {
  if (const Source* const source = Store::get().sources().byId(sourceId))
    _marks = CredentialMarks(*source);
}

void CardMarks::hide(VariantGroup& card) const {
  card.item = hidden(std::move(card.item));
  if (card.versions.size() < 2) return; // A single version is not stored.
  for (MediaItem& version : card.versions) version = hidden(std::move(version));
}

MediaItem CardMarks::hidden(MediaItem item) const {
  item.cover = _marks.hide(std::move(item.cover));
  if (mayHoldAnAddress(item.raw)) item.raw = _marks.hideIn(item.raw.toJson());
  return item;
}

MediaItem CardMarks::filled(MediaItem item) const {
  item.cover = _marks.fill(std::move(item.cover));
  if (mayHoldAnAddress(item.raw)) item.raw = _marks.fillIn(item.raw.toJson());
  return item;
}

VariantGroup CardMarks::filled(VariantGroup card) const {
  return {filled(std::move(card.item)), filled(std::move(card.versions))};
}

Saga CardMarks::filled(Saga saga) const {
  saga.cards = filled(std::move(saga.cards));
  return saga;
}

CuratedRows CardMarks::filled(CuratedRows rows) const {
  return {.top = filled(std::move(rows.top)),
          .latest = filled(std::move(rows.latest)),
          .cinema = filled(std::move(rows.cinema)),
          .sagas = filled(std::move(rows.sagas))};
}
