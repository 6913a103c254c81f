#pragma once

#include "ui/shapes/shaded_item.h"

/// A tiny picture without shapes, spread over the whole item and dithered: one cheap quad in the
/// place of a blur or of several gradients.
class StretchedImage : public ShadedItem {
  Q_OBJECT
  QML_ANONYMOUS

protected:
  explicit StretchedImage(QQuickItem* parent);

  /// Called at most once a frame, after `invalidate` or a change of the palette.
  virtual QImage make() const = 0;
  void invalidate();

private:
  void updatePolish() override;
  QRectF area() const override { return _image.isNull() ? QRectF() : boundingRect(); }
  Shading shading() const override;
  void paintInSoftware(QPainter& painter) const override;

  QImage _image;
};
