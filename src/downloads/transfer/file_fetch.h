#pragma once

#include "downloads/transfer/fetch_file.h"

#include <atomic>

class Worker;

/// One connection that fills a file. It reads and writes on a thread of its own; its public
/// functions are for the interface thread. The file is touched only once real bytes have come.
class FileFetch : public std::enable_shared_from_this<FileFetch> {
public:
  /// `onServed` is called when the first bytes of the stream are taken, before the end.
  [[nodiscard]] static std::shared_ptr<FileFetch>
  start(QString url, std::shared_ptr<FetchFile> file, std::function<void()> onServed);
  /// On that thread, after the fetches that have ended and before those that start later.
  static Worker& worker();

  /// Comes when the connection is closed.
  Pending<FetchEnd> ended() const { return _ended; }
  void abort();
  FetchFile::Progress progress() const { return {_received, _total, Millis(_missing)}; }

private:
  FileFetch(QString url, std::shared_ptr<FetchFile> file, std::function<void()> onServed)
      : _url(std::move(url)), _file(std::move(file)), _onServed(std::move(onServed)) {}

  QCoro::Task<FetchEnd> run();
  QCoro::Task<FetchEnd> connect(qint64 from);
  QCoro::Task<FetchEnd> receive(HttpStream& stream, QByteArray first);
  void publish();

  const QString _url;
  const std::shared_ptr<FetchFile> _file;
  const std::function<void()> _onServed;
  const Pending<FetchEnd> _ended;
  std::atomic<qint64> _received = 0;
  std::atomic<qint64> _total = 0;
  std::atomic<qint64> _missing = 0;
  HttpStream* _stream = nullptr; ///< the worker's
};
