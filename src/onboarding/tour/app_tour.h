#pragma once

#include "base/clock.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Three slides that move on by themselves, and wait on the last.
class AppTour : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(int slide MEMBER _slide NOTIFY slideShown)
  Q_PROPERTY(bool onLast READ isOnLast NOTIFY slideShown)
  Q_PROPERTY(int slideMs READ slideMs CONSTANT)

public:
  explicit AppTour(QObject* parent = nullptr);

  bool isOnLast() const { return _slide == lastSlide; }
  static int slideMs() { return int(slideTime.count()); }

  /// False when there is no slide that way.
  Q_INVOKABLE bool turn(int by);
  /// The main button: after the last slide it ends the tour.
  Q_INVOKABLE void next();
  Q_INVOKABLE void leave(bool goesOn);

signals:
  void slideShown();
  void finished(bool goesOn);

private:
  static constexpr int lastSlide = 2;
  static constexpr Millis slideTime = 7s;

  const Millis _openedAt = Clock::steady();
  int _slide = 0;
  bool _isLeft = false;
  Timer _timer;
};
