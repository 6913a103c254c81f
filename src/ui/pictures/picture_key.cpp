/*
 * Decides which address is asked for a picture, and at which width and blur. Both kinds of key go
 * through `proxiedUrl`, and an address that comes back changed means that the proxy serves it.
 */
#include "ui/pictures/picture_key.h"

#include "base/address.h"
#include "base/endpoints.h"
#include "base/secrets.h"
#include "ui/theme/perf.h"

#include <algorithm>

namespace {

int bucketOf(int pixelWidth) {
  for (const int bucket : {120, 200, 320, 480})
    if (pixelWidth <= bucket) return bucket;
  return 640;
}

QString withBlur(const QString& proxied, int strength) {
  return proxied + u"&blur="_qs + QString::number(strength);
}

} // namespace

QString proxiedUrl(const QString& url, int pixelWidth, int bucket) {
  const auto backend = Endpoints::get().backend;
  if (backend.isEmpty() || !Address::isHttp(url) || url.startsWith(backend + u'/')) return url;
  if (Secrets::masked(url) != url) return url; // the proxy must not learn a provider's login
  // One `arg` call fills all places at once, so a percent sign in the encoded address is not taken
  // for a place.
  return u"%1/img?w=%2&u=%3"_qs.arg(
      backend, QString::number(bucket > 0 ? bucket : bucketOf(pixelWidth)), Address::encoded(url));
}

PictureKey PictureWish::key() const {
  PictureKey key{.width = qRound(width * pixelRatio)};
  key.address = proxiedUrl(url, key.width, bucket);
  key.proxied = key.address != url;
  if (blur <= 0) return key;

  if (key.proxied) {
    // Scales the blur from the window to the proxy's picture: 24 in a window of 960, for a key 300
    // wide (bucket 320), gives 24 * 320 / 960 = 8.
    const auto strength = blur * bucketOf(key.width) / (windowWidth > 0 ? windowWidth : 960);
    key.address = withBlur(key.address, std::clamp(qRound(strength), 1, 64));
  } else if (!Perf::reduced()) {
    // At least 1, since 0 would mean no blur.
    key.blur = std::max(qRound(blur * pixelRatio), 1);
  }
  return key;
}

PictureKey PictureWish::previewKey() const {
  const auto small = proxiedUrl(url, 120);
  if (small == url || blur > 0 || qRound(width * pixelRatio) < 150 || Perf::reduced()) return {};
  return {.address = withBlur(small, 6), .width = 48, .proxied = true};
}
