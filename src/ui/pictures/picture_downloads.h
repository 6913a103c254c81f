#pragma once

#include "base/turn.h"
#include "ui/pictures/picture_key.h"

#include <QHash>

#include <functional>
#include <vector>

/// Fetches pictures, at most six at a time from one host and the newest first: those are the ones
/// on the screen. What waits and is no longer wanted is skipped; what has begun is finished, since
/// an abort would cost the connection. Interface thread only.
class PictureDownloads {
public:
  struct Order {
    PictureKey key;
    std::function<bool()> isWanted;
    /// Gets no bytes when the download failed.
    std::function<void(const QByteArray&)> deliver;
  };

  /// Orders for one address share one download.
  void add(Order order);

private:
  struct Host {
    std::vector<Order> waiting;
    QHash<QString, std::vector<Order>> running; ///< by address
  };

  void startWaiting(const QString& hostName);
  void download(const QString& hostName, const PictureKey& key);

  QHash<QString, Host> _hosts;
  Turn _life;
};
