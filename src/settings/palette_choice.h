#pragma once

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// The row of swatches.
class PaletteChoice : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// `{ name, colors }` for each.
  Q_PROPERTY(QVariantList swatches READ swatches CONSTANT)
  Q_PROPERTY(QString current READ current NOTIFY changed)

public:
  PaletteChoice();

  static QVariantList swatches();
  static QString current();

  Q_INVOKABLE static void choose(const QString& name);

signals:
  void changed();
};
