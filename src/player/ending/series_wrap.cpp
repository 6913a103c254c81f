#include "player/ending/series_wrap.h"

#include "base/pattern.h"
#include "media/catalog_keys.h"
#include "media/episode_number.h"
#include "media/quality.h"

namespace {

/// An episode's cleaned title, up to its season and number.
QString seriesName(const QString& title) {
  static const Pattern separators(uR"([\s\-–—:·]+$)");
  const QString clean = Quality::cleanTitle(title);
  const auto mark = EpisodeMark::in(clean);
  const QString name = mark ? separators.replaced(clean.first(mark->start), u"") : QString();
  return name.isEmpty() ? clean.trimmed() : name;
}

} // namespace

SeriesWrap SeriesWrap::of(const QString& lastTitle, const QList<DiaryEntry>& watched) {
  SeriesWrap wrap{.name = seriesName(lastTitle)};
  const QString key = normTitle(Diary::titleOf({.kind = MediaKind::series, .title = lastTitle}));
  if (key.isEmpty()) return wrap;
  // The last one is noted only as its player closes, unless it is longer than a minute.
  const auto last = EpisodeNumber::in(lastTitle);
  QSet<QString> episodes{last ? last->label() : QString()};
  qint64 seconds = 0;
  for (const DiaryEntry& entry : watched) {
    if (entry.kind != MediaKind::series || normTitle(entry.title) != key) continue;
    episodes << entry.episode;
    seconds += entry.seconds;
  }
  wrap.episodes = int(episodes.size());
  wrap.minutes = int(seconds / 60);
  return wrap;
}
