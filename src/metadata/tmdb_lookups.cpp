/*
 * Fetches charts, seasons, persons and collections from the backend and remembers them. Each
 * public function owns a static cache and passes it a fetcher for what is missing; only
 * `searchPeople` goes without and asks each time. The fetchers return none, or an incomplete
 * collection, when there was no usable answer.
 */
#include "base/cache.h"
#include "metadata/movie_proxy.h"
#include "metadata/tmdb.h"

namespace {

using Refs = QList<TmdbRef>;
using Episodes = QList<TmdbEpisode>;

/// None unless the status is 200.
QCoro::Task<std::optional<Json>> bodyOf(QString path, Address::Query query, Millis timeout) {
  // Folds two cases into one: the request failed, or it was answered without a usable body.
  co_return (co_await askMovieProxy(path, query, timeout)).valueOr(std::nullopt);
}

// None means that there was no list, which differs from a list without titles: callers can keep
// the second and ask again after the first.
std::optional<Refs> resultsOf(const std::optional<Json>& body) {
  if (!body || !body->is_object()) return std::nullopt;
  return TmdbRef::listFromJson(json::at(*body, "results"));
}

QCoro::Task<std::optional<Refs>> fetchTrending(QString kind) {
  co_return resultsOf(co_await bodyOf("/tmdb/trending", {{"kind", kind}}, 10s));
}

QCoro::Task<std::optional<Episodes>> fetchSeason(int seriesId, int season) {
  const auto body = co_await bodyOf(
      "/tmdb/season", {{"id", QString::number(seriesId)}, {"season", QString::number(season)}},
      12s);
  co_return body ? TmdbEpisode::listFromJson(json::at(*body, "episodes")) : std::nullopt;
}

QCoro::Task<std::optional<TmdbPerson>> fetchPerson(int id) {
  const auto body = co_await bodyOf("/tmdb/person", {{"id", QString::number(id)}}, 12s);
  co_return body && body->is_object() ? TmdbPerson::fromJson(*body) : std::nullopt;
}

QCoro::Task<Tmdb::Collection> fetchCollection(QString name) {
  const auto body = co_await bodyOf("/tmdb/collection", {{"name", name}}, 15s);
  const auto titles = resultsOf(body);
  // This default isn't complete, so a failure is never kept.
  if (!titles) co_return Tmdb::Collection();
  co_return Tmdb::Collection{*titles, json::boolean(json::at(*body, "complete"))};
}

} // namespace

QCoro::Task<QList<TmdbRef>> Tmdb::trending(MediaKind kind) {
  // A television's computer may run for months, and this week's chart must not.
  static Cache<QString, std::optional<Refs>> charts(2, Keep::results(24h));
  // Any kind but `series` gets the chart of films, which makes two keys at most.
  const QString word = kind == MediaKind::series ? u"series"_qs : u"movie"_qs;
  co_return (co_await charts.get(word, [&] { return fetchTrending(word); })).value_or(Refs());
}

QCoro::Task<QList<TmdbEpisode>> Tmdb::season(int seriesId, int season) {
  static Cache<std::pair<int, int>, std::optional<Episodes>> seasons(60,
                                                                     Keep::results(Keep::always));
  const auto episodes =
      co_await seasons.get({seriesId, season}, [&] { return fetchSeason(seriesId, season); });
  // The caller sees an empty list both for a failure and for a season without episodes.
  co_return episodes.value_or(Episodes());
}

QCoro::Task<std::optional<TmdbPerson>> Tmdb::person(int id) {
  static Cache<int, std::optional<TmdbPerson>> persons(40, Keep::results(Keep::always));
  return persons.get(id, [id] { return fetchPerson(id); });
}

QCoro::Task<QList<TmdbPersonHit>> Tmdb::searchPeople(QString query) {
  query = query.trimmed();
  std::optional<QList<TmdbPersonHit>> hits;
  // Counted after trimming, so " a " sends no request and yields an empty list.
  if (query.size() >= 2)
    if (const auto body = co_await bodyOf("/tmdb/person_search", {{"q", query}}, 10s))
      hits = TmdbPersonHit::listFromJson(json::at(*body, "results"));
  co_return hits.value_or(QList<TmdbPersonHit>());
}

QCoro::Task<Tmdb::Collection> Tmdb::collection(QString name) {
  // What to keep depends on the answer: an unfinished collection is shown but asked for again next
  // time, and a finished one stays.
  static Cache<QString, Collection> collections(
      32, [](const Collection& answer) { return answer.complete ? Keep::always : Keep::never; });
  return collections.get(name, [&] { return fetchCollection(name); });
}
