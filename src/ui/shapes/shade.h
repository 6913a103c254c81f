#pragma once

#include "ui/shapes/shaded_item.h"

/// A gradient that doesn't band, with round corners if it has a `radius`.
/// Colours mix premultiplied, so "transparent" is the transparent form of any colour.
class Shade : public ShadedItem {
  Q_OBJECT
  QML_ELEMENT
  /// Two to eight colours.
  Q_PROPERTY(QList<QColor> colors MEMBER _colors NOTIFY colorsChanged FINAL)
  /// Where each colour lies, 0..1; evenly spread when empty.
  Q_PROPERTY(QList<qreal> stops MEMBER _stops NOTIFY stopsChanged FINAL)
  /// Start and end in shares of the item's size; from top to bottom unless set.
  Q_PROPERTY(QPointF from MEMBER _from NOTIFY fromChanged FINAL)
  Q_PROPERTY(QPointF to MEMBER _to NOTIFY toChanged FINAL)
  /// Above 0 the gradient is a circle around `from`, of this many times the shorter side.
  Q_PROPERTY(qreal reach MEMBER _reach NOTIFY reachChanged FINAL)

public:
  explicit Shade(QQuickItem* parent = nullptr);

signals:
  void colorsChanged();
  void stopsChanged();
  void fromChanged();
  void toChanged();
  void reachChanged();

private:
  QRectF area() const override;
  Shading shading() const override;
  void paintInSoftware(QPainter& painter) const override;
  qreal stopAt(qsizetype index) const;
  QPointF place(QPointF share) const;
  qreal reachInUnits() const;

  QList<QColor> _colors;
  QList<qreal> _stops;
  QPointF _from{0.5, 0};
  QPointF _to{0.5, 1};
  qreal _reach = 0;
};
