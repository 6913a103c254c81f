#include "live/channels/favorite_order.h"

#include "store/store.h"

void saveFavoriteOrder(const QList<MediaItem>& channels) {
  QSet<QString> own;
  for (const MediaItem& channel : channels) own << channel.id;

  Json order = Json::array();
  auto next = channels.begin();
  for (const QString& id : json::texts(Store::get().settings().get(setting::liveFavOrder))) {
    if (!own.contains(id))
      order.push_back(id);
    else if (next != channels.end())
      order.push_back((next++)->id);
  }
  for (; next != channels.end(); ++next) order.push_back(next->id);
  Store::get().settings().set(setting::liveFavOrder, std::move(order));
}
