#pragma once

#include "base/clock.h"

#include <QQmlEngine>

/// The channel number that is being typed on the remote control.
class TypedChannelNumber : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of LiveTv")
  Q_PROPERTY(QString digits READ digits NOTIFY changed)

public:
  static constexpr int mostDigits = 4;
  static constexpr Millis pause{1600};

  /// False for a key that is no digit.
  Q_INVOKABLE bool press(int key);
  Q_INVOKABLE void drop();
  const QString& digits() const { return _digits; }

signals:
  void changed();
  /// No digit has followed for a while.
  void entered(int number);

private:
  QString _digits;
  Timer _timer;
};
