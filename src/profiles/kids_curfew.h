#pragma once

#include "base/clock.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Counts the minutes of the child who is watching, and looks every minute whether the time is up,
/// or has begun again. A change of that is a change of the store. One lives as long as the gates.
class KidsCurfewGate : public QObject {
public:
  KidsCurfewGate();

  static bool isBlocked();

private:
  void followProfile();
  void tick();

  QString _childId;
  Timer _minute;
  bool _wasBlocked = false;
};

/// What the screen tells a child who may not watch.
class Curfew : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString icon MEMBER _icon NOTIFY changed)
  Q_PROPERTY(QString title MEMBER _title NOTIFY changed)
  Q_PROPERTY(QString text MEMBER _text NOTIFY changed)

public:
  Curfew();

  Q_INVOKABLE static void switchProfile();

signals:
  void changed();

private:
  void refresh();

  QString _icon;
  QString _title;
  QString _text;
};
