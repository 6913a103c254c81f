#pragma once

#include "relay/stored_title.h"

#include <map>
#include <memory>
#include <vector>

/// The pieces of one provider file that lie on the disk, each in a file of its own.
struct PieceSet {
  struct Piece {
    QString path;
    qint64 bytes = 0;
  };

  const QString url;
  const QString token; ///< its name on the relay's server, which nobody can guess
  std::optional<qint64> total;
  QByteArray mime = "application/octet-stream";
  bool refused = false;
  std::map<qint64, Piece> pieces; ///< by their first byte; none is empty

  StoredTitle view() const;
  std::optional<ByteSpan> pieceAt(qint64 position) const;
  std::optional<qint64> nextPieceAfter(qint64 position) const;
  /// What a download of `most` bytes at `from` has to fetch: from the first byte that is missing,
  /// and no further than the next piece. None when that is not worth a connection.
  std::optional<ByteSpan> firstHole(qint64 from, qint64 most) const;
  /// Cuts the piece that begins at `from` down, and deletes it when nothing is left.
  void shorten(qint64 from, qint64 bytes);
  void dropOutside(const QList<ByteSpan>& wanted);
};

/// All that the relay holds. It is known in memory only: an earlier run's files are never read.
class PieceStore {
public:
  using Sets = std::vector<std::shared_ptr<PieceSet>>;

  /// The least recently used first.
  const Sets& all() const { return _sets; }
  std::shared_ptr<PieceSet> byUrl(const QString& url) const;
  std::shared_ptr<PieceSet> byToken(const QString& token) const;
  qint64 bytes() const;

  /// Makes it the most recently used, and an empty one when there is none.
  std::shared_ptr<PieceSet> use(const QString& url);
  void drop(const QString& url);

private:
  Sets _sets;
};
