#pragma once

#include "backdrop/stretched_image.h"

/// What lies on a backdrop so that texts can be read: dense on the left and at the bottom.
class BakedVeil : public StretchedImage {
  Q_OBJECT
  QML_ELEMENT
  /// The denser veils of the films and series sections.
  Q_PROPERTY(bool catalog MEMBER _catalog NOTIFY catalogChanged FINAL)

public:
  explicit BakedVeil(QQuickItem* parent = nullptr);

signals:
  void catalogChanged();

private:
  [[nodiscard]] QImage make() const override;

  bool _catalog = false;
};
