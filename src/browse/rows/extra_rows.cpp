/*
 * Loads what the catalog itself lacks, namely seasonal cards, trending cards and exact release
 * dates, and emits changed when one of them brings something new. Each load runs as its own
 * coroutine, so a slow one does not hold up the others. Season and trending are loaded anew on
 * each call and share one turn, while the dates run under a turn of their own. The dates that
 * arrive are saved to the database and also kept here for byReleaseDate.
 */
#include "browse/rows/extra_rows.h"

#include "base/pattern.h"
#include "catalog/catalog_db.h"
#include "catalog/provider_info.h"
#include "curation/seasonal_collection.h"
#include "curation/top_ten.h"
#include "media/catalog_keys.h"

namespace {
constexpr int datesAtOnce = 6;
}

void ExtraRows::load(const Cards& cinema) {
  if (Audience::current().isKids()) return;
  // Answers of an earlier season or trending load are dropped from here on. The request for dates
  // is not affected, since it watches _life.
  _loading.end();
  detach(loadSeason());
  detach(loadTrending());
  const bool hasDates = _shelf.source.describesTitles() && _shelf.kind == MediaKind::vod;
  // The exchange comes last, so a call with no cinema cards does not use up the single attempt.
  if (hasDates && !cinema.isEmpty() && !std::exchange(_cinemaEnriched, true))
    detach(enrichCinemaDates(cinema));
}

QCoro::Task<> ExtraRows::loadSeason() {
  const auto wanted = _loading.now();
  const auto season = SeasonalCollection::current(Clock::now().date());
  if (!season) co_return;
  const Cards cards = co_await CatalogDb::seasonal(_shelf.source.id, _shelf.kind,
                                                   Audience::current(), season->query);
  // The exchange returns the former cards, so the signal is sent only when the new ones differ.
  if (wanted() && std::exchange(_seasonal, cards) != cards) emit changed();
}

QCoro::Task<> ExtraRows::loadTrending() {
  const auto wanted = _loading.now();
  const Cards cards = co_await TopTen::of(_shelf.source.id, _shelf.kind, Audience::current());
  if (wanted() && std::exchange(_trending, cards) != cards) emit changed();
}

QCoro::Task<> ExtraRows::enrichCinemaDates(Cards cinema) {
  const auto alive = _life.now();
  QHash<QString, int> dates;
  for (qsizetype first = 0; first < cinema.size(); first += datesAtOnce) {
    // The questions of a batch are all put before the first is awaited, so they run side by side.
    // With 14 films the batches are 6, 6 and 2.
    std::vector<std::pair<MediaItem, QCoro::Task<Json>>> asked;
    for (const VariantGroup& card : cinema.mid(first, datesAtOnce))
      asked.emplace_back(card.item, ProviderInfo::film(_shelf.source, card.item.id));
    for (auto& [film, answer] : asked) {
      const Json info = co_await answer;
      const QString date = json::text(json::at(info, "releasedate"));
      if (!ymdRegex().test(date)) continue;
      film.raw.setText("releasedate", date);
      dates.insert(film.id, releaseDateKey(film.name, film.raw));
    }
    // After the waits of a batch nothing of this object is touched before this check, as the inner
    // loop works on locals alone.
    if (!alive()) co_return;
  }
  if (dates.isEmpty()) co_return;
  detach(CatalogDb::setReleaseDates(_shelf.source.id, _shelf.kind, dates));
  _releaseDates = dates;
  emit changed();
}

Cards ExtraRows::byReleaseDate(Cards cinema) const {
  if (_releaseDates.isEmpty()) return cinema;
  // A film without a fetched date falls back to the key from its own data. The sort is stable, so
  // films of the same date keep their order.
  std::ranges::stable_sort(cinema, std::greater(), [this](const VariantGroup& card) {
    const auto date = _releaseDates.find(card.item.id);
    return date != _releaseDates.end() ? *date : releaseDateKey(card.item.name, card.item.raw);
  });
  return cinema;
}
