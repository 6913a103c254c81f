#pragma once

#include <QColor>
#include <QPainter>

#include "peers/household/dice.h"

/// An invented landscape, chosen and coloured by a title. It is 300 units high.
class Scene {
public:
  static constexpr double height = 300;

  /// The subject stands at `focus`, between 0 and `width`.
  Scene(const QString& title, double width, double focus);

  void paint(QPainter& painter);
  /// The colour of its light, which reads well on its foreground.
  QColor light() const { return _light; }
  /// The colour of its foreground.
  QColor dark() const { return _dark; }

private:
  void sky(QPainter& painter, double horizon);
  void clouds(QPainter& painter, double horizon) const;
  void sun(QPainter& painter, QPointF centre, double radius) const;
  /// Fills all below a jagged line, and answers the line's height at the focus.
  double ridge(QPainter& painter, double level, double relief, double roughness, double depth);
  void pines(QPainter& painter, double level, double size, double depth);
  void water(QPainter& painter, double horizon);
  void wanderer(QPainter& painter, QPointF feet, double size) const;
  /// The colour of things from the horizon (0) to the foreground (1).
  QColor at(double depth) const;

  void mountains(QPainter& painter);
  void forest(QPainter& painter);
  void sailing(QPainter& painter);
  void lighthouse(QPainter& painter);
  void city(QPainter& painter);
  void planet(QPainter& painter);
  void road(QPainter& painter);
  void balloons(QPainter& painter);
  void northernLights(QPainter& painter);
  void owl(QPainter& painter);
  void doorway(QPainter& painter);

  Dice _dice;
  double _width;
  double _focus;
  bool _forKids;
  float _weather; ///< where in the noise its clouds and waves lie
  QColor _zenith;
  QColor _haze;
  QColor _light;
  QColor _dark;
};
