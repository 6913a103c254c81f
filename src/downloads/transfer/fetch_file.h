#pragma once

#include "base/http.h"
#include "downloads/transfer/fetch_end.h"

/// No message that a provider sends as a video is larger.
inline constexpr qint64 largestClip = megabytes(32);

/// For so long a connection may bring nothing.
inline constexpr Millis longestSilence = 30s;

/// Where the bytes of one connection after the other go. For the fetch thread only.
class FetchFile {
public:
  struct Progress {
    qint64 received = 0;
    qint64 total = 0; ///< 0 while unknown
    /// What a recording lacks, from its beginning on; a hiccup doesn't count.
    Millis missing{};
    qint64 added = 0; ///< by all connections, without what was here before
    /// As far as can be told, the present connection brings what was asked for.
    bool isServed = false;
  };
  enum class Closed {
    Properly, ///< the server says that this was all
    Broken,   ///< or silent for too long, or no longer wanted
  };

  FetchFile() = default;
  virtual ~FetchFile() = default;
  Q_DISABLE_COPY_MOVE(FetchFile)

  /// The first byte to ask for; none when all are here, and only `end` is left to do.
  virtual std::optional<qint64> wanted() = 0;
  /// A connection has been answered, with bytes or with 416. Gives an end when it can't be used.
  virtual std::optional<FetchEnd> begin(const HttpHead& head) = 0;
  virtual std::optional<FetchEnd> take(const QByteArray& piece) = 0;
  /// No more will come from this connection.
  virtual QCoro::Task<FetchEnd> end(Closed how) = 0;

  virtual Progress progress() const = 0;
  /// Whether nobody has taken the file away.
  virtual bool isThere() const = 0;
};
