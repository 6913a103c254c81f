#pragma once

#include "ui/shapes/shaded_item.h"

/// The glow or shadow of a rounded box: give it the box's place, size and `radius`.
/// It costs one quad, and with reduced effects it draws nothing.
class Glow : public ShadedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor color MEMBER _color NOTIFY colorChanged FINAL)
  /// The blur radius: about how far the light reaches.
  Q_PROPERTY(qreal blur MEMBER _blur NOTIFY blurChanged FINAL)
  Q_PROPERTY(qreal spread MEMBER _spread NOTIFY spreadChanged FINAL)
  Q_PROPERTY(qreal offsetY MEMBER _offsetY NOTIFY offsetYChanged FINAL)
  /// Also lies under the box. Without it, a translucent box keeps its own colour.
  Q_PROPERTY(bool solid MEMBER _solid NOTIFY solidChanged FINAL)

public:
  explicit Glow(QQuickItem* parent = nullptr);

signals:
  void colorChanged();
  void blurChanged();
  void spreadChanged();
  void offsetYChanged();
  void solidChanged();

private:
  QRectF area() const override;
  Shading shading() const override;
  void paintInSoftware(QPainter& painter) const override;
  qreal sigma() const;
  QRectF litBox() const;

  QColor _color = Qt::black;
  qreal _blur = 16;
  qreal _spread = 0;
  qreal _offsetY = 0;
  bool _solid = false;
};
