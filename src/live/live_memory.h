#pragma once

#include "media/media_item.h"
#include "store/setting_keys.h"

#include <optional>

/// Where the current profile left the live section of one source.
class LiveMemory {
public:
  explicit LiveMemory(const QString& sourceId);

  /// Of its setting.
  const QString& key() const { return _key.name; }
  /// A category key; empty when none is remembered.
  QString category() const;
  /// The one that was last opened in the player. Nobody has asked whether it is still allowed.
  std::optional<MediaItem> channel() const;

  void noteCategory(const QString& category) const;
  void notePlayed(const QString& category, const MediaItem& channel) const;

private:
  const Json& stored() const;

  QString _sourceId;
  setting::Key<Json> _key;
};
