/*
 * Filters the diary's sessions and sums them up. Each filter returns a new `Viewing` and leaves
 * its own as it was, so they can be chained. The figures are worked out from the list at each
 * call, those by day through `secondsByDay`. Several rely on the latest session coming first, an
 * order that `where` keeps.
 */
#include "statistics/figures/viewing.h"

#include "catalog/remembered.h"
#include "media/quality.h"
#include "store/store.h"

#include <algorithm>

namespace {

// Gives 0 when `last` itself has no entry. With entries on the 10th, 12th and 13th, the 13th gives
// 2.
int daysInARowUpTo(QDate last, const QHash<QDate, qint64>& days) {
  int run = 0;
  while (days.contains(last.addDays(-run))) ++run;
  return run;
}

} // namespace

Viewing Viewing::current() { return Viewing(Store::get().diary().entries()); }

Viewing Viewing::inYear(int year) const {
  return where([year](const DiaryEntry& it) { return it.day.year() == year; });
}

Viewing Viewing::since(const QDateTime& time) const {
  return where([from = time.toMSecsSinceEpoch()](const DiaryEntry& it) { return it.time >= from; });
}

Viewing Viewing::of(MediaKind kind) const {
  return where([kind](const DiaryEntry& it) { return it.kind == kind; });
}

Viewing Viewing::finished() const {
  return where([](const DiaryEntry& it) { return it.isFinished; });
}

Viewing Viewing::permitted() const {
  Viewing part;
  part._sessions = Remembered::get().permitted(_sessions);
  return part;
}

qint64 Viewing::seconds() const {
  qint64 sum = 0;
  for (const DiaryEntry& session : _sessions) sum += session.seconds;
  return sum;
}

QList<Viewing::Title> Viewing::titles() const {
  QList<Title> all;
  // Holds each title's index in `all`, since a pointer could dangle when the list grows. A title's
  // place, name and year come from its first session in the list, the latest.
  QHash<QString, qsizetype> places;
  for (const DiaryEntry& session : _sessions) {
    const QString key = itemKey(session.kind, session.title);
    if (!places.contains(key)) {
      places.insert(key, all.size());
      all.append(
          {session.kind, Quality::displayTitle(session.title), Quality::markedYear(session.title)});
    }
    Title& title = all[places[key]];
    ++title.sessions;
    title.seconds += session.seconds;
  }
  return all;
}

// Counts distinct works, not sittings: a film seen over two evenings is two sessions but one part.
int Viewing::parts() const {
  QSet<QString> keys;
  for (const DiaryEntry& session : _sessions)
    keys << itemKey(session.kind, session.title + u'|' + session.episode);
  return int(keys.size());
}

QHash<QDate, qint64> Viewing::secondsByDay() const {
  QHash<QDate, qint64> days;
  for (const DiaryEntry& session : _sessions) days[session.day] += session.seconds;
  return days;
}

std::optional<Viewing::Night> Viewing::recordNight() const {
  const auto days = secondsByDay();
  Night record;
  // The strict comparison keeps the first of equal nights, which is the latest.
  for (const DiaryEntry& session : _sessions)
    if (days[session.day] > record.seconds) record = {session.day, days[session.day]};
  return record.seconds > 0 ? std::optional(record) : std::nullopt;
}

int Viewing::favoriteHour(int preferred) const {
  std::array<int, 24> counts{};
  for (const DiaryEntry& session : _sessions) ++counts[size_t(hourOf(session))];
  const auto most = std::ranges::max_element(counts);
  // `preferred` must lie within 0 and 23. Without sessions all counts are 0, so it is returned.
  return counts[preferred] == *most ? preferred : int(most - counts.begin());
}

QDate Viewing::oldestDay() const {
  return _sessions.isEmpty() ? QDate() : std::ranges::min(_sessions, {}, &DiaryEntry::time).day;
}

QList<qint64> Viewing::dailySeconds(QDate today, int days) const {
  const auto known = secondsByDay();
  QList<qint64> all;
  // The oldest day comes first, and a day without sessions reads as 0.
  for (int ago = days - 1; ago >= 0; --ago) all << known[today.addDays(-ago)];
  return all;
}

int Viewing::streak(QDate today) const {
  const auto days = secondsByDay();
  return daysInARowUpTo(days.contains(today) ? today : today.addDays(-1), days);
}

int Viewing::longestStreak(QDate today) const {
  const auto days = secondsByDay();
  int longest = 0;
  // Counts back only from the last day of each run, or from today; later dates are ignored. With
  // the 1st, 2nd, 3rd and 5th, and today the 5th, it tries the 3rd and the 5th and finds 3.
  for (const QDate day : days.keys())
    if (day == today || (day < today && !days.contains(day.addDays(1))))
      longest = std::max(longest, daysInARowUpTo(day, days));
  return longest;
}

int Viewing::bestRun(Millis span) const {
  std::vector<qint64> times;
  for (const DiaryEntry& session : _sessions) times.push_back(session.time);
  std::ranges::sort(times);
  int best = 0;
  // Takes each session as the last of a window and finds the first that still fits, which needs
  // the sorted order. For sessions at hours 0, 30, 72 and 80 and a span of 72 h, the best is 3.
  for (auto last = times.begin(); last != times.end(); ++last)
    best = std::max(best, int(last - std::ranges::lower_bound(times, *last - span.count())) + 1);
  return best;
}

int Viewing::hourOf(const DiaryEntry& session) {
  // An invalid time has the hour -1, which would index outside the counts of `favoriteHour`.
  return std::max(QDateTime::fromMSecsSinceEpoch(session.time).time().hour(), 0);
}

int Viewing::filmShare() const {
  const qint64 films = of(MediaKind::vod).seconds();
  // Three hours of films and one of series give 75. The divisor of at least 1 makes an empty
  // history 0.
  const qint64 both = films + of(MediaKind::series).seconds();
  return qRound(100.0 * double(films) / double(std::max<qint64>(both, 1)));
}
