/*
 * Keeps `_shown` behind `_address` until the next picture is decoded or six seconds have passed.
 * `setAddress` swaps at once or starts `switchTo`, and both hand the replaced address to
 * `release`.
 */
#include "backdrop/held_picture.h"

#include "base/pattern.h"
#include "ui/pictures/pictures.h"
#include "ui/theme/perf.h"

#include <QGuiApplication>

QString HeldPicture::sharp(const QString& address) {
  static const Pattern size(uR"(image\.tmdb\.org/t/p/(w\d+|original)/)");
  const Match match = size.match(address);
  if (!match) return address;
  // Only the size is replaced: ".../t/p/w500/a.jpg" becomes ".../t/p/w1280/a.jpg".
  return address.left(match.start(1)) + u"w1280"_qs + address.mid(match.end(1));
}

void HeldPicture::setAddress(const QString& address) {
  if (std::exchange(_address, address) == address) return;
  if (!_isComplete || address.isEmpty())
    release(std::exchange(_shown, address));
  else
    detach(switchTo(address));
  emit changed();
}

QCoro::Task<> HeldPicture::switchTo(QString address) {
  const auto alive = _life.now();
  co_await withTimeout(Pictures::get().warm(keyOf(address)), 6s);
  if (!alive()) co_return;
  // A newer address came during the wait. From A to B to C, the run for B drops B and leaves the
  // swap to the run for C.
  if (address != _address) co_return release(address);
  release(std::exchange(_shown, address));
  emit changed();
}

void HeldPicture::release(const QString& address) const {
  // Callers update `_shown` first, so a picture that is still shown or wanted again is kept.
  if (Perf::reduced() && !address.isEmpty() && address != _shown && address != _address)
    Pictures::get().evict(keyOf(address));
}

PictureKey HeldPicture::keyOf(const QString& address) const {
  return PictureWish{.url = address,
                     .width = _pictureWidth,
                     .bucket = _bucket,
                     .pixelRatio = qGuiApp->devicePixelRatio()}
      .key();
}
