#pragma once

#include "ui/shapes/shaded_item.h"

/// A pictogram of "assets/icons" in any colour; `tools/add-icon` adds more.
/// All icons of one name and size share one texture.
class Icon : public ShadedItem {
  Q_OBJECT
  QML_ELEMENT
  /// Its name in Material Symbols; "-fill" at the end does what `filled` does. May be empty.
  Q_PROPERTY(QString name MEMBER _name NOTIFY nameChanged FINAL)
  Q_PROPERTY(qreal size MEMBER _size NOTIFY sizeChanged FINAL)
  /// The colour of texts unless set.
  Q_PROPERTY(QColor color MEMBER _color NOTIFY colorChanged FINAL)
  Q_PROPERTY(bool filled MEMBER _filled NOTIFY filledChanged FINAL)

public:
  explicit Icon(QQuickItem* parent = nullptr);

signals:
  void nameChanged();
  void sizeChanged();
  void colorChanged();
  void filledChanged();

private:
  QRectF area() const override;
  Shading shading() const override;
  void paintInSoftware(QPainter& painter) const override;
  QRectF box() const override { return area(); }
  void refresh() override;
  void updatePolish() override;
  QColor shownColor() const;

  QString _name;
  qreal _size = 24;
  QColor _color;
  bool _filled = false;
  QImage _mask;
};
