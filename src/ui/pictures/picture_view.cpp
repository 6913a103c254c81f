/*
 * Shows one picture, which it shares with others through `Pictures`. Every polish builds a key
 * from the properties and asks for the picture if the key is new. A picture that is still loading
 * reports to `onSettled`; one that has settled goes to `takePicture`, which copies its image to
 * `_shown`, the one that both ways of painting draw. While the page rests, the picture is let go.
 */
#include "ui/pictures/picture_view.h"

#include "base/retry_round.h"
#include "ui/pages/page.h"
#include "ui/pictures/pictures.h"

#include <QPainter>
#include <QQuickWindow>

PictureView::PictureView(QQuickItem* parent) : ShadedItem(parent) {
  refreshOnChanges();
  polish();
}

void PictureView::updatePolish() {
  update();
  if (const auto* page = Page::of(this); page && page->isResting()) return letGo();
  // Only another source clears the image at once. After a change of size or blur the old one stays
  // until the new one has settled.
  if (std::exchange(_shownSource, _source) != _source) _shown = {};
  const PictureWish wish{.url = _source,
                         .width = _pictureWidth > 0 ? _pictureWidth : width(),
                         .bucket = _bucket,
                         .blur = _blur,
                         .pixelRatio = pixelRatio(),
                         .windowWidth = window() ? window()->width() : 0};
  const auto key = _preview ? wish.previewKey() : wish.key();
  // A missing preview gives the same empty key that `_key` starts with; the second test lets it
  // still become `Failed`.
  if (key != _key || _status == Unasked) ask(key);
}

/// The status stays, so that nothing is put in the picture's place.
void PictureView::letGo() {
  if (_picture) std::exchange(_picture, nullptr)->disconnect(this);
  // The empty key makes the first polish after the rest ask again.
  _key = {};
  _shown = {};
}

void PictureView::ask(const PictureKey& key) {
  if (_picture) std::exchange(_picture, nullptr)->disconnect(this);
  _key = key;
  if (key.address.isEmpty() || key.width <= 0) {
    _shown = {};
    // Without a width the layout may not be done yet, so the view stays `Unasked` and the next
    // polish tries again.
    setStatus(key.address.isEmpty() ? Failed : Unasked);
    return;
  }
  _picture = Pictures::get().want(key);
  if (_picture->state != Picture::Loading) return takePicture();

  connect(_picture.get(), &Picture::settled, this, &PictureView::onSettled);
  setStatus(_shown.isNull() ? Loading : Ready);
}

void PictureView::onSettled() {
  const auto settled = _picture;
  const auto stillWanted = [&] {
    updatePolish(); // the source may have changed since the last frame
    return _picture == settled;
  };
  // `updatePolish` and the listeners of the signals below may each put another picture in place,
  // which `ask` has then dealt with already. Hence the test before and after, and `settled`, which
  // keeps the old picture alive meanwhile.
  if (!stillWanted()) return;
  if (isLoading() && settled->state == Picture::Ready) emit arrived();
  if (isLoading() && settled->state == Picture::Failed)
    emit loadFailed(QString(_source), settled->mayReturn);
  if (stillWanted()) takePicture();
}

void PictureView::takePicture() {
  if (_picture->state == Picture::Ready) _shown = _picture->image;
  if (_picture->mayReturn)
    onNextRetry(this, [this, failed = std::weak_ptr(_picture)] {
      // By now the view may show something else. The first test matters when both are gone, as an
      // expired `failed` would equal an empty `_picture`.
      if (_picture && failed.lock() == _picture) retry();
    });
  setStatus(_shown.isNull() ? Failed : Ready);
  update();
}

/// What stands in for the picture stays meanwhile.
void PictureView::retry() {
  _picture = Pictures::get().want(_key);
  if (_picture->state != Picture::Loading) return takePicture();
  connect(_picture.get(), &Picture::settled, this, &PictureView::onSettled);
}

void PictureView::setStatus(Status status) {
  if (std::exchange(_status, status) != status) emit statusChanged();
}

/// Where the whole picture lies, in the item's coordinates.
QRectF PictureView::placed() const {
  const auto fit = _whole ? Qt::KeepAspectRatio : Qt::KeepAspectRatioByExpanding;
  const auto scaled = QSizeF(_shown.size()).scaled(size(), fit);
  // Negative where the picture is cropped. A square picture in an item of 200 x 100 grows to 200 x
  // 200; the spare height is -100, and an alignment of 0.5 puts the top at -50.
  const auto spare = size() - scaled;
  return {QPointF(spare.width() * _alignment.x(), spare.height() * _alignment.y()), scaled};
}

QRectF PictureView::area() const { return _shown.isNull() ? QRectF() : placed() & boundingRect(); }

Shading PictureView::shading() const {
  const auto all = placed();
  // Given as a fraction of the whole picture: in the cropped example (100, 100) of 200 x 200, so
  // 0.5 and 0.5.
  const auto centre = area().center() - all.topLeft();
  return {Shading::Picture,
          {Shading::premultiplied(Qt::white),
           Shading::vector(centre.x() / all.width(), centre.y() / all.height(), 1 / all.width(),
                           1 / all.height())},
          _shown};
}

void PictureView::paintInSoftware(QPainter& painter) const {
  fillRounded(painter, area(), radius(), Qt::black);
  // The black shape is only a mask: `SourceIn` keeps the picture where it was painted, which
  // rounds the corners.
  painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
  painter.drawImage(placed(), _shown);
}
