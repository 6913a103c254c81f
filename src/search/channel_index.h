#pragma once

#include "base/waiting.h"
#include "live/channels/lineup.h"

/// The channels that a viewer may find, with their names ready to be compared. It never changes, so
/// any thread may read it; a long list takes a while to make.
class ChannelIndex {
public:
  ChannelIndex() = default;
  ChannelIndex(QList<MediaItem> channels, const LineupRules& rules);

  /// By the provider's name or the user's; those with a word that begins so come first.
  QList<MediaItem> find(const QString& query, qsizetype most) const;
  /// Null for one that isn't listed.
  const MediaItem* byId(const QString& id) const;

private:
  QList<MediaItem> _channels;
  QStringList _names; ///< folded, each word after a blank
  QHash<QString, qsizetype> _places;
};

/// Lower case and without accents, in any script; each word follows one blank.
QString searchForm(const QString& text);
