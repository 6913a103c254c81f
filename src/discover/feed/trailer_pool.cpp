/*
 * Draws the films of the trailer feed and finds and prepares their trailers. films() keeps one
 * shuffled draw, which warmUp() and the feed share, so the trailers prepared early belong to the
 * films shown first. trailerOf() remembers its answers, so a prepared film needs no second search
 * while its answer is kept.
 */
#include "discover/feed/trailer_pool.h"

#include "backend/backend.h"
#include "base/cache.h"
#include "base/endpoints.h"
#include "catalog/catalog_import.h"
#include "curation/recently_added.h"
#include "media/quality.h"
#include "store/store.h"
#include "trailers/youtube_resolver.h"
#include "ui/texts/i18n.h"
#include "ui/theme/perf.h"

#include <QRandomGenerator>

namespace {

constexpr qsizetype longestFeed = 40;

QCoro::Task<Cards> drawFilms(Audience audience) {
  const QString sourceId = Store::get().sources().currentId();
  Cards films = co_await RecentlyAdded::films(sourceId, audience);
  // On a household's first evening they are still on their way.
  if (const auto import = CatalogImport::get().running(sourceId, MediaKind::vod);
      films.isEmpty() && import) {
    co_await *import;
    films = co_await RecentlyAdded::films(sourceId, audience);
  }
  films.removeIf([](const VariantGroup& film) { return film.item.cover.isEmpty(); });
  std::shuffle(films.begin(), films.end(), *QRandomGenerator::global());
  co_return films;
}

} // namespace

bool TrailerPool::isAvailable() {
  return Endpoints::get().hasBackend() && YouTubeResolver::isAvailable();
}

QCoro::Task<Cards> TrailerPool::films() {
  // There is room for one source's draw. An empty one isn't kept, so the next call tries again.
  static Cache<QString, Cards> pool(
      1, [](const Cards& films) { return films.isEmpty() ? Keep::never : Keep::always; });
  static std::optional<Audience> drawnFor;
  const Audience audience = Audience::current();
  // The key names only the source, so a change of viewer has to empty the cache by hand.
  if (std::exchange(drawnFor, audience) != audience) pool.clear();
  Cards unseen =
      co_await pool.get(Store::get().sources().currentId(), [&] { return drawFilms(audience); });
  // Finished films leave the copy and not the kept draw, and the cut comes last: of 100 drawn with
  // 3 finished, 40 of the remaining 97 are returned.
  unseen.removeIf(
      [](const VariantGroup& film) { return Store::get().history().hasFinished(film.item); });
  co_return unseen.mid(0, longestFeed);
}

QCoro::Task<QString> TrailerPool::trailerOf(MediaItem film) {
  static Cache<QString, std::optional<QString>> known(200, Keep::results(Keep::always, 60s));
  const QString title = Quality::cleanTitle(film.name);
  // The language is part of the key because the search depends on it, and the cleaned title lets
  // variants of one film share an answer.
  const auto found = co_await known.get(I18n::code() + title,
                                        [&] { return Backend::trailer(title, I18n::code()); });
  co_return YouTubeResolver::watchAddress(found.value_or(QString()));
}

QCoro::Task<> TrailerPool::prepare(MediaItem film) {
  const QString address = co_await trailerOf(film);
  if (!address.isEmpty()) co_await YouTubeResolver::prefetch(address, [] { return true; });
}

QCoro::Task<> TrailerPool::warmUp() {
  if (Perf::comfort() || !isAvailable() || !Store::get().sources().current()) co_return;
  const Cards first = (co_await films()).mid(0, 3);
  // One after the other, so that the preparations don't run at the same time.
  for (const VariantGroup& film : first) co_await prepare(film.item);
}
