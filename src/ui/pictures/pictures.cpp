/*
 * Takes a wanted picture from its address to a decoded image. `want` hands out a shared `Picture`
 * at once and starts `readStored` on the pool; if that yields no image, a web address goes on
 * through `download` and `decodeAndStore`. Results, good or bad, return to the interface thread
 * through `settleSoon`. Tasks carry weak pointers, so loading alone keeps no picture alive.
 * `_known` finds pictures that still live, while `_recent` keeps ready ones alive.
 */
#include "ui/pictures/pictures.h"

#include "base/address.h"
#include "base/charset.h"
#include "base/files.h"
#include "ui/pictures/picture_decoding.h"
#include "ui/pictures/picture_files.h"

#include <QCoreApplication>
#include <QThread>

#include <algorithm>

namespace {

constexpr qsizetype mostBytes = qsizetype(256) << 20;
constexpr qsizetype mostPictures = 500;

Pictures* instance = nullptr;

/// Provider text names addresses, so of this machine only the program's own pictures are read.
QByteArray storedBytes(const QString& address) {
  if (address.startsWith(u"qrc:/assets/")) return Files::read(address.sliced(3)).valueOr({});
  return Address::isHttp(address) ? PictureFiles::read(address) : QByteArray();
}

QImage decode(const PictureKey& key, const QByteArray& bytes) {
  const auto image = decodePicture(bytes, key.width);
  if (image.isNull() || key.blur == 0) return image;
  // The blur is meant for `key.width`, so it scales with the image that was really decoded: 20 at
  // a width of 400 becomes 10 on an image 200 wide.
  return blurred(image, std::max(key.blur * image.width() / key.width, 1));
}

} // namespace

Pictures& Pictures::get() {
  if (!instance) {
    instance = new Pictures;
    qAddPostRoutine([] { delete std::exchange(instance, nullptr); });
  }
  return *instance;
}

Pictures::Pictures() : _recent(mostBytes) {
  _pool.setMaxThreadCount(std::clamp(QThread::idealThreadCount() / 2, 2, 4));
  _pool.setThreadPriority(QThread::LowPriority);
  _pool.start(PictureFiles::trim);
}

Pictures::~Pictures() {
  // Tasks use `this`, so those still queued are dropped and running ones finish before the members
  // go.
  _pool.clear();
  _pool.waitForDone();
}

std::shared_ptr<Picture> Pictures::want(const PictureKey& key) {
  // A failed picture is passed over even while someone holds it, so asking again starts a new
  // load.
  if (auto picture = _known.value(key).lock(); picture && picture->state != Picture::Failed) {
    // A ready picture may have left the cache while someone held it; then it goes back in. The
    // lookup also marks it as recently used.
    if (picture->state == Picture::Ready && !_recent.object(key)) keep(key, picture);
    return picture;
  }
  // Entries outlive their pictures as expired pointers; past 2000 entries these are swept out, so
  // that they don't pile up.
  if (_known.size() > 4 * mostPictures)
    _known.removeIf([](const auto& entry) { return entry.value().expired(); });

  auto picture = std::make_shared<Picture>();
  _known.insert(key, picture);
  _pool.start([this, key, wanted = Wanted(picture)] { readStored(key, wanted); });
  return picture;
}

QCoro::Task<> Pictures::warm(PictureKey key) {
  const auto picture = want(key);
  if (picture->state != Picture::Loading) co_return;
  const Pending<> settled;
  connect(picture.get(), &Picture::settled, [settled] { settled.resolve(); });
  co_await settled;
}

void Pictures::evict(const PictureKey& key) { _recent.remove(key); }

void Pictures::readStored(const PictureKey& key, const Wanted& wanted) {
  if (wanted.expired()) return;
  const auto image = decode(key, storedBytes(key.address));
  if (image.isNull() && Address::isHttp(key.address))
    QMetaObject::invokeMethod(this, [=, this] { download(key, wanted); }, Qt::QueuedConnection);
  else
    settleSoon(key, wanted, image);
}

void Pictures::download(const PictureKey& key, const Wanted& wanted) {
  _downloads.add({.key = key,
                  .isWanted = [wanted] { return !wanted.expired(); },
                  .deliver =
                      [=, this](const Result<QByteArray>& bytes) {
                        if (!bytes) return settleSoon(key, wanted, {}, bytes.failure().isPassing());
                        _pool.start([=, this] { decodeAndStore(key, wanted, *bytes); });
                      }});
}

void Pictures::decodeAndStore(const PictureKey& key, const Wanted& wanted,
                              const QByteArray& bytes) {
  const auto image = decode(key, bytes);
  settleSoon(key, wanted, image, image.isNull() && looksLikeWebPage(bytes));
  if (image.isNull() || !isWholePicture(bytes)) return;
  constexpr int afterAllDecoding = -1;
  _pool.start([=] { PictureFiles::write(key.address, bytes); }, afterAllDecoding);
}

void Pictures::settleSoon(const PictureKey& key, const Wanted& wanted, const QImage& image,
                          bool mayReturn) {
  const auto settle = [=, this] {
    // Locked only here, on the interface thread, and held until the handlers of `settled` have
    // run.
    const auto picture = wanted.lock();
    if (!picture) return;
    picture->image = image;
    picture->mayReturn = mayReturn;
    picture->state = image.isNull() ? Picture::Failed : Picture::Ready;
    if (picture->state == Picture::Ready) keep(key, picture);
    emit picture->settled();
  };
  QMetaObject::invokeMethod(this, settle, Qt::QueuedConnection);
}

// The share is 268,435,456 / 500 = 536,870 bytes: a picture of 40,000 bytes counts as that much,
// and a 501st pushes out an older one.
void Pictures::keep(const PictureKey& key, const std::shared_ptr<Picture>& picture) {
  // No picture counts for less than its share of the bytes, so that one limit bounds both.
  const auto cost = std::max(picture->image.sizeInBytes(), mostBytes / mostPictures);
  _recent.insert(key, new std::shared_ptr(picture), cost);
}
