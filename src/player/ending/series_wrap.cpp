#include "player/ending/series_wrap.h"

#include "base/pattern.h"
#include "media/catalog_keys.h"
#include "media/episode_number.h"
#include "media/quality.h"

QString SeriesWrap::seriesName(const QString& title) {
  static const Pattern separators(uR"([\s\-–—:·]+$)");
  const QString clean = Quality::cleanTitle(title);
  const auto mark = EpisodeMark::in(clean);
  const QString name = mark ? separators.replaced(clean.first(mark->start), u"") : QString();
  return name.isEmpty() ? clean.trimmed() : name;
}

SeriesWrap SeriesWrap::of(const QString& name, const QList<WatchEntry>& history) {
  SeriesWrap wrap{.name = name};
  const QString key = normTitle(name);
  if (key.isEmpty()) return wrap;
  qint64 seconds = 0;
  for (const WatchEntry& entry : history) {
    if (entry.kind == MediaKind::live || normTitle(seriesName(entry.title)) != key) continue;
    ++wrap.episodes;
    seconds += entry.positionSeconds > 0 ? entry.positionSeconds : entry.durationSeconds;
  }
  wrap.minutes = int(seconds / 60);
  return wrap;
}
