/*
 * Draws a pictogram from an SVG file as a white mask that gets its colour only when drawn. Changes
 * of property, size or pixel ratio lead through `refresh` to `updatePolish`, which picks a mask of
 * the right pixel size. `maskOf` hands out copies of one cached image, and their common cache key
 * lets `textureOf` give them one texture.
 */
#include "ui/shapes/icon.h"

#include "ui/theme/palette.h"

#include <QCache>
#include <QFile>
#include <QPainter>
#include <QSvgRenderer>

namespace {

void tint(QImage& image, const QColor& color) {
  QPainter painter(&image);
  painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
  painter.fillRect(image.rect(), color);
}

/// A pictogram that looks the same filled has no file of that form.
QImage drawMask(const QString& name, int pixels) {
  auto file = u":/assets/icons/%1.svg"_qs.arg(name);
  if (!QFile::exists(file)) file.remove(u"-fill"_qs);
  if (!QFile::exists(file)) {
    qWarning("There is no pictogram \"%s\"; tools/add-icon adds it.", qPrintable(name));
    return {};
  }
  QImage mask(pixels, pixels, QImage::Format_ARGB32_Premultiplied);
  mask.fill(Qt::transparent);
  {
    QPainter painter(&mask);
    QSvgRenderer(file).render(&painter);
  }
  tint(mask, Qt::white);
  return mask;
}

QImage maskOf(const QString& name, int pixels) {
  static QCache<std::pair<QString, int>, QImage> masks(500);
  const std::pair key(name, pixels);
  // A null image is cached too, so a missing file isn't looked up and warned about again while its
  // entry lasts.
  if (!masks.contains(key)) masks.insert(key, new QImage(drawMask(name, pixels)));
  return *masks[key];
}

} // namespace

Icon::Icon(QQuickItem* parent) : ShadedItem(parent) {
  refreshOnChanges();
  setImplicitSize(_size, _size);
  connect(&C::get(), &C::changed, this, &QQuickItem::update);
}

void Icon::refresh() {
  setImplicitSize(_size, _size);
  polish();
}

void Icon::updatePolish() {
  const int pixels = qRound(_size * pixelRatio());
  const auto form = _filled && !_name.endsWith(u"-fill") ? _name + u"-fill"_qs : _name;
  _mask = _name.isEmpty() || pixels <= 0 ? QImage() : maskOf(form, pixels);
  update();
}

QColor Icon::shownColor() const { return _color.isValid() ? _color : C::text(); }

QRectF Icon::area() const {
  // Goes by the mask's whole pixels, not by `_size`: 15 units at a ratio of 1.5 make 23 pixels, so
  // the side is 15.33 and one mask pixel covers one device pixel.
  const auto side = _mask.width() / pixelRatio();
  return {(width() - _size) / 2, (height() - _size) / 2, side, side};
}

Shading Icon::shading() const {
  // Asked for only when `area()` isn't empty, so the width isn't 0.
  const auto perUnit = 1 / area().width();
  return {Shading::Picture,
          {Shading::premultiplied(shownColor()), Shading::vector(0.5, 0.5, perUnit, perUnit)},
          _mask};
}

void Icon::paintInSoftware(QPainter& painter) const {
  auto tinted = _mask;
  tint(tinted, shownColor());
  painter.drawImage(area(), tinted);
}
