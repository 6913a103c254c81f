#include "playback/failure/rescue.h"

#include "catalog/catalog_db.h"
#include "media/quality.h"
#include "store/store.h"

QCoro::Task<std::optional<Rescue>> lookForRescue(PlayRequest failed) {
  const auto currentId = Store::get().sources().currentId();
  if (!failed.is(MediaKind::vod) || failed.noBookkeeping) co_return std::nullopt;

  const auto title = Quality::cleanTitle(failed.item->name);
  const auto sources = Store::get().sources().all();
  for (const Source& source : sources) {
    if (source.id == currentId) continue;
    const auto found = co_await withTimeout(
        CatalogDb::findByClean(source.id, Audience::current().includingHidden(), title, {},
                               MediaKind::vod),
        4s);
    const auto card = found ? found->valueOr({}) : std::nullopt;
    if (card) co_return Rescue{source, card->item};
  }
  co_return std::nullopt;
}

QCoro::Task<std::optional<PlayRequest>> rescueRequest(Rescue rescue, PlayRequest failed,
                                                      int second) {
  auto request = co_await withTimeout(playRequestFor(rescue.source, rescue.item), 15s);
  if (!request || !request->hasStream()) co_return std::nullopt;
  request->title = failed.title;
  request->startSeconds = second > 5 ? second : failed.startSeconds;
  request->origin = u"rescue"_qs;
  request->noBookkeeping = true;
  co_return request;
}
