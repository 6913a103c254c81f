#pragma once

#include "base/waiting.h"
#include "media/favorite_groups.h"
#include "store/audience.h"
#include "store/source.h"

/// Compares what the current profile has saved in a source with how it stood at the last look. A
/// title that is met for the first time is only noted. Both answers are cleaned titles.
class TitleWatch {
public:
  /// Takes the favourites and lists as they are now; it must outlive its tasks.
  explicit TitleWatch(Source source);

  /// Asks the provider about 25 series at most, and stops when a player opens.
  QCoro::Task<QStringList> grownSeries() const;
  /// Asks the stored catalog about 40 films at most.
  QCoro::Task<QStringList> filmsNowIn4k() const;

private:
  Source _source;
  Audience _audience;
  QList<SourcedItem> _series;
  QList<MediaItem> _films;
};
