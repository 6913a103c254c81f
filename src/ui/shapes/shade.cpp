/*
 * Draws a linear or circular gradient between points given as shares of the item's size. The
 * shader gets a fixed set of eight stops and colours, with the start measured from the box's
 * centre; the software path hands the item's own stops and colours to a `QGradient`.
 */
#include "ui/shapes/shade.h"

#include <QPainter>

namespace {

constexpr qsizetype mostColors = 8;

} // namespace

Shade::Shade(QQuickItem* parent) : ShadedItem(parent) { refreshOnChanges(); }

QRectF Shade::area() const { return _colors.isEmpty() ? QRectF() : boundingRect(); }

qreal Shade::stopAt(qsizetype index) const {
  // Three colours without stops lie at 0, 0.5 and 1; the lower bound of 1 keeps a single colour
  // from dividing by 0.
  return _stops.value(index, qreal(index) / qreal(std::max<qsizetype>(_colors.size() - 1, 1)));
}

QPointF Shade::place(QPointF share) const { return {share.x() * width(), share.y() * height()}; }

qreal Shade::reachInUnits() const { return _reach * std::min(width(), height()); }

Shading Shade::shading() const {
  const auto start = place(_from) - box().center();
  const auto way = place(_to) - place(_from);
  Shading result{
      Shading::Shade,
      {Shading::vector(start.x(), start.y(), way.x(), way.y()), Shading::vector(reachInUnits())}};
  for (int i = 0; i < mostColors; ++i) {
    // Unused places repeat the last colour and its stop. Stop 5 goes to `values[3][1]` and its
    // colour to `values[9]`.
    const auto given = std::min<qsizetype>(i, _colors.size() - 1);
    result.values.at(2 + i / 4)[i % 4] = float(stopAt(given));
    result.values.at(4 + i) = Shading::premultiplied(_colors[given]);
  }
  return result;
}

void Shade::paintInSoftware(QPainter& painter) const {
  auto gradient = _reach > 0 ? QGradient(QRadialGradient(place(_from), reachInUnits()))
                             : QGradient(QLinearGradient(place(_from), place(_to)));
  for (qsizetype i = 0; i < _colors.size(); ++i)
    gradient.setColorAt(std::clamp(stopAt(i), 0.0, 1.0), _colors[i]);
  fillRounded(painter, box(), radius(), gradient);
}
