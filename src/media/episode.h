#pragma once

#include "base/json.h"

#include <QList>
#include <QString>

struct Episode {
  QString id{};
  QString title{};
  int season = 0;
  int episodeNum = 0;
  QString containerExtension = QStringLiteral("mp4"); ///< Never empty.
  QString cover{};                                    ///< Empty when there is none.
  QString plot{};                                     ///< Empty when there is none.
  int seconds = 0;                                    ///< that it lasts; 0 when it isn't told
  QString cmd{}; ///< The command that plays it on a portal; empty for other providers.
  bool isNumberGuessed = false; ///< Nobody tells its number: it is the place in today's list.

  /// An episode of a panel's answer about a series.
  static Episode fromXtream(const Json& row, int season);
  bool operator==(const Episode&) const = default;
};

struct SeriesBundle {
  Json info{}; ///< A panel's "info" object; null for portals and playlists.
  QList<Episode> episodes{};
};
