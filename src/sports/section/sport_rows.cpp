/*
 * Turns service records into what the lists show, with sport names in the current language and
 * marks taken from the followed teams.
 */
#include "sports/section/sport_rows.h"

#include "sports/service/sports_tonight.h"
#include "ui/texts/i18n.h"

// Built anew at each call, because the names follow the language. The keys must stay as they are:
// leagues and teams are matched by them.
QList<Sport> offeredSports() {
  return {{"Soccer", "⚽", I18n::l("Football", "Football")},
          {"Basketball", "🏀", I18n::l("Basket", "Basketball")},
          {"Tennis", "🎾", I18n::l("Tennis", "Tennis")},
          {"Rugby", "🏉", I18n::l("Rugby", "Rugby")},
          {"Motorsport", "🏎️", I18n::l("Sports mécaniques", "Motorsport")},
          {"Fighting", "🥊", I18n::l("Combat / MMA", "Fighting / MMA")},
          {"American Football", "🏈", I18n::l("Foot US", "American Football")},
          {"Ice Hockey", "🏒", I18n::l("Hockey sur glace", "Ice Hockey")},
          {"Cycling", "🚴", I18n::l("Cyclisme", "Cycling")},
          {"Handball", "🤾", I18n::l("Handball", "Handball")}};
}

// A match counts as near on both sides of its kick-off: one that began 2 h 59 min ago is near, one
// exactly 3 h away is not. The badge is the first one found among followed teams whose name equals
// either side's.
EventRow EventRow::of(const SportEvent& event) {
  EventRow row{.id = event.id,
               .day = event.dayLabel(),
               .isNear = event.kickoff.isValid() &&
                         std::abs(event.kickoff.secsTo(Clock::now())) < 3 * 3600,
               .event = event};
  for (const SportTeam& team : SportsTonight::followed())
    if (row.badge.isEmpty() && (team.name == event.homeTeam || team.name == event.awayTeam))
      row.badge = team.badge;
  return row;
}

QString TeamRow::about() const {
  // A sport that isn't offered keeps the service's own spelling.
  QString told = team.sport;
  for (const Sport& sport : offeredSports())
    if (sport.key == team.sport) told = sport.name;
  return team.league.isEmpty() ? told : told + " · " + team.league;
}
