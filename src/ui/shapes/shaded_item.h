#pragma once

#include <QImage>
#include <QQuickItem>
#include <QVector4D>

#include <array>

class QPainter;

/// What one of the fragment shaders in "shaders" needs to draw an item.
struct Shading {
  enum Program { Picture, Glow, Shade, Arc };

  Program program = Picture;
  std::array<QVector4D, 12> values{}; ///< their meaning is the shader's
  QImage picture;

  static QVector4D premultiplied(const QColor& color);
  static QVector4D vector(qreal x, qreal y = 0, qreal z = 0, qreal w = 0);
};

/// An item that is one quad under one of a few shared shaders: smooth at any size, with round
/// corners and without a layer. The software scene graph knows no shaders, so there the item is
/// painted into a picture instead.
class ShadedItem : public QQuickItem {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(qreal radius MEMBER _radius NOTIFY radiusChanged FINAL)

signals:
  void radiusChanged();

protected:
  explicit ShadedItem(QQuickItem* parent);

  /// Calls `refresh` whenever a property that the subclass declares changes. For its constructor.
  void refreshOnChanges();
  Q_INVOKABLE virtual void refresh() { update(); }

  // These four are called on the render thread, while the interface thread waits.
  /// Where the item draws; empty when there is nothing to draw.
  virtual QRectF area() const { return boundingRect(); }
  /// The box whose corners are round. The shaders measure from its centre.
  virtual QRectF box() const { return boundingRect(); }
  virtual Shading shading() const = 0;
  virtual void paintInSoftware(QPainter& painter) const = 0;

  qreal radius() const { return _radius; }
  qreal pixelRatio() const;
  /// Fills `rect` with corners of `corner`.
  static void fillRounded(QPainter& painter, const QRectF& rect, qreal corner, const QBrush& brush);

  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

private:
  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) final;
  QSGNode* paintedNode(QSGNode* old, const QRectF& drawn) const;

  qreal _radius = 0;
};
