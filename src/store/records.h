#pragma once

// What the household keeps about titles and channels.

#include "base/clock.h"
#include "base/json.h"
#include "media/media_item.h"

/// What was watched and how far, or the offer of a series' next episode.
struct WatchEntry {
  QString id;
  MediaKind kind = MediaKind::vod;
  QString title;
  QString cover; ///< empty when there is none
  QString url;   ///< the address that was played
  qint64 positionSeconds = 0;
  qint64 durationSeconds = 0; ///< 0 when the player didn't know it
  qint64 updatedAt = Clock::nowMs();
  QString sourceId;
  bool upNext = false;
  /// Which version of a film was watched: `id` is its card's. Older entries have only the address.
  QString versionId{};
  QString versionName{}; ///< as the provider writes it, or the episode's series: ids may change

  Json toJson() const;
  /// None without an item id.
  static std::optional<WatchEntry> fromJson(const Json& value);

  /// 0 to 1; 0 without a duration.
  double progress() const;
  bool isFinished() const { return progress() > 0.92; }
  /// An episode's id is its series' id, "_" and its own. Any other id is its own series.
  QString seriesId() const;

  bool operator==(const WatchEntry&) const = default;
};

/// A list that a profile, or the whole household, has put together.
struct MediaList {
  static inline const QString sharedId = u"__shared__"_qs;

  QString id;
  QString name;
  QString emoji;
  QList<MediaItem> items;
  qint64 updatedAt = 0; ///< of name and emoji; 0 when they never changed

  Json toJson() const;
  static std::optional<MediaList> fromJson(const Json& value);
};

/// A folder of channels.
struct LiveGroup {
  QString id;
  QString name;
  QList<MediaItem> channels;

  Json toJson() const;
  static std::optional<LiveGroup> fromJson(const Json& value);
};

/// "vod|4711": what tells titles apart in favourites and lists.
QString itemKey(MediaKind kind, const QString& id);
inline QString itemKey(const MediaItem& item) { return itemKey(item.kind, item.id); }

Json storedItems(const QList<MediaItem>& items);
/// Skips the elements that are no objects.
QList<MediaItem> itemsFromStored(const Json& array);
