/*
 * Finds a failed film at another source and makes a playback request of it. lookForRescue() asks
 * the untried sources one after another and takes the first that fits; rescueRequest() then gets
 * the stream there. The list of tried sources passes through both, so a later failure continues
 * with what is left.
 */
#include "playback/failure/rescue.h"

#include "catalog/catalog_db.h"
#include "media/quality.h"
#include "store/store.h"

namespace {

/// Where the film has failed, the latest last.
QStringList triedSources(const PlayRequest& failed) {
  // The first failure brings no list yet, so the source it played from begins one.
  return failed.triedSources.isEmpty() ? QStringList{failed.sourceId} : failed.triedSources;
}

QList<Source> untriedSources(const QStringList& tried) {
  QList<Source> untried = Store::get().sources().all();
  QSet<QString> hosts;
  for (const Source& source : std::as_const(untried))
    if (tried.contains(source.id)) hosts << hostOf(source.url);
  untried.removeIf([&](const Source& source) { return tried.contains(source.id); });
  // Sources on a host where the film has failed go last. If A failed on host x, with B on x and C
  // on y left, C is asked before B; otherwise the order stays.
  std::ranges::stable_partition(
      untried, [&](const Source& source) { return !hosts.contains(hostOf(source.url)); });
  return untried;
}

} // namespace

QCoro::Task<std::optional<Rescue>> lookForRescue(PlayRequest failed) {
  const QStringList tried = triedSources(failed);
  if (!failed.is(MediaKind::vod) || tried.isEmpty()) co_return std::nullopt;

  MediaItem film = co_await CatalogDb::withYear(tried.last(), *failed.item);
  film.id.clear(); // another source means another title by it
  const Audience viewer = Audience::current();
  const QString year = Quality::yearOf(film);
  const QList<Source> untried = untriedSources(tried);
  for (const Source& source : untried) {
    // The limit is for each source, so three silent ones take about 12 s in all.
    const auto found = co_await withTimeout(CatalogDb::cardOf(source.id, viewer, film), 4s);
    // Two ways to have nothing: no answer in time, or an answer without a card.
    if (!found || !*found) continue;
    // The age gate has judged the film of that year.
    if (viewer.isRestricted() && (year.isEmpty() || Quality::yearOf((*found)->item) != year))
      continue;
    MediaItem item = (*found)->item;
    // The next search needs it, too.
    if (Quality::yearOf(item).isEmpty()) item.raw.setText("year", Quality::yearOf(film));
    co_return Rescue{source, item, tried + QStringList{source.id}};
  }
  co_return std::nullopt;
}

QCoro::Task<std::optional<PlayRequest>> rescueRequest(Rescue rescue, PlayRequest failed,
                                                      int second) {
  auto request = co_await withTimeout(playRequestFor(rescue.source, rescue.item), 15s);
  if (!request || !request->hasStream()) co_return std::nullopt;
  request->title = failed.title;
  // A film that broke off at second 1200 goes on there; at 5 or less the start first asked for is
  // kept.
  request->startSeconds = second > 5 ? second : failed.startSeconds;
  request->origin = u"rescue"_qs;
  request->noBookkeeping = true;
  request->triedSources = rescue.tried;
  co_return request;
}
