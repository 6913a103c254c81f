/*
 * Keeps a small image that a subclass makes and spreads it over the whole item, by shader or by
 * painter. Invalidating merely asks for a polish, so several changes before one frame cost a
 * single `make`.
 */
#include "backdrop/stretched_image.h"

#include "ui/theme/palette.h"

#include <QPainter>

StretchedImage::StretchedImage(QQuickItem* parent) : ShadedItem(parent) {
  connect(&C::get(), &C::changed, this, &StretchedImage::invalidate);
  connect(this, &ShadedItem::radiusChanged, this, &QQuickItem::update);
  // Not `make` itself: a constructor can't reach the override of a subclass that isn't built yet.
  polish();
}

void StretchedImage::invalidate() { polish(); }

void StretchedImage::updatePolish() {
  _image = make();
  update();
}

Shading StretchedImage::shading() const {
  const auto dithered = Shading::vector(1);
  return {Shading::Picture,
          {Shading::premultiplied(Qt::white), Shading::vector(0.5, 0.5, 1 / width(), 1 / height()),
           dithered},
          _image};
}

void StretchedImage::paintInSoftware(QPainter& painter) const {
  painter.drawImage(boundingRect(), _image);
}
