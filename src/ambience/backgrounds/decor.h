#pragma once

#include "ui/theme/shared_singleton.h"

#include <QDate>
#include <QtQml/qqmlregistration.h>

/// Which decoration the household wants, and where it lies.
class Decor : public QObject, public SharedSingleton<Decor> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool hasGrain READ hasGrain NOTIFY changed FINAL)
  /// What falls on the home today; empty for nothing.
  Q_PROPERTY(QString particle READ particle NOTIFY changed FINAL)

public:
  static bool hasGrain();
  static QString particle();
  static QString emojiFor(QDate day);

  /// For each of `count` particles, five numbers from 0 to 1: the same whenever it is asked.
  Q_INVOKABLE static QVariantList scatter(int seed, int count);

signals:
  void changed();

private:
  friend SharedSingleton;
  Decor();
};
