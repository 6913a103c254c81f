/*
 * Paints a team's crest: a coloured shape with a white rim and a white star, on a transparent
 * square of 100 by 100 units. One Dice seeded with the team gives hue, shape and number of points
 * in that order, so the drawing steps cannot be swapped without changing the crests.
 */
#include <QPainter>
#include <QPainterPath>
#include <numbers>

#include "peers/art/art.h"
#include "peers/household/dice.h"

namespace {

// 0 is a disc, 1 a diamond, and other values a shield. The shapes stay about 5 units off the edge,
// because half of the 5 unit rim falls outside them.
QPainterPath outline(int shape) {
  QPainterPath path;
  if (shape == 0) {
    path.addEllipse(6, 6, 88, 88);
  } else if (shape == 1) {
    path.addPolygon(QPolygonF({{50, 4}, {94, 50}, {50, 96}, {6, 50}}));
  } else {
    path.moveTo(50, 5);
    path.quadTo(70, 14, 88, 14);
    path.cubicTo(90, 60, 80, 80, 50, 96);
    path.cubicTo(20, 80, 10, 60, 12, 14);
    path.quadTo(30, 14, 50, 5);
  }
  path.closeSubpath();
  return path;
}

QPolygonF star(int points) {
  QPolygonF corners;
  for (int corner = 0; corner < 2 * points; ++corner) {
    // Corners alternate between radius 25 and 10, starting straight up; five points make ten
    // corners, 36 degrees apart.
    const double angle = std::numbers::pi * corner / points;
    const double radius = corner % 2 ? 10 : 25;
    corners << QPointF(50 + radius * std::sin(angle), 49 - radius * std::cos(angle));
  }
  return corners;
}

} // namespace

QImage paintCrest(const QString& team, int width) {
  Dice dice(team);
  QImage image(width, width, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(width / 100.0, width / 100.0);
  painter.setPen(QPen(Qt::white, 5));
  painter.setBrush(QColor::fromHsl(dice.between(0, 359), 180, 105));
  painter.drawPath(outline(dice.between(0, 3)));
  painter.setPen(Qt::NoPen);
  painter.setBrush(Qt::white);
  painter.drawPolygon(star(dice.between(4, 7)));
  return image;
}
