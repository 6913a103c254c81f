#include "media/favorite_groups.h"

#include "media/quality.h"

#include <algorithm>
#include <map>

const SourcedItem& FavoriteGroup::preferred(const QString& sourceId) const {
  const auto own = std::ranges::find(entries, sourceId, &SourcedItem::sourceId);
  return own == entries.end() ? entries.front() : *own;
}

QList<FavoriteGroup> groupFavorites(const QList<SourcedItem>& favorites) {
  std::map<qsizetype, FavoriteGroup> byFirstPlace;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    QSet<std::pair<QString, QString>> seen;
    QList<MediaItem> items;
    QList<qsizetype> places;
    for (qsizetype place = 0; place < favorites.size(); ++place) {
      const auto& [item, sourceId] = favorites[place];
      if (item.kind != kind || seen.contains({sourceId, item.id})) continue;
      seen.insert({sourceId, item.id});
      items << item;
      places << place;
    }
    for (const QList<qsizetype>& members : Quality::groupPositions(items))
      for (const qsizetype member : members)
        byFirstPlace[places[members.front()]].entries << favorites[places[member]];
  }
  QList<FavoriteGroup> groups;
  for (auto& [place, group] : byFirstPlace) groups << std::move(group);
  return groups;
}
