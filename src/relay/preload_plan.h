#pragma once

#include "relay/stored_title.h"

/// A title that the viewer is likely to start next.
struct PreloadTarget {
  QString url;       ///< exactly as the player will be given it
  qint64 posSec = 0; ///< where it will resume
  qint64 durSec = 0; ///< 0 when unknown
  QString seriesId;  ///< empty for a film

  bool operator==(const PreloadTarget&) const = default;
};

/// Which bytes of a title make it start at once.
namespace PreloadPlan {

/// Whether the address is that of a provider's file, rather than a live stream or a playlist.
bool isFile(const QString& url);

/// In the order in which to fetch them: the start, or for a resumed title the file's head and
/// `budget` bytes from its position on with a stretch before that; and the tail, where containers
/// keep their index.
QList<ByteSpan> spans(const PreloadTarget& target, qint64 budget, std::optional<qint64> total);

/// The byte at which a title that is resumed at `position` roughly starts; none when that can't be
/// told.
std::optional<qint64> startByte(qint64 duration, qint64 position, qint64 total);

/// What the target needs in hand to play through, by what is remembered of its source and series.
qint64 leadBytes(const PreloadTarget& target, const QString& sourceId, std::optional<qint64> total);

} // namespace PreloadPlan
