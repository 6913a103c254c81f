#pragma once

#include "media/media_item.h"

#include <QList>
#include <QString>

/// An item together with the source that offers it.
struct SourcedItem {
  MediaItem item;
  QString sourceId;
  bool operator==(const SourcedItem&) const = default;
};

/// The favourites that are one and the same title.
struct FavoriteGroup {
  QList<SourcedItem> entries; ///< Never empty.

  /// The first entry of that source, else the first of all.
  const SourcedItem& preferred(const QString& sourceId) const;
};

/// Groups the films and series among the favourites of all sources, in the order of each title's
/// first favourite. Channels and repeated entries are left out.
QList<FavoriteGroup> groupFavorites(const QList<SourcedItem>& favorites);
