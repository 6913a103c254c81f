#pragma once

#include "base/waiting.h"
#include "ui/pictures/picture_downloads.h"
#include "ui/pictures/picture_key.h"

#include <QCache>
#include <QImage>
#include <QObject>
#include <QThreadPool>

#include <memory>

/// A picture on its way, or arrived. Who holds it wants it: when the last holder lets go of one
/// that still loads, it is given up.
class Picture : public QObject {
  Q_OBJECT

public:
  enum State { Loading, Ready, Failed };

  State state = Loading;
  QImage image;
  /// It failed for a reason that may pass: no network, a time-out, a busy server, a router's page.
  bool mayReturn = false;

signals:
  void settled();
};

/// The one way of a picture from an address to memory: disk, network and decoding, all off the
/// interface thread. It keeps the pictures that were wanted last, 500 or 256 MiB at most.
/// Interface thread only.
class Pictures : public QObject {
public:
  /// It lives as long as the application object.
  static Pictures& get();
  ~Pictures() override;

  /// Ready at once when it is in memory. A failure isn't kept: asking again tries again.
  std::shared_ptr<Picture> want(const PictureKey& key);
  /// Wants the picture until it is in memory or has failed.
  QCoro::Task<> warm(PictureKey key);
  /// Takes it out of memory; whoever shows it keeps it.
  void evict(const PictureKey& key);
  void evictAll() { _recent.clear(); }

private:
  using Wanted = std::weak_ptr<Picture>;

  Pictures();
  void readStored(const PictureKey& key, const Wanted& wanted);
  void download(const PictureKey& key, const Wanted& wanted);
  void decodeAndStore(const PictureKey& key, const Wanted& wanted, const QByteArray& bytes);
  void settleSoon(const PictureKey& key, const Wanted& wanted, const QImage& image,
                  bool mayReturn = false);
  void keep(const PictureKey& key, const std::shared_ptr<Picture>& picture);

  QHash<PictureKey, Wanted> _known;
  QCache<PictureKey, std::shared_ptr<Picture>> _recent;
  PictureDownloads _downloads;
  /// Its threads only ask `expired()`: a `lock()` could destroy a picture on the wrong thread.
  QThreadPool _pool;
};
