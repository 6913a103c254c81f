/*
 * Paints pictures on request and keeps them encoded. answer() checks the proxy's parameters,
 * picture() looks in _encoded first, and painted() picks the painter by words in the address.
 */
#include "peers/services/pictures.h"

#include <QBuffer>
#include <QImage>

#include "peers/art/art.h"
#include "peers/services/backend.h"

namespace {

bool isLogo(const QString& address) {
  return address.contains("/logo/") ||
         (address.contains("logo") && !address.contains("/pictures/"));
}

bool isCrest(const QString& address) { return address.contains("/pictures/crest/"); }

bool isTitleLogo(const QString& address) { return address.contains("/pictures/title/"); }

QImage painted(const QString& address, int width) {
  // The file's name is what gets painted: "/pictures/poster/Blue_Hour.jpg?v=2" gives "Blue Hour".
  const auto file = address.section(u'?', 0, 0).section(u'/', -1);
  const auto name = file.left(file.lastIndexOf(u'.')).replace(u'_', u' ');
  // The first match counts, so the exact paths come before the loose words "logo", "backdrop" and
  // "wide".
  if (isTitleLogo(address)) return paintTitleLogo(name, width > 0 ? width : 800);
  if (address.contains("/pictures/face/")) return paintFace(name, width > 0 ? width : 300);
  if (isCrest(address)) return paintCrest(name, width > 0 ? width : 200);
  if (isLogo(address)) return paintLogo(name, width > 0 ? width : 320);
  if (address.contains("backdrop") || address.contains("wide")) {
    return paintBackdrop(name, width > 0 ? width : 1280);
  }
  return paintPoster(name, width > 0 ? width : 480);
}

QImage blurred(const QImage& image, int radius) {
  // Shrinking loses the detail and growing smears what is left: 480 pixels at radius 10 go through
  // 24. The radius divides, so it must not be 0.
  return image.scaledToWidth(std::max(image.width() / radius / 2, 2), Qt::SmoothTransformation)
      .scaled(image.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

} // namespace

std::optional<ServedReply> PaintedPictures::answer(const ServedRequest& request, HttpCall&) {
  const auto path = request.path();
  if (path.startsWith("/pictures/")) return picture(path, 0, 0);
  if (path != Backend::root + u"/img"_qs) return std::nullopt;

  if (!Backend::admits(request)) return ServedReply::empty(403);
  const auto address = request.query("u");
  const int width = request.query("w").toInt();
  const int blur = request.query("blur").toInt();
  // A missing width reads as 0 and is refused here, for picture() takes 0 as the painter's own
  // width.
  if (!address.startsWith("http") || width < 1 || width > 3840 || blur < 0 || blur > 64) {
    return ServedReply::empty(400);
  }
  return picture(QString::fromUtf8(QByteArray::fromPercentEncoding(address.toUtf8())), width, blur);
}

ServedReply PaintedPictures::picture(const QString& address, int width, int blur) {
  if (address.contains("missing", Qt::CaseInsensitive)) return ServedReply::empty(404);
  const bool png = isLogo(address) || isTitleLogo(address) || isCrest(address);
  const QByteArray type = png ? "image/png" : "image/jpeg";
  // The address is added after arg(), which would take a "%1" in it for a place marker.
  const auto key = u"%1 %2 "_qs.arg(width).arg(blur) + address;
  if (const auto* known = _encoded.object(key)) return ServedReply::of(type, *known);

  const auto image = painted(address, width);
  QByteArray bytes;
  QBuffer buffer(&bytes);
  (blur > 0 ? blurred(image, blur) : image).save(&buffer, png ? "PNG" : "JPEG", png ? -1 : 88);
  // The cost is in bytes. The cache may delete an entry as soon as it gets it, so the reply is
  // made from the local copy.
  _encoded.insert(key, new QByteArray(bytes), bytes.size());
  return ServedReply::of(type, bytes);
}
