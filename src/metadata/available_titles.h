#pragma once

#include "base/waiting.h"
#include "media/media_item.h"
#include "metadata/tmdb_records.h"
#include "store/audience.h"

/// A title of the movie database that a source offers.
struct AvailableTitle {
  VariantGroup group;
  TmdbRef ref;
};

/// Those of `refs` that the source has for the audience, in their order, each card once. Without a
/// kind, a film's title may find a series and the other way round.
QCoro::Task<QList<AvailableTitle>> availableTitles(QString sourceId, QList<TmdbRef> refs,
                                                   Audience audience,
                                                   std::optional<MediaKind> kind);
