#pragma once

#include "base/clock.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The time of day in a corner of the picture, for those who have asked for it.
class WallClock : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// Empty while the clock is off.
  Q_PROPERTY(QString text MEMBER _text NOTIFY changed)

public:
  explicit WallClock(QObject* parent = nullptr);

  static bool isOn();
  static void setOn(bool on);

signals:
  void changed();

private:
  void tick();

  QString _text;
  Timer _timer;
};
