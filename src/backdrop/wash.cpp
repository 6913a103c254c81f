/*
 * Makes a 64 by 36 picture of a cover's blurred, strengthened colours, or a gradient from the name
 * where there is no cover to use. A new cover makes `load` ask for the picture, and its settling
 * invalidates the item; the base class then calls `make`, which chooses by the picture's state. A
 * new name just invalidates.
 */
#include "backdrop/wash.h"

#include "backdrop/plate.h"
#include "base/retry_round.h"
#include "ui/pictures/picture_decoding.h"
#include "ui/pictures/pictures.h"
#include "ui/theme/palette.h"
#include "ui/theme/perf.h"

#include <QGuiApplication>
#include <QPainter>

namespace {

constexpr QSize washSize{64, 36};

void saturate(QImage& image, float factor) {
  for (int y = 0; y < image.height(); ++y) {
    auto* const line = reinterpret_cast<QRgb*>(image.scanLine(y));
    for (QRgb& pixel : std::span(line, image.width())) {
      // Moves each part away from the pixel's grey: with grey 100 and factor 1.5, 140 becomes 160
      // and 80 becomes 70.
      const int grey = qGray(pixel);
      const auto raised = [&](int part) {
        return std::clamp(grey + int(float(part - grey) * factor), 0, 255);
      };
      pixel = qRgb(raised(qRed(pixel)), raised(qGreen(pixel)), raised(qBlue(pixel)));
    }
  }
}

QImage washOf(const QImage& cover) {
  const auto small = cover.scaled(washSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  // `saturate` reads the lines as `QRgb`, so the format must have 32 bits a pixel.
  auto wash = blurred(small, 4).convertToFormat(QImage::Format_RGB32);
  saturate(wash, 1.5F);
  return wash;
}

QImage washOfPlate(const QString& name) {
  QImage wash(washSize, QImage::Format_RGB32);
  QLinearGradient gradient(washSize.width(), 0, washSize.width() / 2.0, washSize.height());
  gradient.setStops({{0, Plate::top(name).lighter(130)}, {1, Plate::bottom(name)}});
  QPainter(&wash).fillRect(wash.rect(), gradient);
  return wash;
}

} // namespace

Wash::Wash(QQuickItem* parent) : StretchedImage(parent) {
  connect(this, &Wash::coverChanged, this, &Wash::load);
  connect(this, &Wash::nameChanged, this, &Wash::invalidate);
}

void Wash::load() {
  // The old picture may settle later, and must not call `onSettled` for the new one.
  if (_picture) std::exchange(_picture, nullptr)->disconnect(this);
  invalidate();
  if (_cover.isEmpty()) return;
  // As a poster card asks for it: mostly it is in memory.
  const PictureWish wish{.url = _cover,
                         .width = Perf::reduced() ? 120.0 : 160.0,
                         .pixelRatio = qGuiApp->devicePixelRatio()};
  _picture = Pictures::get().want(wish.key());
  connect(_picture.get(), &Picture::settled, this, &Wash::onSettled);
}

void Wash::onSettled() {
  invalidate();
  if (!_picture->mayReturn) return;
  onNextRetry(this, [this] {
    // By then the cover may have changed or gone, so the present picture is asked, not the one
    // that failed.
    if (_picture && _picture->mayReturn) load();
  });
}

QImage Wash::make() const {
  const auto state = _picture ? _picture->state : Picture::Failed;
  // No picture counts as failed and gets the plate. While one loads, the null image leaves the
  // item without an area.
  if (state == Picture::Loading || (state == Picture::Failed && _name.isEmpty())) return {};
  auto wash = state == Picture::Ready ? washOf(_picture->image) : washOfPlate(_name);
  QPainter(&wash).fillRect(wash.rect(), C::veil(0.35));
  return wash;
}
