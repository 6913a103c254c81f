#pragma once

#include "store/channel_prefs.h"

/// Finds channels by what people type, however the provider writes them: "france2", "canal plus"
/// for "FR| CANAL+ HD", "bein 1" for "beIN SPORTS 1". Making it takes longer than asking it; any
/// thread may do both.
class ChannelNames {
public:
  ChannelNames() = default;
  /// With the names that the household has given them.
  ChannelNames(const QList<MediaItem>& channels, const ChannelPrefs::Names& ownNames);

  /// The places of those that fit, the best first; equals as they were listed.
  QList<qsizetype> find(const QString& query) const;

private:
  QStringList _names;
  QStringList _texts; ///< what is compared: a line for each name, and for the country before it
};
