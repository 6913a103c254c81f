#pragma once

#include "base/json.h"

/// What a provider tells about a film or a series, read from its loose map of fields. Texts are
/// trimmed, and empty when absent.
struct MediaMeta {
  QString director;
  QString cast;
  QString genre;
  QString duration; ///< "47 min" or "1h52"; else as the provider wrote it
  int seconds = 0;
  QString releaseDate; ///< "24/07/2019"
  double rating = 0;   ///< out of 10; 0 for none
  QString country;

  static MediaMeta fromInfo(const Json& info);
  /// A video's id, or the address of its page.
  static QString trailerOf(const Json& info);
  static QString plotOf(const Json& info);

  bool operator==(const MediaMeta&) const = default;
};
