#pragma once

#include "base/limiter.h"
#include "base/result.h"
#include "ui/pictures/picture_key.h"

#include <QHash>

#include <map>
#include <vector>

/// Fetches pictures, at most six at a time from one host and the newest first: those are the ones
/// on the screen. What waits and is no longer wanted is skipped; what has begun is finished, since
/// an abort would cost the connection. Interface thread only.
class PictureDownloads {
public:
  struct Order {
    PictureKey key;
    std::function<bool()> isWanted;
    std::function<void(const Result<QByteArray>&)> deliver;
  };

  /// Orders for one address share one download.
  void add(Order order);

private:
  struct Download {
    std::vector<Order> orders;
    bool hasBegun = false;
  };

  bool isStillToBegin(const QString& address);
  QCoro::Task<> download(PictureKey key);

  QHash<QString, Download> _downloads; ///< by address
  std::map<QString, Limiter> _hosts;
  Turn _life;
};
