#pragma once

#include "base/clock.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Decides how long the splash stays: at least 1.6 s, then until start-up is `ready`, at most 10 s.
/// A key cuts it short and does nothing else. It plays once in a process.
class SplashTiming : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool ready MEMBER _ready WRITE setReady NOTIFY readyChanged FINAL)
  /// False for every splash but the first.
  Q_PROPERTY(bool plays READ plays CONSTANT FINAL)
  /// The time to reveal the program has come.
  Q_PROPERTY(bool over READ isOver NOTIFY overChanged FINAL)

public:
  explicit SplashTiming(QObject* parent = nullptr);

  void setReady(bool ready);
  bool plays() const { return _plays; }
  bool isOver() const { return _over; }
  Q_INVOKABLE void finish();

signals:
  void readyChanged();
  void overChanged();

private:
  void maybeFinish();

  const bool _plays;
  bool _ready = false;
  bool _over = !_plays;
  bool _minimumPassed = false;
  Timer _minimum;
  Timer _maximum;
};
