#pragma once

#include "base/waiting.h"
#include "media/media_item.h"

/// Addresses of pictures; either may be empty.
struct ArtworkResult {
  QString poster;
  QString backdrop;

  bool isEmpty() const { return poster.isEmpty() && backdrop.isEmpty(); }
  bool operator==(const ArtworkResult&) const = default;
};

/// Finds a title's poster and backdrop through the backend: lighter than `Tmdb::match`, and it also
/// tries shortened forms of the title. Answers are remembered for the run, failures for a minute;
/// both a failure and a missing backend read as "no artwork". Interface thread only.
namespace Artwork {

QCoro::Task<ArtworkResult> forItem(MediaItem item);
/// `kind` is "movie" or "series".
QCoro::Task<ArtworkResult> fetch(QString title, QString year, QString kind);
/// The answer that is at hand, for a first frame. A failure is none.
std::optional<ArtworkResult> known(const MediaItem& item);

// An item as the movie database is asked for it.
QString titleOf(const MediaItem& item);
QString kindOf(const MediaItem& item);

/// What is tried when `title` finds nothing: without its year, its part, its number.
QStringList variants(const QString& title);

} // namespace Artwork
