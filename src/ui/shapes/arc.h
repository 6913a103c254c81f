#pragma once

#include "ui/shapes/shaded_item.h"

/// A part of a ring with round ends, clockwise from the top.
class Arc : public ShadedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QColor color MEMBER _color NOTIFY colorChanged FINAL)
  Q_PROPERTY(qreal thickness MEMBER _thickness NOTIFY thicknessChanged FINAL)
  /// How much of the whole ring, 0..1.
  Q_PROPERTY(qreal value MEMBER _value NOTIFY valueChanged FINAL)

public:
  explicit Arc(QQuickItem* parent = nullptr);

signals:
  void colorChanged();
  void thicknessChanged();
  void valueChanged();

private:
  QRectF area() const override;
  Shading shading() const override;
  void paintInSoftware(QPainter& painter) const override;
  qreal ringRadius() const;

  QColor _color = Qt::white;
  qreal _thickness = 3;
  qreal _value = 1;
};
