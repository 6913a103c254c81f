/*
 * Cuts the middle square out of a picture file, scales it to 256 by 256 pixels and uploads it as a
 * PNG under the account's token. The decoding runs in the background and hands back bytes; an
 * empty array stands for a failure there and becomes `Unreadable`, while a failed upload becomes
 * `Unreachable`.
 */
#include "account/own_picture.h"

#include "account/user_account.h"
#include "backend/backend.h"
#include "base/worker.h"

#include <QBuffer>
#include <QImageReader>

namespace {

QByteArray smallSquarePng(const QString& path) {
  constexpr int side = 256;
  QImageReader reader(path);
  // Turns the photo as its orientation tag says, since the PNG made below no longer carries that
  // tag.
  reader.setAutoTransform(true);
  // A phone's photo would take hundreds of megabytes, which the reader refuses.
  const QSize whole = reader.size();
  // Expanding brings the shorter side to 512, so 4000 × 2000 is decoded at 1024 × 512. That leaves
  // twice the final size for the smooth scaling; a smaller picture is read as it is.
  const QSize enough = whole.scaled(2 * side, 2 * side, Qt::KeepAspectRatioByExpanding);
  if (whole.width() > enough.width()) reader.setScaledSize(enough);
  const QImage photo = reader.read();
  if (photo.isNull()) return {};
  const int edge = std::min(photo.width(), photo.height());
  const QImage square =
      photo.copy((photo.width() - edge) / 2, (photo.height() - edge) / 2, edge, edge)
          .scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
          .convertToFormat(QImage::Format_ARGB32);
  // The bare pixels: a photo's texts may tell where it was taken.
  const QImage pixels(square.constBits(), side, side, square.format());
  QByteArray png;
  QBuffer buffer(&png);
  return pixels.save(&buffer, "PNG") ? png : QByteArray();
}

} // namespace

QCoro::Task<Result<QString>> uploadOwnPicture(QString path) {
  const QByteArray png = co_await inBackground([path] { return smallSquarePng(path); });
  if (png.isEmpty()) co_return Failure(Failure::Unreadable, "not a picture");
  const auto address = co_await Backend::uploadAvatar(UserAccount::get().token(), png);
  if (!address) co_return Failure(Failure::Unreachable, "the picture wasn't taken");
  co_return *address;
}
