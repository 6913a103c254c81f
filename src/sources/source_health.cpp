#include "sources/source_health.h"

#include "store/store.h"

#include <array>
#include <cmath>
#include <map>

namespace {

constexpr int daysKept = 30;
const auto storageKey = u"tavlo_srchealth_v1"_qs;

/// The places in a day's stored list.
enum Figure { Opens, Fails, TtffSum, TtffCount, SpeedSum, SpeedCount, FigureCount };
using Figures = std::array<qint64, FigureCount>;

struct Record {
  std::map<QString, std::map<QString, Figures>> daysBySource;
  bool isLoaded = false;
  Timer flushTimer;
};

Record& record() {
  static auto& one = *new Record;
  return one;
}

QString dayKey(int daysAgo) { return Clock::now().date().addDays(-daysAgo).toString(Qt::ISODate); }

void scheduleFlush() { record().flushTimer.once(5s, SourceHealth::flush); }

Figures& changeToday(const QString& sourceId) {
  scheduleFlush();
  return record().daysBySource[sourceId][dayKey(0)];
}

std::optional<double> mbpsOf(const Figures& figures) {
  if (figures[SpeedCount] <= 0) return std::nullopt;
  return double(figures[SpeedSum]) / double(figures[SpeedCount]) / 1000;
}

std::optional<double> successRate(const QList<DayHealth>& days) {
  double opens = 0, fails = 0;
  for (const DayHealth& day : days) {
    opens += day.opens;
    fails += day.fails;
  }
  return opens < 3 ? std::nullopt : std::optional((opens - fails) / opens);
}

} // namespace

std::optional<int> HealthSummary::availabilityPct() const {
  if (opens <= 0) return std::nullopt;
  return int(std::lround(100.0 * (opens - fails) / opens));
}

std::optional<int> HealthSummary::trendPct() const {
  const auto earlier = successRate(days.mid(0, daysKept - 7));
  const auto recent = successRate(days.mid(daysKept - 7));
  if (!earlier || !recent) return std::nullopt;
  return int(std::lround((*recent - *earlier) * 100));
}

void SourceHealth::init() {
  Store& store = Store::get();
  if (!std::exchange(record().isLoaded, true))
    QObject::connect(&store, &Store::sourceRemoved, [](const Source& gone) { forget(gone.id); });
  record().daysBySource.clear();
  const Json stored = store.preferences().json(storageKey);
  for (const auto& source : json::object(stored).items()) {
    for (const auto& day : json::object(source.value()).items()) {
      if (!day.value().is_array() || day.value().size() != FigureCount) continue;
      Figures& figures = record().daysBySource[QString::fromStdString(source.key())]
                                              [QString::fromStdString(day.key())];
      std::ranges::transform(day.value(), figures.begin(), [](const Json& figure) {
        return figure.is_number() ? json::integer(figure).value_or(0) : 0;
      });
    }
  }
}

void SourceHealth::opened(const QString& sourceId, bool ok, std::optional<qint64> ttffMs) {
  if (sourceId.isEmpty()) return;
  Figures& today = changeToday(sourceId);
  ++today[Opens];
  today[Fails] += !ok;
  if (!ok || !ttffMs || *ttffMs <= 0 || *ttffMs >= 120'000) return;
  today[TtffSum] += *ttffMs;
  ++today[TtffCount];
}

void SourceHealth::speed(const QString& sourceId, double kbps) {
  const bool isPlausible = kbps > 0 && kbps <= 2'000'000;
  if (sourceId.isEmpty() || !isPlausible) return;
  Figures& today = changeToday(sourceId);
  today[SpeedSum] += std::llround(kbps);
  ++today[SpeedCount];
}

void SourceHealth::forget(const QString& sourceId) {
  if (record().daysBySource.erase(sourceId) > 0) scheduleFlush();
}

void SourceHealth::flush() {
  record().flushTimer.stop();
  Json stored = Json::object();
  for (auto& [sourceId, days] : record().daysBySource) {
    days.erase(days.begin(), days.upper_bound(dayKey(daysKept)));
    for (const auto& [day, figures] : days)
      stored[sourceId.toStdString()][day.toStdString()] = figures;
  }
  if (record().isLoaded) Store::get().preferences().setJson(storageKey, stored);
}

HealthSummary SourceHealth::summary(const QString& sourceId) {
  auto recorded = record().daysBySource[sourceId];
  HealthSummary summary;
  Figures total{};
  for (int daysAgo = daysKept - 1; daysAgo >= 0; --daysAgo) {
    const QString day = dayKey(daysAgo);
    const Figures& figures = recorded[day];
    summary.days += DayHealth{day, int(figures[Opens]), int(figures[Fails]), mbpsOf(figures)};
    std::ranges::transform(total, figures, total.begin(), std::plus());
  }
  summary.opens = int(total[Opens]);
  summary.fails = int(total[Fails]);
  if (total[TtffCount] > 0) summary.avgTtffMs = int(total[TtffSum] / total[TtffCount]);
  summary.avgMbps = mbpsOf(total);
  return summary;
}
