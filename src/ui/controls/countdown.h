#pragma once

#include <QObject>
#include <QQmlParserStatus>
#include <QtQml/qqmlregistration.h>

#include "base/clock.h"

/// QML's timer on `Clock`'s time, which tests can move. It counts from the moment `running` turns
/// true and, unlike Qt's, leaves that property to its binding.
class Countdown : public QObject, public QQmlParserStatus {
  Q_OBJECT
  Q_INTERFACES(QQmlParserStatus)
  QML_ELEMENT
  Q_PROPERTY(int interval MEMBER _interval NOTIFY changed)
  Q_PROPERTY(bool running MEMBER _running NOTIFY changed)
  Q_PROPERTY(bool repeat MEMBER _repeat NOTIFY changed)

public:
  using QObject::QObject;

  /// Counts from the beginning, if it is running.
  Q_INVOKABLE void restart();

  void classBegin() override {}
  void componentComplete() override;

signals:
  void elapsed();
  void changed();

private:
  int _interval = 1000;
  bool _running = false;
  bool _repeat = false;
  Timer _timer;
};
