#pragma once

#include "base/clock.h"

#include <QtQml/qqmlregistration.h>

/// The time and the date in words. While it is `running` they change with the minute.
class MinuteClock : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool running MEMBER _running NOTIFY runningChanged FINAL)
  /// "07:05"
  Q_PROPERTY(QString time READ time NOTIFY ticked FINAL)
  /// "3 Mar 2025"
  Q_PROPERTY(QString date READ date NOTIFY ticked FINAL)
  /// "Monday 3 March"
  Q_PROPERTY(QString day READ day NOTIFY ticked FINAL)

public:
  explicit MinuteClock(QObject* parent = nullptr);

  static QString time();
  static QString date();
  static QString day();

signals:
  void runningChanged();
  void ticked();

private:
  void tick();

  bool _running = false;
  Timer _minute;
};
