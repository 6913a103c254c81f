#pragma once

#include "sports/service/sports_db.h"

/// The teams that the household follows, and their matches.
namespace SportsTonight {

QList<SportTeam> followed();
/// Follows the team, or no longer. False when fifteen are followed already.
bool toggleFollowed(const SportTeam& team);

/// The next matches of the first ten teams, each once. Fails only when nothing at all came.
SportsDb::Rows<SportEvent> fixtures();
/// Those of `fixtures` that are `today`.
QCoro::Task<QList<SportEvent>> load();

/// From two hours ago until midnight.
QList<SportEvent> today(QList<SportEvent> events, const QDateTime& now);
/// The first match that kicked off less than 2 h 15 ago.
std::optional<SportEvent> underWay(const QList<SportEvent>& events, const QDateTime& now);

} // namespace SportsTonight
