/*
 * Measures what a title's pieces hold.
 */
#include "relay/stored_title.h"

qint64 StoredTitle::bytes() const {
  qint64 sum = 0;
  for (const ByteSpan& piece : pieces) sum += piece.length();
  return sum;
}

// One pass is enough since the pieces ascend: 0-1, 1-3 and 3-4 MiB reach 4 MiB from byte 100.
qint64 StoredTitle::coveredFrom(qint64 position) const {
  qint64 reached = position;
  for (const ByteSpan& piece : pieces)
    if (piece.from <= reached) reached = std::max(reached, piece.end);
  return reached - position;
}
