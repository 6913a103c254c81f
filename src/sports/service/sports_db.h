#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "sports/service/sport_records.h"

/// The client of the public sports-data service, with the key of the settings. Without a key
/// nothing is asked. A key that the service doesn't take fails as `Refused`. Interface thread only.
namespace SportsDb {

template <class T> using Rows = QCoro::Task<Result<QList<T>>>;

/// The service publishes it for everybody, and answers only a part of its data with it.
inline const QString freeKey = QStringLiteral("123");
inline const QString domain = QStringLiteral("thesportsdb.com");

QString key();
bool isFreeKey();
QCoro::Task<bool> testKey(QString candidate);

Rows<SportEvent> nextTeamEvents(QString teamId);
Rows<SportEvent> nextLeagueEvents(QString leagueId);
Rows<StandingRow> standings(QString leagueId);
/// `sport` as the service spells it: "Soccer". The best known leagues come first.
Rows<SportLeague> leaguesOf(QString sport);
Rows<Broadcaster> tvFor(QString eventId);
/// None for fewer than three characters.
Rows<SportTeam> searchTeams(QString text);
/// At most 90 s old.
QCoro::Task<std::optional<SportScore>> score(QString eventId);

} // namespace SportsDb
