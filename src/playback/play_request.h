#pragma once

#include "media/media_item.h"

/// The episodes of a season with their addresses, and which of them plays.
struct EpisodeQueue {
  QList<MediaItem> items;
  QStringList urls;
  int index = 0;
};

/// What a player is opened with.
struct PlayRequest {
  QString title;
  QString url;
  /// The channel, film or episode. None for a bare address such as a replay, which plays like a
  /// film but stores no progress.
  std::optional<MediaItem> channel;
  int startSeconds = 0; ///< 5 or less: from the beginning
  std::optional<EpisodeQueue> queue;
  QList<MediaItem> zapList;
  QString origin = QStringLiteral("user"); ///< or "next", "autonext", "rescue", "stillwatching"
  bool hasVersions = false;                ///< the page below offers other versions of the title
  QSet<QString> ids;                       ///< of all versions: progress replaces theirs
  std::optional<VariantGroup> then;        ///< the second film of a double feature
  bool noBookkeeping = false; ///< from another source than the current one: nothing is recorded

  bool is(MediaKind kind) const { return channel && channel->kind == kind; }
  bool isLive() const { return is(MediaKind::live); }
  /// For diagnostics, which count a bare address as "live".
  QString kindName() const { return ::kindName(channel ? channel->kind : MediaKind::live); }
};
