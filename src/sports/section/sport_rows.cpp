#include "sports/section/sport_rows.h"

#include "sports/service/sports_tonight.h"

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
