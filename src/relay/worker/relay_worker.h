#pragma once

#include "relay/worker/download_job.h"
#include "relay/worker/relay_server.h"

#include <QSet>

/// The relay's side on its own thread: the stored pieces, the one download and the server. Download
/// and server never use the provider at the same time, and the server wins. It lives until the
/// process ends.
class RelayWorker {
public:
  /// How long a provider may go on counting a connection that was closed.
  static constexpr Millis releaseGrace = 2s;

  /// Called on the worker's thread.
  struct Events {
    /// After every change; while bytes arrive, at most twice a second.
    std::function<void(QList<StoredTitle>)> stored;
    std::function<void(double bytesPerSecond)> gapSpeed;
  };

  explicit RelayWorker(Events events);

  /// Replaces the download by one for the first hole in these bytes; false when there is none.
  bool plan(const QString& url, qint64 from, qint64 most, const QString& folder);
  /// Runs the planned download, and answers whether it was cut.
  QCoro::Task<bool> download();
  void stop();

  /// Until `lineFreeAt` the provider may still count another stream of ours.
  void willPlay(const QString& url, Millis lineFreeAt);
  void keepOnly(const QSet<QString>& keep);
  /// Drops the least recently used titles, but never a wanted one or the download's.
  void trimTo(qint64 most, const QSet<QString>& wanted);
  /// Leaves the download's title alone.
  void dropOutside(const QString& url, const QList<ByteSpan>& wanted);

private:
  bool isDownloading(const QString& url) const { return _job && _job->url() == url; }
  Millis freeLine();
  void tellStored();

  const Events _events;
  PieceStore _store;
  RelayServer _server;
  std::shared_ptr<DownloadJob> _job;
  bool _jobHasLine = false;
  Millis _lineFreeAt{};
  Millis _toldAt{};
};
