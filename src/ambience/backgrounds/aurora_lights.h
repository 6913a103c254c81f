#pragma once

#include "base/clock.h"

#include <QColor>
#include <QtQml/qqmlregistration.h>

/// Where the three lights of `AuroraBackground` stand, and their colours: those of the artwork that
/// was shown last, else of the palette and the time of day. They drift eleven steps a second while
/// they are `seen` by somebody who uses the program, and never with reduced effects.
class AuroraLights : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool seen MEMBER _seen NOTIFY seenChanged FINAL)
  /// Each has "x" and "y" in shares of the size, "radius" in shares of the width, and "color".
  Q_PROPERTY(QVariantList lights READ lights NOTIFY moved FINAL)

public:
  explicit AuroraLights(QObject* parent = nullptr);

  QVariantList lights() const;

signals:
  void seenChanged();
  void moved();

private:
  void startOrStop();
  void step();

  bool _seen = false;
  qreal _rounds = 0.15;
  std::optional<QColor> _drift;
  Timer _ticks;
};
