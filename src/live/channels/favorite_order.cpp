/*
 * Merges a new order of some channel ids into a stored list that also holds foreign ids.
 */
#include "live/channels/favorite_order.h"

#include "store/store.h"

void saveFavoriteOrder(const QList<MediaItem>& channels) {
  Store& store = Store::get();
  QStringList ids;
  for (const MediaItem& channel : channels)
    ids << store.titleIds().toKeep(store.sources().currentId(), channel).id;

  Json order = Json::array();
  // Stored [a, x, b] with new ids [b, a, c] becomes [b, x, a, c]: x keeps its place.
  auto next = ids.begin();
  for (const QString& id : json::texts(store.settings().get(setting::liveFavOrder))) {
    if (!ids.contains(id))
      order.push_back(id);
    else if (next != ids.end())
      order.push_back(*next++);
  }
  for (; next != ids.end(); ++next) order.push_back(*next);
  store.settings().set(setting::liveFavOrder, std::move(order));
}
