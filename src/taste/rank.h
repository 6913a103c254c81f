#pragma once

#include "base/waiting.h"
#include "media/media_item.h"

struct RankRow {
  QString name; ///< may be empty
  int points = 0;
  bool me = false;
};

struct RankMe {
  int points = 0;
  int movies = 0;
  int episodes = 0;
  int rank = 0;
  int total = 1;
};

struct RankLevel {
  int minPoints = 0;
  QString name;
  QString emoji;
};

/// The backend's leaderboard of those who have opted in. It knows devices, not accounts, and does
/// the counting itself. Every failure answers none; nothing is retried.
namespace Rank {

struct Standing {
  RankLevel level;
  std::optional<RankLevel> next{};
  double progress = 1; ///< towards `next`, 0 to 1
};

/// Tells of a film or an episode that was watched through, if this viewer takes part.
void reportFinished(const MediaItem& title, bool isEpisode);
/// `kind` is "movie" or "episode". Gives the points.
QCoro::Task<std::optional<int>> report(QString deviceId, QString kind, QString name, QString title);
QCoro::Task<std::optional<QList<RankRow>>> leaderboard(QString deviceId);
QCoro::Task<std::optional<RankMe>> me(QString deviceId);
Standing levelFor(int points);

} // namespace Rank
