#pragma once

#include "base/http.h"

/// One file of a video site.
struct TrailerFile {
  QString url;
  HttpHeaders headers; ///< what the site expects of whoever asks for it
  qint64 length = 0;   ///< 0 when the site didn't tell
};

/// One way to play a trailer.
struct TrailerStream {
  TrailerFile video;
  std::optional<TrailerFile> audio; ///< where the site keeps the sound apart
  int height = 0;

  /// The streams among the "formats" that yt-dlp describes: a few, best first.
  static QList<TrailerStream> fromFormats(const Json& formats);
};

using TrailerStreams = QList<TrailerStream>;
