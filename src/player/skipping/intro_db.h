#pragma once

#include "media/episode_number.h"
#include "media/media_item.h"
#include "metadata/tmdb_records.h"
#include "player/skipping/intro_chapter.h"

struct IntroSegments {
  std::optional<IntroChapter> intro;
  std::optional<IntroChapter> recap;
  QString src; ///< who has told: "theintrodb", "introdb", or both joined by "+"

  bool operator==(const IntroSegments&) const = default;
};

/// The two public databases of where episodes have their intro and their recap. Every failure reads
/// as "nothing known". Durations are seconds. Interface thread only.
namespace IntroDb {

/// How the databases know a series: the first by `tmdb`, the second by `imdb`.
struct SeriesIds {
  int tmdb = 0;
  QString imdb;

  bool hasImdb() const { return imdb.startsWith(u"tt"); }
  bool isKnown() const { return tmdb > 0 || hasImdb(); }
};

/// Asked once per process, whatever the answer.
QCoro::Task<IntroSegments> lookup(SeriesIds ids, EpisodeNumber number, double duration);
/// Those that the episode carries; else those of the movie database's match, if that `fits`.
QCoro::Task<SeriesIds> idsOf(MediaItem episode, QString title, EpisodeNumber number,
                             double duration);

/// From "S02E05" or "2x05".
std::optional<EpisodeNumber> episodeOf(const QString& title);
bool sameSeries(const QString& name, const QString& title, const QString& year);
/// Whether `series` can be the one of an episode of that number and length, in a series so named.
bool fits(const TmdbDetail& series, const QString& name, EpisodeNumber number, double duration);

IntroSegments parseTheIntroDb(const Json& body, double duration);
IntroSegments parseIntroDb(const Json& body, double duration);

} // namespace IntroDb
