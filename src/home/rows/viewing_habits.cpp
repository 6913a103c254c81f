/*
 * Two questions about the watch history, answered from the arguments alone, so the caller decides
 * what `now` is.
 */
#include "home/rows/viewing_habits.h"

bool isMovieNight(const QList<WatchEntry>& history, const QDateTime& now) {
  if (history.size() < 5 || now.time().hour() < 17) return false;
  std::array<int, 8> byDay{};
  for (const auto& entry : history)
    ++byDay.at(QDateTime::fromMSecsSinceEpoch(entry.updatedAt).date().dayOfWeek());
  const int best = std::ranges::max(byDay);
  return best >= 3 && byDay.at(now.date().dayOfWeek()) == best;
}

std::optional<WatchEntry> watchedAYearAgo(const QList<WatchEntry>& history, const QDateTime& now) {
  using std::chrono::days;
  // Searched from the back, the oldest end; both bounds are exclusive, so of 310, 400 and 430 days
  // 400 is found.
  const auto found = std::find_if(history.rbegin(), history.rend(), [&](const WatchEntry& entry) {
    const Millis age(now.toMSecsSinceEpoch() - entry.updatedAt);
    return age > days(300) && age < days(430);
  });
  return found == history.rend() ? std::nullopt : std::optional(*found);
}
