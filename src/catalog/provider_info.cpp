/*
 * Serves film details from two stores and series bundles from one. `askForFilm` writes the
 * provider's whole reply to the disk cache and `storedFilm` reads it back; both cut it down to its
 * "info" object with `infoOf`, so they agree on what counts as none. `freshFilm` and `series` put
 * a cache in memory before the provider, and `film` tries the disk before either.
 */
#include "catalog/provider_info.h"

#include "base/cache.h"
#include "catalog/catalog.h"
#include "catalog/kept_ids.h"
#include "store/store.h"

namespace {

constexpr Millis remembered = 10min;

QString filmKey(const Source& source, const QString& id) {
  return InfoCache::keyOf(InfoCache::FilmInfo, source.id, id);
}

// Anything but an object, an empty array for instance, becomes null and so counts as no info.
Json infoOf(const Json& reply) {
  const Json& info = json::at(reply, "info");
  return info.is_object() ? info : Json();
}

QCoro::Task<Result<Json>> askForFilm(Source source, QString id) {
  const auto reply = co_await Catalog(source).vodInfo(id);
  if (!reply) co_return reply.failure();
  Json info = infoOf(*reply);
  // A reply without info isn't written, or it would stand in the way of a later, better one. The
  // answer doesn't wait for the disk.
  if (!info.is_null())
    detach(Store::get().cache().write(filmKey(source, id), *reply, CredentialMarks(source)));
  co_return Result<Json>(std::move(info));
}

} // namespace

QCoro::Task<Json> ProviderInfo::storedFilm(Source source, QString id) {
  if (!source.describesTitles()) co_return Json();
  const auto reply = co_await Store::get().cache().readMap(
      filmKey(source, id), std::chrono::days(14), CredentialMarks(source));
  co_return reply ? infoOf(*reply) : Json();
}

QCoro::Task<Json> ProviderInfo::freshFilm(Source source, QString id) {
  static Cache<QString, Result<Json>> films{100, Keep::results(remembered)};
  const auto info =
      co_await films.get(KeptIds::memoryKey(source, id), [&] { return askForFilm(source, id); });
  co_return info ? *info : Json();
}

QCoro::Task<Json> ProviderInfo::film(Source source, QString id) {
  Json stored = co_await storedFilm(source, id);
  // An answer up to 14 days old ends the search here. `freshFilm` passes the disk by.
  if (!stored.is_null()) co_return stored;
  co_return co_await freshFilm(source, id);
}

QCoro::Task<Result<SeriesBundle>> ProviderInfo::series(const Source& source, const QString& id) {
  static Cache<QString, Result<SeriesBundle>> bundles{40, [](const Result<SeriesBundle>& bundle) {
                                                        return bundle && !bundle->episodes.isEmpty()
                                                                   ? remembered
                                                                   : Keep::never;
                                                      }};
  return bundles.get(KeptIds::memoryKey(source, id),
                     [&] { return Catalog(source).seriesBundle(id); });
}
