#pragma once

#include "base/waiting.h"
#include "live/channels/lineup.h"
#include "store/channel_names.h"

/// The channels that a viewer may find, with their names ready to be compared. It never changes, so
/// any thread may read it; a long list takes a while to make.
class ChannelIndex {
public:
  ChannelIndex() = default;
  ChannelIndex(QList<MediaItem> channels, const LineupRules& rules);

  /// By the provider's name or the user's, the best first.
  QList<MediaItem> find(const QString& query, qsizetype most) const;
  /// Null for one that isn't listed.
  const MediaItem* byId(const QString& id) const;

private:
  QList<MediaItem> _channels;
  ChannelNames _names;
  QHash<QString, qsizetype> _places;
};
