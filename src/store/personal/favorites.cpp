#include "store/personal/favorites.h"

#include "media/kept_title.h"
#include "store/personal/keys.h"
#include "store/storage/unreadable.h"

QList<MediaItem> Favorites::items(const QString& sourceId) const {
  const Source* source = sourceOf(sourceId);
  return source ? read(*source).today : QList<MediaItem>();
}

QList<MediaItem> Favorites::liveChannels() const {
  return _channels.get(_household.stamp(), [&] {
    QList<MediaItem> channels = items();
    channels.removeIf([](const MediaItem& item) { return item.kind != MediaKind::live; });
    QStringList order;
    for (const QString& id : json::texts(_household.settings.get(setting::liveFavOrder)))
      order << _household.titleIds.today(_household.sources.currentId(), MediaKind::live, id);
    std::ranges::stable_sort(channels, {}, [&](const MediaItem& channel) {
      const qsizetype rank = order.indexOf(channel.id);
      return rank < 0 ? order.size() : rank;
    });
    return channels;
  });
}

QList<Favorites::OfSource> Favorites::ofAllSources() const {
  QList<OfSource> all;
  for (const Source& source : _household.sources.all())
    for (const MediaItem& item : read(source).today) all << OfSource{item, source.id};
  return all;
}

bool Favorites::contains(const MediaItem& item, const QString& sourceId) const {
  const auto& known = _itemKeys[sourceId].get(_household.stamp(), [&] {
    QSet<QString> found;
    for (const MediaItem& favorite : items(sourceId)) found << itemKey(favorite);
    return found;
  });
  return !known.isEmpty() && std::ranges::any_of(item.allIds(), [&](const QString& id) {
    return known.contains(itemKey(item.kind, id));
  });
}

bool Favorites::toggle(const MediaItem& item, const QString& sourceId) {
  const Source* source = sourceOf(sourceId);
  if (!source) return false;
  const bool adds = !contains(item, sourceId);
  if (adds) {
    const QList<MediaItem> stored = read(*source).stored;
    write(*source, QList{_household.titleIds.toKeep(source->id, item)} + stored);
    _household.tombstones.revive(_household.tombKeys(Tomb::Favorite, *source, item));
  } else {
    removeIf(*source, [&, ids = item.allIds()](const MediaItem& favorite) {
      return favorite.kind == item.kind && ids.contains(favorite.id);
    });
  }
  _household.tombstones.save();
  _household.events.notifyAndPush(Topic::Favorites);
  return adds;
}

void Favorites::remove(const QList<OfSource>& favorites) {
  QHash<QString, QSet<QString>> bySource;
  for (const auto& [item, sourceId] : favorites) bySource[sourceId] << itemKey(item);
  for (const Source& source : _household.sources.all()) {
    if (!bySource.contains(source.id)) continue;
    removeIf(source,
             [&](const MediaItem& item) { return bySource[source.id].contains(itemKey(item)); });
  }
  _household.tombstones.save();
  _household.events.notifyAndPush(Topic::Favorites);
}

const Source* Favorites::sourceOf(const QString& id) const {
  return id.isEmpty() ? _household.sources.current() : _household.sources.byId(id);
}

Favorites::Lists Favorites::read(const Source& source) const {
  const QString key = _household.key(Keys::favorites, source.id);
  return _lists[key].get(_household.stamp(key), [&] {
    const Json list = readOrKeepAside(_household.prefs, key, Json::value_t::array);
    Lists lists{.stored = itemsFromStored(CredentialMarks(source).fillIn(list))};
    KeptTitles known(KeptTitles::OneSource); // two that were kept apart may be one title today
    for (const MediaItem& stored : std::as_const(lists.stored))
      if (const MediaItem item = _household.titleIds.today(source.id, stored); known.add(item))
        lists.today << item;
    return lists;
  });
}

void Favorites::write(const Source& source, const QList<MediaItem>& stored) {
  _household.prefs.setJson(_household.key(Keys::favorites, source.id),
                           CredentialMarks(source).hideIn(storedItems(stored)));
}

/// Each removed favourite leaves a tombstone.
void Favorites::removeIf(const Source& source,
                         const std::function<bool(const MediaItem&)>& matches) {
  QList<MediaItem> stored = read(source).stored;
  stored.removeIf([&](const MediaItem& kept) {
    const MediaItem item = _household.titleIds.today(source.id, kept);
    if (!matches(item)) return false;
    _household.bury(Tomb::Favorite, source, item, [&](const Source& other) {
      return std::ranges::any_of(read(other).today, [&](const MediaItem& known) {
        return itemKey(known) == itemKey(item);
      });
    });
    return true;
  });
  write(source, stored);
}
