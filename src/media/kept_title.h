#pragma once

#include "media/media_item.h"

#include <QMultiHash>

/// How a title that was kept is known again. An id alone doesn't tell: sources number their titles
/// alike, and a provider may give the id to another one.
namespace KeptTitle {

/// "S02" of a series that the provider lists by its seasons.
QString seasonOf(const MediaItem& item);
/// "2" of "Che (2)".
QString partOf(const MediaItem& item);
/// They agree, or one isn't known.
bool canBeEqual(const QString& one, const QString& other);

/// Whether the card may be what was kept under its id, however its name has been read or written
/// since. Without a name, the id alone tells.
bool isStill(const VariantGroup& card, const MediaItem& kept);
/// The same for two titles of which no source is known, as in a list.
bool areOne(const MediaItem& one, const MediaItem& other);
/// Whether they are one whatever their ids are: they bear the same name, and are of the same year
/// or written alike.
bool areNamesakesOfOneYear(const MediaItem& one, const MediaItem& other);

} // namespace KeptTitle

/// Titles that were kept, each once. Those of one source are told apart by their ids.
class KeptTitles {
public:
  enum Origin { OneSource, AnySource };
  explicit KeptTitles(Origin origin = AnySource) : _origin(origin) {}

  bool contains(const MediaItem& item) const;
  /// False when it was there.
  bool add(const MediaItem& item);

private:
  Origin _origin;
  QMultiHash<QString, MediaItem> _byId;
};
