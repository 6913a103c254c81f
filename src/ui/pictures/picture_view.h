#pragma once

#include "ui/pictures/picture_key.h"
#include "ui/shapes/shaded_item.h"

#include <memory>

class Picture;

/// Draws one picture of `Pictures`, with round corners if it has a `radius`. Screens use
/// `NetImage`. It asks at most once a frame, and shows a picture that is in memory in that same
/// frame. While its page rests it holds none.
class PictureView : public ShadedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString source MEMBER _source NOTIFY sourceChanged FINAL)
  /// The logical width to decode for; the item's own when 0. Set it where that one is animated.
  Q_PROPERTY(qreal pictureWidth MEMBER _pictureWidth NOTIFY pictureWidthChanged FINAL)
  /// A width to ask the image proxy for, in place of the nearest usual one.
  Q_PROPERTY(int bucket MEMBER _bucket NOTIFY bucketChanged FINAL)
  Q_PROPERTY(qreal blur MEMBER _blur NOTIFY blurChanged FINAL)
  /// Shows all of the picture inside the item, in place of filling the item with a part of it.
  Q_PROPERTY(bool whole MEMBER _whole NOTIFY wholeChanged FINAL)
  /// Where picture and item meet when their shapes differ: (0.5, 0) keeps the top.
  Q_PROPERTY(QPointF alignment MEMBER _alignment NOTIFY alignmentChanged FINAL)
  /// Shows the tiny blurred stand-in of the picture, if it has one.
  Q_PROPERTY(bool preview MEMBER _preview NOTIFY previewChanged FINAL)
  Q_PROPERTY(bool loading READ isLoading NOTIFY statusChanged FINAL)
  Q_PROPERTY(bool ready READ isReady NOTIFY statusChanged FINAL)
  /// Also when there is no source.
  Q_PROPERTY(bool failed READ hasFailed NOTIFY statusChanged FINAL)

public:
  explicit PictureView(QQuickItem* parent = nullptr);

  bool isLoading() const { return _status == Loading; }
  bool isReady() const { return _status == Ready; }
  bool hasFailed() const { return _status == Failed; }

signals:
  void sourceChanged();
  void pictureWidthChanged();
  void bucketChanged();
  void blurChanged();
  void wholeChanged();
  void alignmentChanged();
  void previewChanged();
  void statusChanged();
  /// The picture had to be waited for; it shows from now on. Comes just before `ready`.
  void arrived();
  /// Comes just before `failed`; a handler that sets another source keeps that from happening.
  /// A picture that `mayReturn` is asked for again from time to time, as long as it is the source.
  void loadFailed(const QString& source, bool mayReturn);

private:
  enum Status { Unasked, Loading, Ready, Failed };

  void refresh() override { polish(); }
  void updatePolish() override;
  void ask(const PictureKey& key);
  void letGo();
  void onSettled();
  void takePicture();
  void retry();
  void setStatus(Status status);

  QRectF placed() const;
  QRectF area() const override;
  QRectF box() const override { return area(); }
  Shading shading() const override;
  void paintInSoftware(QPainter& painter) const override;

  QString _source;
  qreal _pictureWidth = 0;
  int _bucket = 0;
  qreal _blur = 0;
  bool _whole = false;
  QPointF _alignment{0.5, 0.5};
  bool _preview = false;

  Status _status = Unasked;
  PictureKey _key;
  std::shared_ptr<Picture> _picture;
  QImage _shown; ///< may be another size of the same source, until the right one is there
  QString _shownSource;
};
