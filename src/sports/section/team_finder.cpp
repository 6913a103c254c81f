/*
 * Searches for teams as the user types and keeps the "followed" mark the same in the results and
 * in the user's own list.
 */
#include "sports/section/team_finder.h"

#include "sports/service/sports_tonight.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

TeamRow teamRowOf(const SportTeam& team) {
  const auto isIt = [&](const SportTeam& followed) { return followed.id == team.id; };
  return {team.id, team, std::ranges::any_of(SportsTonight::followed(), isIt)};
}

} // namespace

void TeamFinder::setQuery(const QString& query) {
  _query = query;
  // Ends the wait of the previous text. It must come before search(), which takes its own turn
  // from `_typing` and would otherwise be ended at once.
  _typing.end();
  if (searches())
    detach(_results.load(search(query), teamRowOf, 12));
  else
    _results.clear();
  emit queryChanged();
}

// A free key has few requests a minute, and each letter would cost one.
SportsDb::Rows<SportTeam> TeamFinder::search(QString text) {
  const auto wanted = _typing.now();
  co_await delay(300ms);
  // If "lyo" becomes "lyon" within 300 ms, the first search stops here without a request. Its
  // empty list is never shown, as `_results` has moved on as well.
  if (!wanted()) co_return QList<SportTeam>();
  co_return co_await SportsDb::searchTeams(text);
}

void TeamFinder::showFollowed() {
  std::vector<TeamRow> rows;
  for (const SportTeam& team : SportsTonight::followed()) rows.push_back({team.id, team, true});
  _mine.show(std::move(rows));
  // Rows already found get a fresh mark from the team they hold, without asking the service again.
  for (int row = 0; row < _results.rows.count(); ++row)
    _results.rows.update(row, teamRowOf(_results.rows.at(row).team));
}

void TeamFinder::toggle(SportTeam team) {
  if (!SportsTonight::toggleFollowed(team))
    showToast(I18n::l("Tu suis déjà 15 équipes.", "You already follow 15 teams."));
}
