/*
 * Searches the other sources' stored catalogs for a copy of a film that outranks every version at
 * hand. Hits are tested in the order of the search, and the first that passes is the answer, even
 * if a later one ranks higher still.
 */
#include "details/film/better_copy.h"

#include "catalog/catalog_db.h"
#include "details/film/version_wishes.h"
#include "media/catalog_keys.h"
#include "media/quality.h"
#include "store/store.h"

namespace {

int bestRankOf(const QList<MediaItem>& versions) {
  return nameRank(std::ranges::max(versions, {}, nameRank));
}

/// The search also finds titles that merely look alike.
bool isSameFilm(const MediaItem& one, const MediaItem& other) {
  const auto titleOf = [](const MediaItem& film) {
    return normTitle(Quality::cleanTitle(film.name));
  };
  const int year = releaseYear(one.name, one.raw), otherYear = releaseYear(other.name, other.raw);
  // With equal titles, 2019 and 2020 pass as one film, 2019 and 2021 don't. A year of 0 is unknown
  // and rules nothing out.
  return titleOf(one) == titleOf(other) && (!year || !otherYear || std::abs(year - otherYear) <= 1);
}

} // namespace

QCoro::Task<std::optional<SourcedCard>> findBetterCopy(MediaItem film, QList<MediaItem> versions) {
  SourceList& sources = Store::get().sources();
  const QStringList others = sources.idsBesides(sources.currentId());
  // The film itself is added because the list may be empty, and a maximum needs at least one
  // element.
  const int local = bestRankOf(versions << film);
  if (others.isEmpty() || local >= 4) co_return std::nullopt;

  const auto found = co_await CatalogDb::searchOthers(others, MediaKind::vod, Audience::current(),
                                                      Quality::cleanTitle(film.name), 12);
  for (const SourcedCard& copy : found.valueOr({}))
    if (isSameFilm(film, copy.card.item) && sources.byId(copy.sourceId) &&
        bestRankOf(copy.card.versions + QList{copy.card.item}) > local)
      co_return copy;
  co_return std::nullopt;
}
