/*
 * Answers a JSON sports API from a fixed list of leagues, without stored matches or tables. Teams,
 * fixtures, scores and standings are computed from ids: the tens of a team id and the hundreds of
 * an event id are the league's index. The key in the path decides how much reply() shows, and an
 * empty object from it becomes a 404. Scores and states follow from the clock and the first
 * kickoff, which is fixed at construction.
 */
#include "peers/services/sports_data.h"

#include "base/clock.h"

namespace {

constexpr int teamsInLeague = 8;
constexpr int eventsInLeague = 12;

struct League {
  QString name;
  QString sport;
  QString teams;
};

// The order is part of the ids, so a league put in between would renumber the teams and events
// after it. Each league needs eight names, since teamsOf() and table() count on teamsInLeague.
const QList<League> leagues{
    {"Coastal League", "Soccer",
     "Kelvane|Brightholm|Aldermere Town|Osterby Rovers|Marlow Quay|Tressick United|Dunmere|Saltby Athletic"},
    {"Ligue des Estuaires", "Soccer",
     "Valmont|Port-Aubin|Sainte-Orne|Belcaire|Roc-sur-Aire|Lussanne|Hautrive|Mirebeau"},
    {"Northern Basketball Series", "Basketball",
     "Varrow Sparks|Tindholm Giants|Calla Comets|Orrin Owls|Skerry Kings|Lunde Lynx|Hask Herons|Noll Nomads"},
    {"Isles Rugby Shield", "Rugby",
     "Aldermere|Ferrow|Garrick Vale|Thorn Island|Wend|Corrie Bay|Eskwith|Polder"},
    {"Fjord Hockey League", "Ice Hockey",
     "Sellin Terns|Ferrow Ice Club|Brume Harbour|Nordvik Elks|Isen Wolves|Karst|Ravna Blades|Tora Bears"},
};

QString text(int number) { return QString::number(number); }

/// An event's id is 100 L + its place in the league.
std::pair<int, int> teamsOf(int event) {
  // Event 205 has first 21, place 5 and round 1, so team 24 plays at home to team 27. The two
  // places differ by 2 * round + 1 modulo 8, an odd number, so no team meets itself, and the four
  // matches of a round use each team once.
  const int first = event / 100 * 10 + 1;
  const int place = event % 100;
  const int round = place / 4;
  return {first + (2 * place + round) % teamsInLeague,
          first + (2 * place + 3 * round + 1) % teamsInLeague};
}

/// The service has no empty lists.
QJsonValue orNull(const QJsonArray& rows) { return rows.isEmpty() ? QJsonValue() : rows; }

} // namespace

QString SportsData::teamName(int id) {
  return leagues.value(id / 10).teams.section(u'|', id % 10 - 1, id % 10 - 1);
}

QString SportsData::sportOf(int teamId) { return leagues.value(teamId / 10).sport; }

// Half an hour ago, rounded down to a quarter: at 12:50 the first kickoff is 12:15. The provider
// is kept by reference and has to outlive this object.
SportsData::SportsData(const DemoProvider& provider)
    : _provider(provider), _firstKickoff(QDateTime::fromSecsSinceEpoch(
                               (Clock::nowMs() / 1000 - 1800) / 900 * 900, Qt::UTC)) {}

std::optional<ServedReply> SportsData::answer(const ServedRequest& request, HttpCall&) {
  const QString path = request.path();
  if (!path.startsWith("/api/v1/json/")) return std::nullopt;
  const QString key = path.section(u'/', 4, 4);
  if (key != premiumKey && key != "123") return ServedReply::empty(400);
  const QJsonObject found = reply(path.section(u'/', 5), request, key != premiumKey);
  return found.isEmpty() ? ServedReply::empty(404) : jsonReply(found);
}

QJsonObject SportsData::reply(const QString& endpoint, const ServedRequest& request,
                              bool isFree) const {
  const int id = request.query("id").toInt();
  if (endpoint == "eventsnext.php") return {{"events", events(id / 10, id)}};
  if (endpoint == "eventsnextleague.php") return {{"events", events(id, 0)}};
  if (endpoint == "lookupevent.php") return {{"events", QJsonArray{event(id)}}};
  if (endpoint == "searchteams.php") return {{"teams", teamsNamed(request.query("t"))}};
  if (endpoint == "lookupleague.php")
    return {{"leagues", QJsonArray{QJsonObject{{"strCurrentSeason", "2026 2027"}}}}};
  // Another season falls through to the end and gives the empty object, hence a 404.
  if (endpoint == "lookuptable.php" && request.query("s") == "2026 2027")
    return {{"table", table(request.query("l").toInt(), isFree ? 5 : teamsInLeague)}};
  if (endpoint == "lookuptv.php") {
    const auto station = [](const char* name, const char* country) {
      return QJsonObject{{"strChannel", name}, {"strCountry", country}};
    };
    const QJsonArray stations{station("Zephra Sport HD", "United Kingdom"),
                              station(" zephra sport hd", "Ireland"),
                              station("Stade Un France", "France"), station("Nordkamp 2", "null")};
    return {{"tvevent", id % 100 < 8 ? QJsonValue(stations) : QJsonValue()}};
  }
  if (endpoint != "all_leagues.php") return {};
  QJsonArray all;
  for (int place = 0; place < leagues.size(); ++place)
    if (const League& league = leagues[place]; !isFree || league.sport == "Soccer")
      all << QJsonObject{
          {"idLeague", text(place)}, {"strLeague", league.name}, {"strSport", league.sport}};
  return {{"leagues", all}};
}

QJsonObject SportsData::event(int id) const {
  const auto [home, away] = teamsOf(id);
  // Leagues are 45 minutes apart and the matches of one league 13 hours, so event 102 begins 26
  // hours and 45 minutes after the first.
  const QDateTime kickoff = _firstKickoff.addSecs(id / 100 * 2700 + id % 100 * 13 * 3600);
  const qint64 minute = kickoff.secsTo(Clock::now()) / 60;
  const QString name = teamName(home) + " vs " + teamName(away);
  QJsonObject row{{"idEvent", text(id)},
                  {"strEvent", name},
                  {"strHomeTeam", teamName(home)},
                  {"strAwayTeam", teamName(away)},
                  {"strLeague", leagues.value(id / 100).name},
                  {"strVenue", id % 3 == 2 ? "null" : teamName(home).section(u' ', 0, 0) + " Park"},
                  {"strThumb", _provider.urlOf(picturePath("backdrop", name))},
                  {"strTimestamp", kickoff.toString("yyyy-MM-ddThh:mm:ss")},
                  {"strStatus", minute < 0    ? "Not Started"
                                : minute < 90 ? "1H"
                                              : "Match Finished"}};
  if (minute < 0) return row;
  // A goal every 25 minutes, up to 3: minute 30 gives 1, and min() holds the score after minute
  // 90.
  row["intHomeScore"] = text(int(std::min<qint64>(minute, 90) / 25));
  row["intAwayScore"] = "0";
  if (minute < 90) row["strProgress"] = text(int(minute));
  return row;
}

QJsonValue SportsData::events(int league, int team) const {
  QJsonArray rows;
  // The rows are prepended, so the latest kickoff comes first. Team 0 stands for the whole league,
  // and a league past the end of the list gives null.
  for (int id = 100 * league; league < leagues.size() && id % 100 < eventsInLeague; ++id)
    if (const auto [home, away] = teamsOf(id); team == 0 || team == home || team == away)
      rows.prepend(event(id));
  return orNull(rows);
}

QJsonArray SportsData::table(int league, int rows) const {
  QJsonArray table;
  for (int rank = 1; rank <= rows; ++rank) {
    // 3 and 8 have no common factor, so the eight ranks reach eight different teams: rank 1 is
    // team 4 of its league, rank 2 team 7 and rank 8 team 1. Prepending puts the lowest rank
    // first.
    const QString team = teamName(10 * league + rank * 3 % teamsInLeague + 1);
    table.prepend(QJsonObject{{"intRank", text(rank)},
                              {"strTeam", team},
                              {"strBadge", _provider.urlOf(picturePath("crest", team))},
                              {"intPlayed", "14"},
                              {"intPoints", text(36 - 3 * rank - rank / 3)},
                              {"intGoalDifference", text(22 - 5 * rank)}});
  }
  return table;
}

QJsonValue SportsData::teamsNamed(const QString& wanted) const {
  QJsonArray rows;
  // Ids that end in 0 are skipped: teamName() would ask for section -1, which is the last team
  // again.
  for (int id = 1; id < 10 * leagues.size(); ++id)
    if (id % 10 != 0 && teamName(id).contains(wanted, Qt::CaseInsensitive))
      rows << QJsonObject{{"idTeam", text(id)},
                          {"strTeam", teamName(id)},
                          {"strSport", sportOf(id)},
                          {"strLeague", leagues[id / 10].name},
                          {"strBadge", _provider.urlOf(picturePath("crest", teamName(id)))}};
  return orNull(rows);
}
