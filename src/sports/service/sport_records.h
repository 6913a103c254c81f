#pragma once

#include "base/json.h"

#include <QDateTime>

struct SportEvent {
  QString id;
  QString name;
  QString homeTeam;
  QString awayTeam;
  QString league;
  QString venue;
  QString thumb;
  QDateTime kickoff; ///< invalid when unknown

  static SportEvent fromJson(const Json& row);
  /// Earliest first; those without a kick-off last. Of several with one id the first stays.
  static QList<SportEvent> inOrder(QList<SportEvent> events);

  /// "Kelvane — Brightholm", or the name of a race.
  QString label() const;
  /// The words by which a guide's programme is known to be this event.
  QStringList teamTokens() const;
  /// "Sat 14/6 · 20:45"; empty without a kick-off.
  QString whenLabel() const;
  /// The same, but "Today · 20:45" and "Tomorrow · 20:45".
  QString dayLabel() const;

  bool operator==(const SportEvent&) const = default;
};

struct SportTeam {
  QString id;
  QString name;
  QString sport;
  QString league;
  QString badge;

  static SportTeam fromAnswer(const Json& row);
  /// The form in the settings.
  static SportTeam fromJson(const Json& stored);
  Json toJson() const;

  bool operator==(const SportTeam&) const = default;
};

struct SportLeague {
  QString id;
  QString name;
  QString sport;
};

struct StandingRow {
  Q_GADGET
  Q_PROPERTY(int rank MEMBER rank)
  Q_PROPERTY(int played MEMBER played)
  Q_PROPERTY(int points MEMBER points)
  Q_PROPERTY(int goalDiff MEMBER goalDiff)
  Q_PROPERTY(QString team MEMBER team)
  Q_PROPERTY(QString badge MEMBER badge)

public:
  int rank = 0;
  int played = 0;
  int points = 0;
  int goalDiff = 0;
  QString team;
  QString badge;

  /// None without a name or a rank.
  static std::optional<StandingRow> fromJson(const Json& row);

  bool operator==(const StandingRow&) const = default;
};

/// A television channel that carries an event.
struct Broadcaster {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString country MEMBER country)

public:
  QString name;
  QString country;

  static Broadcaster fromJson(const Json& row);

  bool operator==(const Broadcaster&) const = default;
};

struct SportScore {
  QString home;
  QString away;
  QString status;   ///< in upper case
  QString progress; ///< the minute, as the service writes it
  std::optional<qint64> homeScore;
  std::optional<qint64> awayScore;

  /// None without both teams.
  static std::optional<SportScore> fromJson(const Json& row);

  /// "Lyon 2–1 Lens"
  QString line() const;
  bool notStarted() const;
  bool finished() const;
  /// "67'", "Half-time" …
  QString state() const;
};
