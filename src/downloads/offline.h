#pragma once

// Playing what was downloaded. Nothing here asks a provider.

#include "playback/play_request.h"

/// Plays a title's finished download from where it was left; none when there is no such file. With
/// a `versionId`, only a download of that version of the film will do.
std::optional<PlayRequest> offlineRequest(const QString& id, const QString& sourceId,
                                          const QString& versionId = {});

struct OfflineEpisode {
  MediaItem item;
  QString url; ///< for the history; empty where the address doesn't last
  /// It is the very next number of the same season.
  bool followsAtOnce = false;
};
/// The first downloaded episode after this one in its series.
std::optional<OfflineEpisode> offlineEpisodeAfter(const MediaItem& episode,
                                                  const QString& sourceId);
