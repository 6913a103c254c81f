/*
 * Paints the veil of a backdrop into a small image from two gradients, one across and one down.
 * `make` picks the stops from the two properties and the light or dark mode, and `bake` draws
 * them. Because the result is an image made ahead, a change of either property has to invalidate
 * it.
 */
#include "backdrop/baked_veil.h"

#include "ui/theme/palette.h"

#include <QPainter>

namespace {

QColor ground(qreal opacity) { return C::alpha(C::bg(), opacity); }

QImage bake(const QGradientStops& across, const QGradientStops& down) {
  QImage veil(192, 108, QImage::Format_ARGB32_Premultiplied);
  veil.fill(Qt::transparent);
  QPainter painter(&veil);
  const auto fill = [&](QPointF end, const QGradientStops& stops) {
    QLinearGradient gradient({0, 0}, end);
    gradient.setStops(stops);
    painter.fillRect(veil.rect(), gradient);
  };
  // The second gradient is blended over the first, so the veils add up: where both have an opacity
  // of 0.5, the result has 0.75.
  fill({qreal(veil.width()), 0}, across);
  fill({0, qreal(veil.height())}, down);
  return veil;
}

} // namespace

BakedVeil::BakedVeil(QQuickItem* parent) : StretchedImage(parent) {
  connect(this, &BakedVeil::catalogChanged, this, &BakedVeil::invalidate);
  connect(this, &BakedVeil::longTextsChanged, this, &BakedVeil::invalidate);
}

QImage BakedVeil::make() const {
  if (_catalog)
    return bake({{0.08, ground(1)}, {0.65, ground(0)}}, {{0.3, ground(0)}, {0.92, ground(1)}});
  // In the dark mode long texts change nothing. In the light mode they keep an opacity of 0.58 as
  // far as 66% of the width, where the usual veil is already fading from 0.55 at 38% to nothing at
  // 72%.
  const bool reachesFar = _longTexts && C::isLight();
  // Dark captions can't be read on dark artwork, as light ones can on what is bright there.
  const qreal foot = C::isLight() ? 0.64 : 0.86;
  return bake({{0, C::veil(0.92)},
               {reachesFar ? 0.66 : 0.38, C::veil(reachesFar ? 0.58 : 0.55)},
               {reachesFar ? 0.88 : 0.72, C::veil(0)}},
              {{0, C::veil(0.45)},
               {0.16, C::veil(0)},
               {0.48, C::veil(0)},
               {foot, ground(0.88)},
               {1, ground(1)}});
}
