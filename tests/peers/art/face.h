#pragma once

#include <QColor>
#include <QPainter>

#include "peers/household/dice.h"

/// The portrait of an invented person, chosen by the name. It is 200 by 300 units, and the face
/// lies within the square in its middle.
class Face {
public:
  explicit Face(const QString& name);
  void paint(QPainter& painter);

private:
  enum class Hair { Short, Swept, Receding, Bob, Long, Bun, Curls };

  void hairBehind(QPainter& painter);
  void shoulders(QPainter& painter);
  void head(QPainter& painter) const;
  void beard(QPainter& painter) const;
  void features(QPainter& painter);
  void hairInFront(QPainter& painter) const;

  Dice _dice;
  bool _isWoman;
  Hair _style;
  QColor _skin;
  QColor _hair;
};
