#include "player/skipping/intro_db.h"

#include "base/address.h"
#include "base/cache.h"
#include "base/endpoints.h"
#include "base/http.h"
#include "base/pattern.h"
#include "media/episode_item.h"
#include "media/quality.h"
#include "metadata/tmdb.h"

#include <cmath>

namespace {

constexpr double longestIntro = 240;
constexpr double longestRecap = 300;

/// None for a span that can't be an opening.
std::optional<IntroChapter> segment(const Json& span, double longest, double duration) {
  const Json& from = json::at(span, "start_ms");
  const Json& to = json::at(span, "end_ms");
  if (!to.is_number() || !(from.is_number() || from.is_null())) return std::nullopt;
  const double start = std::trunc(json::number(from).value_or(0));
  const double end = std::trunc(json::number(to).value_or(0));
  if (start < 0 || end - start < 3000 || end - start > longest * 1000 || end > duration * 500)
    return std::nullopt;
  return IntroChapter{start / 1000, end / 1000};
}

IntroSegments toldBy(const QString& service, IntroSegments found) {
  if (found.intro || found.recap) found.src = service;
  return found;
}

/// Null without an answer.
QCoro::Task<Json> askSegments(QString host, QString path, Address::Query query) {
  if (host.isEmpty()) co_return Json();
  const auto reply = co_await Http::fetch({.url = Address::withQuery(host + path, query),
                                           .headers = {{"Accept", "application/json"}},
                                           .timeout = 6s});
  co_return reply ? reply->json().value_or(Json()) : Json();
}

QCoro::Task<IntroSegments> askBoth(IntroDb::SeriesIds ids, EpisodeNumber number, double duration) {
  const Endpoints hosts = Endpoints::get();
  const std::pair season{u"season"_qs, QString::number(number.season)};
  const std::pair episode{u"episode"_qs, QString::number(number.episode)};
  IntroSegments found;
  if (ids.tmdb > 0) {
    const Address::Query query{{"tmdb_id", QString::number(ids.tmdb)},
                               season,
                               episode,
                               {"duration_ms", QString::number(qint64(duration * 1000))}};
    found = IntroDb::parseTheIntroDb(co_await askSegments(hosts.segments, "/v3/media", query),
                                     duration);
  }
  if ((found.intro && found.recap) || !ids.hasImdb()) co_return found;

  const Address::Query query{{"imdb_id", ids.imdb}, season, episode};
  const IntroSegments more =
      IntroDb::parseIntroDb(co_await askSegments(hosts.moreSegments, "/segments", query), duration);
  if (!found.intro) found.intro = more.intro;
  if (!found.recap) found.recap = more.recap;
  found.src += found.src.isEmpty() || more.src.isEmpty() ? more.src : u'+' + more.src;
  co_return found;
}

} // namespace

QCoro::Task<IntroSegments> IntroDb::lookup(SeriesIds ids, EpisodeNumber number, double duration) {
  static Cache<QString, IntroSegments> answers{201};
  if (!ids.isKnown() || number.season < 0 || number.episode <= 0 || duration <= 0)
    co_return IntroSegments();
  const QString key = QString::asprintf("%d|%s|%d|%d|%d", ids.tmdb, qUtf8Printable(ids.imdb),
                                        number.season, number.episode, int(duration));
  co_return co_await answers.get(key, [&] { return askBoth(ids, number, duration); });
}

QCoro::Task<IntroDb::SeriesIds> IntroDb::idsOf(MediaItem episode, QString title,
                                               EpisodeNumber number, double duration) {
  const SeriesIds carried{int(json::integer(episode.raw.value("series_tmdb")).value_or(0)),
                          episode.raw.text("series_imdb")};
  if (carried.isKnown()) co_return carried;
  const MediaItem series{.kind = MediaKind::series,
                         .id = EpisodeItem::seriesOf(episode.id),
                         .name = EpisodeItem::seriesName(title)};
  const auto match = co_await withTimeout(Tmdb::matchItem(series), 6s);
  if (!match || !match->found || !fits(*match, series.name, number, duration)) co_return carried;
  co_return SeriesIds{match->tmdbId, match->imdb};
}

std::optional<EpisodeNumber> IntroDb::episodeOf(const QString& title) {
  static const Pattern crossed(uR"(\b(\d{1,2})x(\d{1,3})\b)");
  const Match found = crossed.match(title);
  if (const auto number = EpisodeNumber::in(title); number || !found) return number;
  return EpisodeNumber{found.view(1).toInt(), found.view(2).toInt()};
}

bool IntroDb::sameSeries(const QString& name, const QString& title, const QString& year) {
  static const Pattern anyYear(uR"(\(?\b((?:19|20)\d{2})\b\)?)");
  static const Pattern filler(u"[^a-z0-9]+");
  const auto squashed = [](const QString& text) { return filler.replaced(text.toLower(), u""); };
  const QString own = squashed(anyYear.replaced(Quality::cleanTitle(name), u""));
  if (own.isEmpty() || own != squashed(title)) return false;
  const Match named = anyYear.match(name);
  return !named || year.isEmpty() || named.view(1) == year;
}

bool IntroDb::fits(const TmdbDetail& series, const QString& name, EpisodeNumber number,
                   double duration) {
  const auto season = std::ranges::find(series.seasons, number.season, &TmdbSeason::season);
  if (season == series.seasons.end()) return false;
  if (season->episodes > 0 && number.episode > season->episodes) return false;
  if (series.runtime < 1) return sameSeries(name, series.title, series.year);
  const double ratio = std::floor(duration) / (series.runtime * 60);
  return ratio > 0.8 && ratio < 1.3;
}

IntroSegments IntroDb::parseTheIntroDb(const Json& body, double duration) {
  const auto first = [&](const char* name, double longest) -> std::optional<IntroChapter> {
    for (const Json& span : json::array(json::at(body, name)))
      if (const auto plausible = segment(span, longest, duration)) return plausible;
    return std::nullopt;
  };
  return toldBy(u"theintrodb"_qs, {first("intro", longestIntro), first("recap", longestRecap)});
}

IntroSegments IntroDb::parseIntroDb(const Json& body, double duration) {
  const auto trusted = [&](const char* name, double longest) {
    const Json& span = json::at(body, name);
    const bool doubtful = json::number(json::at(span, "confidence")).value_or(1) < 0.5;
    return doubtful ? std::nullopt : segment(span, longest, duration);
  };
  return toldBy(u"introdb"_qs, {trusted("intro", longestIntro), trusted("recap", longestRecap)});
}
