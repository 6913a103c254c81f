/*
 * Asks TheSportsDB and turns its answers into lists of records. Requests go through askService,
 * which builds the address around the key and sorts the failures; the fetch functions pick the
 * list out of the answer, and the public functions put a cache in front where answers are worth
 * keeping. Cached lists are filed under the key they were fetched with, so a change of key never
 * shows the old key's answers. The list of leagues is also stored on disk, since it is large and
 * serves every sport.
 */
#include "sports/service/sports_db.h"

#include "base/address.h"
#include "base/cache.h"
#include "base/endpoints.h"
#include "base/http.h"
#include "base/worker.h"
#include "store/store.h"

using SportsDb::Rows;

namespace {

const auto leaguesFile = u"sportsdb_leagues_v1"_qs;

/// Answers belong to a key: another one may see more.
using Asked = std::pair<QString, QString>;
template <class T> using RowsCache = Cache<Asked, Result<QList<T>>>;

/// Not for good, or a program that is never closed would list last week's matches.
const auto keepFilled = [](const auto& rows) {
  // Failures and empty lists are not kept, so the next call asks again.
  return rows && !rows->isEmpty() ? Millis(6h) : Keep::never;
};

/// Until six in the morning: the service may leave a match out of the next ones as soon as it has
/// begun, and that is when it is looked for. A team without matches is asked about by every player.
const auto keepForTheNight = [](const auto& events) {
  if (!events) return Keep::never;
  // Kept for a short while only, since an empty list may soon be filled.
  if (events->isEmpty()) return Millis(5min);
  // Going back six hours puts the turn of the day at six. At 02:00 on the 15th this gives 20:00 on
  // the 14th, so the answer lasts until 06:00 on the 15th, four hours. At 07:00 on the 15th it
  // gives 01:00 that day, so it lasts until 06:00 on the 16th.
  const QDateTime now = Clock::now(), sixHoursAgo = now.addSecs(-6 * 3600);
  return Millis(now.msecsTo(QDateTime(sixHoursAgo.date().addDays(1), QTime(6, 0))));
};

// The default key is read anew at each call; testKey passes its own instead. Parameters are taken
// by value, because the coroutine goes on after the caller's variables may be gone.
QCoro::Task<Result<Json>> askService(QString endpoint, Address::Query query = {},
                                     QString key = SportsDb::key()) {
  // Reported like a refused key, and no request is sent.
  if (key.isEmpty()) co_return Failure(Failure::Refused, "no key");
  const QString url =
      Endpoints::get().sports + "/api/v1/json/" + Address::encoded(key) + u'/' + endpoint;
  const HttpRequest request{.url = query.isEmpty() ? url : Address::withQuery(url, query),
                            .timeout = 10s};
  const auto response = co_await Http::fetch(request);
  // The key is a part of the path, so a wrong one is "not found" or "bad request".
  if (!response && response.failure().status / 100 == 4 && response.failure().status != 429)
    co_return Failure(Failure::Refused, "the key is refused");
  // Status 429 means too many requests and says nothing about the key, so it ends up here with
  // server errors.
  if (!response) co_return response.failure();
  // Parsing runs in the background, as an answer can be large. The lambda holds its own copy of
  // the response.
  auto answer = co_await inBackground([response = *response] { return response.json(); });
  // The callers look up fields by name, so a bare list or text counts as unreadable.
  if (!answer || !answer->is_object()) co_return Failure(Failure::Unreadable);
  co_return std::move(*answer);
}

QCoro::Task<Result<Json>> askAbout(QString endpoint, QString name, QString value) {
  return askService(std::move(endpoint), {{name, value}});
}

/// What `read` makes of each object of a list.
template <class T, class Read> QList<T> rowsIn(const Json& list, Read read) {
  QList<T> rows;
  for (const Json& element : json::array(list))
    if (element.is_object())
      if (const std::optional<T> row = read(element)) rows << *row;
  return rows;
}

// Without an object in the list this gives an empty Json value, from which the callers read no
// season and no score.
Json firstObjectIn(const Json& list) {
  return rowsIn<Json>(list, [](const Json& it) { return std::make_optional<Json>(it); }).value(0);
}

Rows<SportEvent> fetchEvents(QString endpoint, QString id) {
  const auto answer = co_await askAbout(endpoint, "id", id);
  if (!answer) co_return answer.failure();
  co_return SportEvent::inOrder(
      rowsIn<SportEvent>(json::at(*answer, "events"), SportEvent::fromJson));
}

Rows<SportEvent> nextEvents(const QString& endpoint, const QString& id) {
  static auto& cache = *new RowsCache<SportEvent>(200, keepForTheNight);
  // The endpoint is a part of the cache's key, because a team and a league may share the same id.
  return cache.get({SportsDb::key(), endpoint + id}, [&] { return fetchEvents(endpoint, id); });
}

// Takes two requests, one after the other: the table is asked for by season, and only the league's
// own record names the current one.
Rows<StandingRow> fetchStandings(QString leagueId) {
  const auto league = co_await askAbout("lookupleague.php", "id", leagueId);
  if (!league) co_return league.failure();
  const QString season =
      json::text(json::at(firstObjectIn(json::at(*league, "leagues")), "strCurrentSeason"));
  // A league without a season has no table, which is an empty list and not a failure.
  if (season.isEmpty() || season == u"null") co_return QList<StandingRow>();

  const Address::Query query{{"l", leagueId}, {"s", season}};
  const auto table = co_await askService("lookuptable.php", query);
  if (!table) co_return table.failure();
  auto rows = rowsIn<StandingRow>(json::at(*table, "table"), StandingRow::fromJson);
  // Rows with the same rank keep the service's order.
  std::ranges::stable_sort(rows, {}, &StandingRow::rank);
  co_return rows;
}

// The field names are parameters, so that one function reads both the service's answer and the
// shorter form on disk.
QList<SportLeague> leaguesIn(const Json& list, const char* id, const char* name,
                             const char* sport) {
  return rowsIn<SportLeague>(list, [=](const Json& row) {
    return SportLeague{json::text(json::at(row, id)), json::text(json::at(row, name)),
                       json::text(json::at(row, sport))};
  });
}

Rows<SportLeague> fetchLeagues() {
  // The free key's short list must not stand in for a premium key's.
  const QString file = SportsDb::isFreeKey() ? leaguesFile + "_free" : leaguesFile;
  // A stored list with entries spares the request; an empty one is treated as missing.
  if (const auto stored = co_await Store::get().cache().readList(file); stored && !stored->empty())
    co_return leaguesIn(*stored, "id", "n", "s");
  const auto answer = co_await askService("all_leagues.php");
  if (!answer) co_return answer.failure();
  auto leagues = leaguesIn(json::at(*answer, "leagues"), "idLeague", "strLeague", "strSport");
  Json stored = Json::array();
  // The names "id", "n" and "s" must match those read from the stored list above.
  for (const auto& [id, name, sport] : leagues)
    stored.push_back({{"id", id}, {"n", name}, {"s", sport}});
  // Written without waiting, so the answer isn't held up. An empty list is not stored.
  if (!leagues.isEmpty()) detach(Store::get().cache().write(file, std::move(stored)));
  co_return leagues;
}

// Gives the position of the first preferred name that occurs in the league's, so a smaller number
// ranks higher. "Spanish La Liga" gives 3; a league that matches none gives 19, the length of the
// list, and comes after all the others. To move a league up, move its line.
qsizetype preferenceOf(const QString& league) {
  static const QStringList preferred{"french ligue 1",
                                     "english premier league",
                                     "uefa champions league",
                                     "spanish la liga",
                                     "italian serie a",
                                     "german bundesliga",
                                     "uefa europa league",
                                     "nba",
                                     "nfl",
                                     "nhl",
                                     "formula 1",
                                     "ufc",
                                     "french top 14",
                                     "six nations",
                                     "motogp",
                                     "atp",
                                     "euroleague",
                                     "french lnh division 1",
                                     "tour de france"};
  const auto isIn = [&](const QString& name) { return league.contains(name, Qt::CaseInsensitive); };
  return std::ranges::find_if(preferred, isIn) - preferred.begin();
}

// A failed request and an unknown event both end as no score.
QCoro::Task<std::optional<SportScore>> fetchScore(QString eventId) {
  const auto answer = co_await askAbout("lookupevent.php", "id", eventId);
  co_return answer ? SportScore::fromJson(firstObjectIn(json::at(*answer, "events")))
                   : std::nullopt;
}

} // namespace

QString SportsDb::key() { return Store::get().settings().get(setting::sportsDbKey); }

// Decides which stored list of leagues is used, and whether the tabs explain the limits of the
// free key.
bool SportsDb::isFreeKey() { return key() == freeKey || key() == u"3"; }

// Tries the candidate without storing it. An answer alone isn't enough: it must hold a list of
// leagues. A failed connection also gives false.
QCoro::Task<bool> SportsDb::testKey(QString candidate) {
  const auto answer = co_await askService("all_leagues.php", Address::Query(), candidate);
  co_return answer&& json::at(*answer, "leagues").is_array();
}

Rows<SportEvent> SportsDb::nextTeamEvents(QString teamId) {
  return nextEvents("eventsnext.php", teamId);
}

Rows<SportEvent> SportsDb::nextLeagueEvents(QString leagueId) {
  return nextEvents("eventsnextleague.php", leagueId);
}

Rows<StandingRow> SportsDb::standings(QString leagueId) {
  static auto& cache = *new RowsCache<StandingRow>(100, keepFilled);
  return cache.get({key(), leagueId}, [&] { return fetchStandings(leagueId); });
}

Rows<SportLeague> SportsDb::leaguesOf(QString sport) {
  // One entry is enough, as it holds the leagues of all sports; the choice of a sport is made
  // below.
  static auto& cache = *new RowsCache<SportLeague>(1, keepFilled);
  // This is a copy, so removing and sorting leagues leaves the cached list whole for the next
  // sport.
  auto leagues = co_await cache.get(Asked(key(), QString()), fetchLeagues);
  if (!leagues) co_return leagues;
  leagues->removeIf([&](const SportLeague& league) {
    return league.id.isEmpty() || league.sport.compare(sport, Qt::CaseInsensitive) != 0;
  });
  // Sorts by preference and then by name. "Spanish La Liga" and "Spanish La Liga 2" both rank 3,
  // and the name puts the shorter first. A multimap keeps leagues that agree in both.
  std::multimap<std::pair<qsizetype, QString>, SportLeague> ranked;
  for (const SportLeague& league : *leagues)
    ranked.insert({{preferenceOf(league.name), league.name}, league});
  // Each league left in the list was inserted once, so the sorted ones fill exactly the same
  // places.
  std::ranges::transform(ranked, leagues->begin(), [](const auto& entry) { return entry.second; });
  co_return leagues;
}

Rows<Broadcaster> SportsDb::tvFor(QString eventId) {
  const auto answer = co_await askAbout("lookuptv.php", "id", eventId);
  if (!answer) co_return answer.failure();
  // The empty name counts as seen from the start, which drops channels without a name.
  QSet<QString> seen{QString()};
  co_return rowsIn<Broadcaster>(json::first(*answer, {"tvevent", "results", "tv"}),
                                [&seen](const Json& row) -> std::optional<Broadcaster> {
                                  Broadcaster broadcaster = Broadcaster::fromJson(row);
                                  // Names are compared without regard to case, and the first entry
                                  // stays, even if a later one names another country.
                                  if (seen.contains(broadcaster.name.toLower())) return {};
                                  seen << broadcaster.name.toLower();
                                  return broadcaster;
                                });
}

Rows<SportTeam> SportsDb::searchTeams(QString text) {
  // The same limit as in TeamFinder::searches, kept here for every caller.
  if (text.trimmed().size() < 3) co_return QList<SportTeam>();
  const auto answer = co_await askAbout("searchteams.php", "t", text.trimmed());
  if (!answer) co_return answer.failure();
  co_return rowsIn<SportTeam>(json::at(*answer, "teams"), SportTeam::fromAnswer);
}

QCoro::Task<std::optional<SportScore>> SportsDb::score(QString eventId) {
  // Kept for 90 s, less than the 120 s between two ticks of LiveScore, so each tick can get a
  // fresh score while other askers share it.
  static auto& cache = *new Cache<QString, std::optional<SportScore>>(50, Keep::all(90s));
  return cache.get(eventId, [&] { return fetchScore(eventId); });
}
