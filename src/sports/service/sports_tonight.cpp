/*
 * Keeps the followed teams as one JSON list in a setting and works out the evening's matches from
 * them. `fixtures` reads that list, asks the service for one team after another and sorts what
 * came; `load` narrows the result with `today`. The two time filters take the moment as an
 * argument, so they depend on no clock.
 */
#include "sports/service/sports_tonight.h"

#include "store/store.h"

QList<SportTeam> SportsTonight::followed() {
  const Json stored =
      json::parse(Store::get().settings().get(setting::sportsFollowed)).value_or(Json());
  QList<SportTeam> teams;
  for (const Json& team : json::array(stored))
    if (team.is_object()) teams << SportTeam::fromJson(team);
  return teams;
}

bool SportsTonight::toggleFollowed(const SportTeam& team) {
  QList<SportTeam> teams = followed();
  // Removal is tried before the limit is checked, so a team can still be dropped when fifteen are
  // followed.
  if (teams.removeIf([&](const SportTeam& other) { return other.id == team.id; }) == 0) {
    if (teams.size() >= 15) return false;
    teams << team;
  }
  Json stored = Json::array();
  for (const SportTeam& each : teams) stored.push_back(each.toJson());
  Store::get().settings().set(setting::sportsFollowed, json::dump(stored));
  return true;
}

SportsDb::Rows<SportEvent> SportsTonight::fixtures() {
  QList<SportEvent> events;
  std::optional<Failure> failure;
  for (const SportTeam& team : followed().mid(0, 10)) {
    const auto next = co_await SportsDb::nextTeamEvents(team.id);
    if (next) {
      events << *next;
      continue;
    }
    // One team's failure doesn't hide the others' matches: it is returned only if no event came at
    // all.
    failure = next.failure();
    // Nine more time-outs would only make the wait ten times as long.
    if (failure->kind == Failure::Timeout && events.isEmpty()) break;
  }
  if (events.isEmpty() && failure) co_return *failure;
  co_return SportEvent::inOrder(events);
}

QCoro::Task<QList<SportEvent>> SportsTonight::load() {
  const auto events = co_await fixtures();
  co_return today(events.valueOr({}), Clock::now());
}

QList<SportEvent> SportsTonight::today(QList<SportEvent> events, const QDateTime& now) {
  // At 21:00 this keeps kick-offs from 19:00 on. At 01:00 a match of 23:30 still stays, since only
  // later dates are dropped.
  events.removeIf([&](const SportEvent& event) {
    return !event.kickoff.isValid() || event.kickoff < now.addSecs(-7200) ||
           event.kickoff.date() > now.date();
  });
  return events;
}

std::optional<SportEvent> SportsTonight::underWay(const QList<SportEvent>& events,
                                                  const QDateTime& now) {
  // The list's order decides, so the result is the earliest match only in a sorted list.
  for (const SportEvent& event : events)
    if (event.kickoff.isValid() && event.kickoff <= now && event.kickoff.secsTo(now) < 8100)
      return event;
  return std::nullopt;
}
