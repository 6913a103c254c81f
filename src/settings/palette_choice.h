#pragma once

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// The palettes, and the colours that can stand in a palette's place.
class PaletteChoice : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// `{ name, colors }` for each.
  Q_PROPERTY(QVariantList swatches READ swatches CONSTANT)
  Q_PROPERTY(QString current READ current NOTIFY changed)
  /// Colours as "#RRGGBB": those on offer, and the one that was last chosen (empty for none).
  Q_PROPERTY(QStringList accents READ accents CONSTANT)
  Q_PROPERTY(QString accent READ accent NOTIFY changed)

public:
  PaletteChoice();

  static QVariantList swatches();
  static QString current();
  static QStringList accents();
  static QString accent();

  Q_INVOKABLE static void choose(const QString& name);
  Q_INVOKABLE static void chooseAccent(const QString& hex);

signals:
  void changed();
};
