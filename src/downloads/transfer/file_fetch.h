#pragma once

#include "base/http.h"

#include <atomic>

class QFile;

/// How a connection has ended.
struct FetchEnd {
  enum Kind {
    Whole,
    Truncated,     ///< cut, or silent for too long
    Empty,         ///< nothing came, or a message in place of the file
    RangeMismatch, ///< the answer didn't fit the partial file, which is deleted
    Status,        ///< see `status`
    Unreachable,
    NoLink, ///< the provider gave no address
    Playlist,
    DiskFull,
    Unwritable,
    Cancelled,
  };
  Kind kind = Cancelled;
  int status = 0;

  /// The file came, but not to its end.
  bool isCut() const { return kind == Truncated || kind == RangeMismatch; }
  /// The provider is away or busy. A portal that is gives no link.
  bool isAway() const {
    return kind == Empty || kind == Unreachable || kind == NoLink ||
           (kind == Status && (status == 429 || status >= 500));
  }
  bool isRefusal() const { return kind == Status && (status == 403 || status == 404); }
  /// One sentence for the user.
  QString text() const;
};

/// One connection that fills a file. It reads and writes on a thread of its own; its public
/// functions are for the interface thread. The file is touched only once real bytes have come.
class FileFetch : public std::enable_shared_from_this<FileFetch> {
public:
  enum class Mode {
    Resume,  ///< asks for what the file lacks
    Rewrite, ///< the file's bytes are of another address
    Live,    ///< no range, no length, always appended; a clip that refuses the channel is left out
  };
  struct Order {
    QString url;
    QString path;
    Mode mode = Mode::Resume;
    /// What an earlier answer has said; 0 when none has.
    qint64 knownTotal = 0;
  };
  struct Progress {
    qint64 received = 0;
    qint64 total = 0;
  };

  /// `onServed` is called when the first bytes are written, before the end. A live stream is then
  /// known to be no refusal.
  [[nodiscard]] static std::shared_ptr<FileFetch> start(Order order,
                                                        std::function<void()> onServed);
  /// After the fetches that have ended, and before those that start later.
  static void discard(const QString& path);

  /// Comes when connection and file are closed.
  Pending<FetchEnd> ended() const { return _ended; }
  void abort();
  Progress progress() const { return {_received, _total}; }

private:
  FileFetch(Order order, std::function<void()> onServed)
      : _order(std::move(order)), _onServed(std::move(onServed)) {}

  QCoro::Task<FetchEnd> run();
  QCoro::Task<FetchEnd> receive(HttpStream& stream, Progress from);
  FetchEnd mismatch() const;

  const Order _order;
  const std::function<void()> _onServed;
  const Pending<FetchEnd> _ended;
  std::atomic<qint64> _received = 0;
  std::atomic<qint64> _total = 0;
  HttpStream* _stream = nullptr; ///< the worker's
};
