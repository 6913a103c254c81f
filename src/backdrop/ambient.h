#pragma once

#include "ui/theme/perf.h"

#include <QColor>

/// The colour of the artwork that was on screen last, for backgrounds that glow in it.
class Ambient : public QObject, public SharedSingleton<Ambient> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool isSet READ isSet NOTIFY changed FINAL)
  Q_PROPERTY(QColor color READ color NOTIFY changed FINAL)

public:
  static bool isSet() { return get()._color.has_value(); }
  static QColor color() { return get()._color.value_or(Qt::transparent); }

  /// Does nothing with reduced effects.
  static void set(std::optional<QColor> color) {
    if (!Perf::reduced() && std::exchange(get()._color, color) != color) emit get().changed();
  }
  Q_INVOKABLE static void clear() { set(std::nullopt); }

signals:
  void changed();

private:
  friend SharedSingleton;
  Ambient() = default;

  std::optional<QColor> _color;
};
