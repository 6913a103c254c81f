#pragma once

#include "backdrop/stretched_image.h"

/// What lies on a backdrop so that texts can be read: dense on the left and at the bottom.
class BakedVeil : public StretchedImage {
  Q_OBJECT
  QML_ELEMENT
  /// The denser veils of the films and series sections.
  Q_PROPERTY(bool catalog MEMBER _catalog NOTIFY catalogChanged FINAL)
  /// Texts run over two thirds of the width. Dark ones then need a dense veil as far as that.
  Q_PROPERTY(bool longTexts MEMBER _longTexts NOTIFY longTextsChanged FINAL)

public:
  explicit BakedVeil(QQuickItem* parent = nullptr);

signals:
  void catalogChanged();
  void longTextsChanged();

private:
  QImage make() const override;

  bool _catalog = false;
  bool _longTexts = false;
};
