#pragma once

#include <QList>
#include <QString>
#include <optional>

constexpr qint64 MiB = 1 << 20;
constexpr qint64 GiB = 1 << 30;

/// Bytes of a file, without the one at `end`.
struct ByteSpan {
  qint64 from = 0;
  qint64 end = 0;

  qint64 length() const { return end - from; }
  bool overlaps(const ByteSpan& other) const { return from < other.end && other.from < end; }
  bool operator==(const ByteSpan&) const = default;
};

/// What the relay holds of one address.
struct StoredTitle {
  /// Less is not worth playing from, and a smaller file is an error page rather than a film.
  static constexpr qint64 leastBytes = 4 * MiB;

  QString url;
  QString localUrl;            ///< on the relay's server; empty while that doesn't serve it
  std::optional<qint64> total; ///< the file's length, once the provider has told it
  bool refused = false;        ///< the provider won't give the rest
  QList<ByteSpan> pieces;      ///< ascending; none is empty and none overlaps

  qint64 bytes() const;
  /// How many bytes from `position` on are there without a hole.
  qint64 coveredFrom(qint64 position) const;
};
