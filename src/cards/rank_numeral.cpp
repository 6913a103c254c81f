#include "cards/rank_numeral.h"

#include "ui/theme/ui.h"

#include <QCache>
#include <QPainter>
#include <QPainterPath>

namespace {

constexpr qreal stroke = 3;

QImage drawOutline(int rank, qreal pixelRatio) {
  QFont font(Ui::family());
  font.setPixelSize(128);
  font.setWeight(QFont::ExtraBold);
  font.setLetterSpacing(QFont::AbsoluteSpacing, rank < 10 ? -6 : -14);
  QPainterPath digits;
  digits.setFillRule(Qt::WindingFill);
  digits.addText(0, 0, font, QString::number(rank));

  const qreal margin = stroke + 1;
  const QRectF bounds = digits.boundingRect().adjusted(-margin, -margin, margin, margin);
  QImage mask((bounds.size() * pixelRatio).toSize(), QImage::Format_ARGB32_Premultiplied);
  mask.fill(Qt::transparent);
  QPainter painter(&mask);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(pixelRatio, pixelRatio);
  painter.translate(-bounds.topLeft());
  // The digits are made of overlapping shapes: only the outer half of a stroke is free of seams.
  painter.strokePath(digits,
                     QPen(Qt::white, 2 * stroke, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.setCompositionMode(QPainter::CompositionMode_Clear);
  painter.fillPath(digits, Qt::white);
  return mask;
}

} // namespace

RankNumeral::RankNumeral(QQuickItem* parent) : ShadedItem(parent) { refreshOnChanges(); }

void RankNumeral::updatePolish() {
  static QCache<std::pair<int, qreal>, QImage> masks(40);
  const std::pair key(_rank, pixelRatio());
  if (!masks.contains(key)) masks.insert(key, new QImage(drawOutline(_rank, pixelRatio())));
  _mask = *masks[key];
  setImplicitSize(_mask.width() / pixelRatio(), _mask.height() / pixelRatio());
  update();
}

Shading RankNumeral::shading() const {
  return {Shading::Picture,
          {Shading::premultiplied(_color), Shading::vector(0.5, 0.5, 1 / width(), 1 / height())},
          _mask};
}

void RankNumeral::paintInSoftware(QPainter& painter) const {
  painter.drawImage(boundingRect(), _mask);
  painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
  painter.fillRect(boundingRect(), _color);
}
