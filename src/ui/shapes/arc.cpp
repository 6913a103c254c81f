/*
 * Draws an arc as a thick stroke around the middle of the item, by shader or with `QPainter`.
 */
#include "ui/shapes/arc.h"

#include <QPainter>

#include <numbers>

Arc::Arc(QQuickItem* parent) : ShadedItem(parent) { refreshOnChanges(); }

QRectF Arc::area() const { return _value > 0 ? boundingRect().adjusted(-1, -1, 1, 1) : QRectF(); }

qreal Arc::ringRadius() const { return (std::min(width(), height()) - _thickness) / 2; }

Shading Arc::shading() const {
  return {Shading::Arc,
          {Shading::premultiplied(_color),
           Shading::vector(ringRadius(), _thickness / 2, _value * 2 * std::numbers::pi)}};
}

void Arc::paintInSoftware(QPainter& painter) const {
  constexpr int turn = 360 * 16;
  const QPointF corner(ringRadius(), ringRadius());
  painter.setPen(QPen(_color, _thickness, Qt::SolidLine, Qt::RoundCap));
  // `QPainter` counts sixteenths of a degree counter-clockwise from three o'clock, so 1440 is the
  // top and a negative span runs clockwise: a value of 0.25 gives -1440.
  painter.drawArc(QRectF(box().center() - corner, box().center() + corner), turn / 4,
                  -qRound(std::min(_value, 1.0) * turn));
}
