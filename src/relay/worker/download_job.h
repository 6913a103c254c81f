#pragma once

#include "relay/worker/piece_store.h"
#include "relay/worker/upstream.h"

#include <QFile>

/// Fetches one hole of a file into a new piece. What has arrived stays, however it ends.
class DownloadJob {
public:
  DownloadJob(std::shared_ptr<PieceSet> set, ByteSpan hole, const QString& folder);

  const QString& url() const { return _set->url; }
  /// Answers whether it was cut: ended by the provider or the disk, after some of the hole but
  /// before all of it. `progress` is called after every write, and never after `cancel`.
  QCoro::Task<bool> run(std::function<void()> progress);
  /// Closes connection and file at once.
  void cancel();

private:
  bool accept(const HttpHead& head);
  bool append(QByteArrayView bytes);
  qint64 missing() const { return std::min(_hole.end, *_set->total) - _hole.from - _written; }

  const std::shared_ptr<PieceSet> _set;
  const ByteSpan _hole;
  Upstream _upstream{20s};
  QFile _file;
  qint64 _written = 0;
};
