#pragma once

#include "media/favorite_groups.h"
#include "store/household.h"

#include <QSet>

/// The current profile's favourite films, series and channels. A favourite made on one version of
/// a title counts for all of them.
class Favorites {
public:
  using OfSource = SourcedItem;

  explicit Favorites(Household& home) : _household(home) {}

  /// Of the current source, newest first.
  QList<MediaItem> items() const;
  /// Its channels, in the order of the setting "live_fav_order".
  QList<MediaItem> liveChannels() const;
  QList<OfSource> ofAllSources() const;
  /// Cheap enough for every tile.
  bool contains(const MediaItem& item) const;

  /// True when it is a favourite now.
  bool toggle(const MediaItem& item);
  /// Exactly these ids, without their other versions.
  void remove(const QList<OfSource>& favorites);

private:
  QList<MediaItem> read(const Source& source) const;
  void write(const Source& source, const QList<MediaItem>& items);
  void removeIf(const Source& source, const std::function<bool(const MediaItem&)>& matches);

  Household& _household;
  mutable QHash<QString, Memo<QList<MediaItem>>> _lists;
  Memo<QSet<QString>> _itemKeys;
  Memo<QList<MediaItem>> _channels;
};
