#pragma once

#include "store/household.h"

/// What is kept about the current source's channels: the profile's groups and recent channels, and
/// for everybody each channel's volume and the shift of its guide.
class ChannelData {
public:
  explicit ChannelData(Household& home) : _household(home) {}

  QList<LiveGroup> groups() const;
  LiveGroup createGroup(const QString& name);
  void deleteGroup(const QString& id);
  /// True when the channel was added.
  bool toggleInGroup(const QString& groupId, const MediaItem& channel);

  /// Newest first, at most 20.
  QList<MediaItem> recent() const;
  /// Raises `recentChannelsChanged` only.
  void noteRecent(const MediaItem& channel);

  /// Percent, 0 to 200; none for a channel that plays at the normal volume.
  std::optional<double> volume(const QString& channelId) const;
  void setVolume(const MediaItem& channel, double percent);

  /// Minutes by channel id, of those whose guide is shifted.
  QHash<QString, int> epgShifts() const;
  int epgShiftMinutes(const QString& channelId) const { return epgShifts().value(channelId); }
  void setEpgShiftMinutes(const MediaItem& channel, int minutes);
  /// What holds a source's shifts.
  static QString shiftsKey(const Preferences& prefs, const QString& sourceId);

private:
  Json read(QLatin1StringView subject) const;
  void write(QLatin1StringView subject, Json value);
  void saveGroups(QList<LiveGroup> groups);
  /// The values by channel with that one's changed; null takes it out.
  Json withValue(Json values, const MediaItem& channel, const Json& value, size_t most);
  QString keyOf(QLatin1StringView subject) const;
  QString commonKeyOf(QLatin1StringView subject) const;

  Household& _household;
  Memo<QList<LiveGroup>> _groups;
  Memo<QList<MediaItem>> _recent;
  Memo<QHash<QString, int>> _shifts;
};
