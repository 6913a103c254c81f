#include "statistics/figures/viewing.h"

#include "catalog/remembered.h"
#include "store/store.h"

#include <algorithm>

namespace {

int daysInARowUpTo(QDate last, const QHash<QDate, qint64>& days) {
  int run = 0;
  while (days.contains(last.addDays(-run))) ++run;
  return run;
}

} // namespace

Viewing::Viewing(const QList<WatchEntry>& history) {
  for (const WatchEntry& entry : history) {
    const QDateTime time = QDateTime::fromMSecsSinceEpoch(entry.updatedAt);
    _sessions.append({entry, time.date(), std::max(time.time().hour(), 0)});
  }
}

Viewing Viewing::current() { return Viewing(Store::get().history().entries()); }

Viewing Viewing::inYear(int year) const {
  return where([year](const Session& it) { return it.day.year() == year; });
}

Viewing Viewing::since(const QDateTime& time) const {
  return where(
      [from = time.toMSecsSinceEpoch()](const Session& it) { return it.updatedAt >= from; });
}

Viewing Viewing::of(MediaKind kind) const {
  return where([kind](const Session& it) { return it.kind == kind; });
}

Viewing Viewing::finished() const {
  return where([](const Session& it) { return it.isFinished(); });
}

Viewing Viewing::permitted() const {
  Viewing part;
  part._sessions = Remembered::get().permitted(_sessions);
  return part;
}

qint64 Viewing::seconds() const {
  qint64 sum = 0;
  for (const Session& session : _sessions) sum += session.positionSeconds;
  return sum;
}

QList<Viewing::Title> Viewing::titles() const {
  QList<Title> all;
  for (const Session& session : _sessions) {
    auto title = std::ranges::find(all, session.title, &Title::name);
    if (title == all.end()) title = all.insert(all.cend(), {session.title, session.cover});
    ++title->sessions;
    title->seconds += session.positionSeconds;
  }
  return all;
}

int Viewing::distinctSeries() const {
  QSet<QString> keys;
  for (const Session& session : _sessions)
    if (session.kind == MediaKind::series)
      keys << (session.id.contains(u'_') ? session.seriesId() : session.title);
  return int(keys.size());
}

QHash<QDate, qint64> Viewing::secondsByDay() const {
  QHash<QDate, qint64> days;
  for (const Session& session : _sessions)
    if (session.day.isValid()) days[session.day] += session.positionSeconds;
  return days;
}

std::optional<Viewing::Night> Viewing::recordNight() const {
  const auto days = secondsByDay();
  Night record;
  for (const Session& session : _sessions)
    if (days[session.day] > record.seconds) record = {session.day, days[session.day]};
  return record.seconds > 0 ? std::optional(record) : std::nullopt;
}

int Viewing::favoriteHour(int preferred) const {
  std::array<int, 24> counts{};
  for (const Session& session : _sessions) ++counts[session.hour];
  const auto most = std::ranges::max_element(counts);
  return counts[preferred] == *most ? preferred : int(most - counts.begin());
}

QDate Viewing::oldestDay() const {
  return _sessions.isEmpty() ? QDate() : std::ranges::min(_sessions, {}, &Session::updatedAt).day;
}

QList<qint64> Viewing::dailySeconds(QDate today, int days) const {
  const auto known = secondsByDay();
  QList<qint64> all;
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
  for (const QDate day : days.keys())
    if (day == today || (day < today && !days.contains(day.addDays(1))))
      longest = std::max(longest, daysInARowUpTo(day, days));
  return longest;
}

int Viewing::bestRun(Millis span) const {
  std::vector<qint64> times;
  for (const Session& session : _sessions) times.push_back(session.updatedAt);
  std::ranges::sort(times);
  int best = 0;
  for (auto last = times.begin(); last != times.end(); ++last)
    best = std::max(best, int(last - std::ranges::lower_bound(times, *last - span.count())) + 1);
  return best;
}

int Viewing::filmShare() const {
  const qint64 films = of(MediaKind::vod).seconds();
  const qint64 both = films + of(MediaKind::series).seconds();
  return qRound(100.0 * double(films) / double(std::max<qint64>(both, 1)));
}
