#pragma once

#include "base/waiting.h"
#include "media/media_item.h"
#include "store/source.h"

/// One of several series that the provider lists for the same title, in another language for
/// example. Each has its own episodes.
struct SeriesVersion {
  MediaItem item;
  QString name; ///< "4K · VO"; it differs from those of the others
};

/// All of them with the one given; none where it is the only one.
QCoro::Task<QList<SeriesVersion>> versionsOf(Source source, MediaItem series);
