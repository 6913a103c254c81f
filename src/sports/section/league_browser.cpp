/*
 * Keeps a chain of choices, from sport to league to fixtures or table, and loads the next list
 * when one of them changes. A new sport or a reload goes through loadSport, which empties what
 * hangs below the sport, waits for the leagues and picks the first. A new league or a switch
 * between fixtures and table goes through loadLeague, which asks only for the list on show. The
 * texts are worked out from this state at each read, so a change to it must be followed by
 * `changed`.
 */
#include "sports/section/league_browser.h"

#include "ui/texts/i18n.h"

#include <QPointer>

LeagueBrowser::LeagueBrowser(QObject* parent) : QObject(parent) {
  // tableNote depends on the number of rows in the table, so the table's changes are passed on as
  // this object's own.
  connect(&_table, &ListingState::changed, this, &LeagueBrowser::changed);
}

void LeagueBrowser::nameSports() {
  std::vector<SportChoice> choices;
  for (const Sport& sport : offeredSports())
    choices.push_back({sport.key, sport.emoji + u' ' + sport.name});
  _sports.show(std::move(choices));
  emit changed();
}

QString LeagueBrowser::emptyText() const {
  // With a league chosen, the empty list is its table or fixtures; without one, it is the list of
  // leagues.
  if (!_league.key.isEmpty())
    return (_showsTable ? I18n::l("Pas de classement pour %1.", "No standings for %1.")
                        : I18n::l("Aucun événement à venir trouvé pour %1.",
                                  "No upcoming events found for %1."))
        .arg(_league.name);
  if (!SportsDb::isFreeKey())
    return I18n::l("Aucune ligue trouvée pour ce sport.", "No league found for this sport.");
  return I18n::l("La clé gratuite ne couvre que quelques ligues de FOOTBALL. Pour tous les sports "
                 "(F1, UFC, NBA…), passe ta clé en premium sur %1.",
                 "The free key only covers a few SOCCER leagues. For every sport (F1, UFC, NBA…), "
                 "upgrade your key to premium on %1.")
      .arg(SportsDb::domain);
}

QString LeagueBrowser::tableNote() const {
  if (!SportsDb::isFreeKey() || _table.rows.count() > 5) return {};
  return I18n::l("La clé gratuite ne donne que les 5 premiers. Le classement complet demande une "
                 "clé premium sur %1.",
                 "The free key only gives the top 5. The full table needs a premium key on %1.")
      .arg(SportsDb::domain);
}

void LeagueBrowser::chooseSport(const QString& sport) {
  _sport = sport;
  detach(loadSport());
}

void LeagueBrowser::chooseLeague(int row) {
  // `row` must be a valid index into the leagues on show.
  _league = _leagues.rows.at(row);
  loadLeague();
}

void LeagueBrowser::showTable(bool show) {
  _showsTable = show;
  loadLeague();
}

void LeagueBrowser::reload() { detach(loadSport()); }

QCoro::Task<> LeagueBrowser::loadSport() {
  _league = {};
  _events.clear();
  // This also emits `changed`, through the connection made in the constructor, so `_sport` and
  // `_league` must have their new values by now.
  _table.clear();
  const auto choiceOf = [](const SportLeague& league) {
    return SportChoice{league.id, league.name};
  };
  const QPointer alive(this);
  const bool isShown = co_await _leagues.load(SportsDb::leaguesOf(_sport), choiceOf, 24);
  // False means that a later load took over, and that one picks the league itself.
  if (isShown && alive && _leagues.rows.count() > 0) chooseLeague(0);
}

void LeagueBrowser::loadLeague() {
  if (_showsTable)
    detach(_table.load(SportsDb::standings(_league.key)));
  else
    detach(_events.load(SportsDb::nextLeagueEvents(_league.key), EventRow::of));
  emit changed();
}
