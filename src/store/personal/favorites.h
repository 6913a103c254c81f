#pragma once

#include "media/favorite_groups.h"
#include "store/household.h"

#include <QSet>

/// The current profile's favourite films, series and channels. A favourite made on one version of
/// a title counts for all of them. Without a source id the current source is meant.
class Favorites {
public:
  using OfSource = SourcedItem;

  explicit Favorites(Household& home) : _household(home) {}

  /// Newest first.
  QList<MediaItem> items(const QString& sourceId = {}) const;
  /// The current source's channels, in the order of the setting "live_fav_order".
  QList<MediaItem> liveChannels() const;
  QList<OfSource> ofAllSources() const;
  /// Cheap enough for every tile.
  bool contains(const MediaItem& item, const QString& sourceId = {}) const;

  /// True when it is a favourite now.
  bool toggle(const MediaItem& item, const QString& sourceId = {});
  /// Exactly these ids, without their other versions.
  void remove(const QList<OfSource>& favorites);

private:
  struct Lists {
    QList<MediaItem> stored; ///< under the ids that they have there, and keep
    QList<MediaItem> today;
  };

  const Source* sourceOf(const QString& id) const;
  Lists read(const Source& source) const;
  void write(const Source& source, const QList<MediaItem>& stored);
  void removeIf(const Source& source, const std::function<bool(const MediaItem&)>& matches);

  Household& _household;
  mutable QHash<QString, Memo<Lists>> _lists;
  mutable QHash<QString, Memo<QSet<QString>>> _itemKeys;
  Memo<QList<MediaItem>> _channels;
};
