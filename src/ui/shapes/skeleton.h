#pragma once

#include "ui/shapes/shaded_item.h"

#include <memory>

class QVariantAnimation;

/// A box in the place of something that still loads. One faint band of light crosses all skeletons
/// of the window together; with reduced effects they are plain.
class Skeleton : public ShadedItem {
  Q_OBJECT
  QML_ELEMENT

public:
  explicit Skeleton(QQuickItem* parent = nullptr);

private:
  Shading shading() const override;
  void paintInSoftware(QPainter& painter) const override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;
  void followSweep(const QQuickWindow* shownIn);

  std::shared_ptr<QVariantAnimation> _sweep; ///< runs while any skeleton holds it
};
