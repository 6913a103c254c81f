/*
 * Draws a soft halo around a rounded box, by shader or, in software, as a stack of faint rounded
 * boxes. Both start from `litBox`, the box moved and spread, and `area` widens it by three sigma
 * for the fading light.
 */
#include "ui/shapes/glow.h"

#include "ui/theme/palette.h"
#include "ui/theme/perf.h"

#include <QPainter>

Glow::Glow(QQuickItem* parent) : ShadedItem(parent) {
  refreshOnChanges();
  connect(&Perf::get(), &Perf::changed, this, &QQuickItem::update);
}

qreal Glow::sigma() const { return std::max(_blur * 0.38, 0.5); }

QRectF Glow::litBox() const {
  return box().translated(0, _offsetY).adjusted(-_spread, -_spread, _spread, _spread);
}

QRectF Glow::area() const {
  if (Perf::reduced() || _color.alpha() == 0 || box().isEmpty()) return {};
  const auto reach = 3 * sigma();
  return litBox().adjusted(-reach, -reach, reach, reach);
}

Shading Glow::shading() const {
  return {Shading::Glow,
          {Shading::premultiplied(_color), Shading::vector(0, _offsetY, _spread, sigma()),
           Shading::vector(_solid ? 0 : 1)}};
}

void Glow::paintInSoftware(QPainter& painter) const {
  constexpr int layers = 8;
  for (int layer = 0; layer < layers; ++layer) {
    // The layers shrink from 1.8 sigma outside `litBox` to 1.8 sigma inside, each with an eighth
    // of the alpha, so their overlap grows denser towards the middle.
    const auto grown = sigma() * std::lerp(1.8, -1.8, layer / (layers - 1.0));
    fillRounded(painter, litBox().adjusted(-grown, -grown, grown, grown),
                std::max(radius() + _spread + grown, 0.0),
                C::alpha(_color, _color.alphaF() / layers));
  }
  if (_solid) return;
  // Cuts the box out of the glow; the canvas holds nothing else that this could erase.
  painter.setCompositionMode(QPainter::CompositionMode_DestinationOut);
  fillRounded(painter, box(), radius(), Qt::black);
}
