#pragma once

#include "backdrop/stretched_image.h"

class Picture;

/// A cover stretched and blurred until only its colours are left: the backdrop of a title that has
/// none. A title without a cover gets the colours of its `Plate`.
class Wash : public StretchedImage {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString cover MEMBER _cover NOTIFY coverChanged FINAL)
  /// The title, as its card shows it.
  Q_PROPERTY(QString name MEMBER _name NOTIFY nameChanged FINAL)

public:
  explicit Wash(QQuickItem* parent = nullptr);

signals:
  void coverChanged();
  void nameChanged();

private:
  void load();
  void onSettled();
  QImage make() const override;

  QString _cover;
  QString _name;
  std::shared_ptr<Picture> _picture;
};
