#pragma once

#include "media/media_item.h"

/// What the household would like of a film that comes in several versions.
struct VersionWishes {
  QString maxQuality = u"auto"_qs; ///< or "1080", "720", "sd"
  QString language = u"any"_qs;    ///< or "vf" for a dub, "vo" for the original
  bool avoidsUhd = false;          ///< 4K failed on this device lately

  struct Preferred {
    MediaItem version;
    bool skippedUhd = false;
  };

  static VersionWishes current();
  /// A wish that no version meets is dropped. `versions` must not be empty.
  Preferred preferred(QList<MediaItem> versions) const;
};

/// By the version's name: 4 for 4K, 3 for full HD, 2 for HD, 1 for all else.
int nameRank(const MediaItem& version);
