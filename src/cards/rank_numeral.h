#pragma once

#include "ui/shapes/shaded_item.h"

/// A large number as an outline. It takes its own size, and stands on its lower edge.
class RankNumeral : public ShadedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(int rank MEMBER _rank NOTIFY rankChanged FINAL)
  Q_PROPERTY(QColor color MEMBER _color NOTIFY colorChanged FINAL)

public:
  explicit RankNumeral(QQuickItem* parent = nullptr);

signals:
  void rankChanged();
  void colorChanged();

private:
  void refresh() override { polish(); }
  void updatePolish() override;
  QRectF area() const override { return _mask.isNull() ? QRectF() : boundingRect(); }
  Shading shading() const override;
  void paintInSoftware(QPainter& painter) const override;

  int _rank = 0;
  QColor _color = Qt::white;
  QImage _mask;
};
