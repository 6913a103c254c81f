#pragma once

#include "media/media_item.h"

/// The arrangement of the multiscreen, as it is remembered for a source.
struct MultiviewLayout {
  bool main = false; ///< one large cell beside the others, instead of the grid
  int audio = -1;    ///< the position that has the sound
  QList<std::optional<MediaItem>> channels; ///< by position

  /// None for a value of another shape.
  static std::optional<MultiviewLayout> read(const Json& value);
  Json toJson() const;
  bool isEmpty() const;

  bool operator==(const MultiviewLayout&) const = default;
};
