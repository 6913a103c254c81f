#pragma once

#include "sports/service/sport_records.h"

#include <QVariant>

struct Sport {
  QString key; ///< as the service spells it
  QString emoji;
  QString name; ///< in the current language
};
QList<Sport> offeredSports();

struct EventRow {
  Q_GADGET
  Q_PROPERTY(QString day MEMBER day)
  Q_PROPERTY(bool isNear MEMBER isNear)
  Q_PROPERTY(QString badge MEMBER badge)
  Q_PROPERTY(QString title READ title)
  Q_PROPERTY(QString league READ league)
  /// For the page "sport_event".
  Q_PROPERTY(QVariant event READ value)

public:
  QString id;
  QString day;
  bool isNear = false; ///< less than three hours from now
  QString badge;       ///< of a followed team that plays
  SportEvent event;

  static EventRow of(const SportEvent& event);
  QString title() const { return event.label(); }
  QString league() const { return event.league; }
  QVariant value() const { return QVariant::fromValue(event); }
  bool operator==(const EventRow&) const = default;
};

/// A sport or a league to choose.
struct SportChoice {
  Q_GADGET
  Q_PROPERTY(QString key MEMBER key)
  Q_PROPERTY(QString name MEMBER name)

public:
  QString key;
  QString name;

  bool operator==(const SportChoice&) const = default;
};

struct TeamRow {
  Q_GADGET
  Q_PROPERTY(QString name READ name)
  Q_PROPERTY(QString about READ about)
  Q_PROPERTY(QString badge READ badge)
  Q_PROPERTY(bool followed MEMBER followed)

public:
  QString id;
  SportTeam team;
  bool followed = false;

  QString name() const { return team.name; }
  /// "Football · Coastal League"
  QString about() const;
  QString badge() const { return team.badge; }
  bool operator==(const TeamRow&) const = default;
};
