#include "catalog/favorite_channels.h"

#include "catalog/catalog.h"
#include "store/store.h"

QCoro::Task<Result<QList<MediaItem>>> favoriteChannelsOf(Source source) {
  const ChannelPrefs prefs = Store::get().arrangements().channelPrefs();
  const auto channels = co_await Catalog(source).keptChannels(
      Audience::current(), Store::get().favorites().liveChannels());
  if (!channels) co_return channels.failure();
  co_return prefs.visible(*channels);
}
