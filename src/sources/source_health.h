#pragma once

#include <QList>
#include <QString>
#include <optional>

struct DayHealth {
  QString day; ///< "2025-03-07"
  int opens = 0;
  int fails = 0;
  std::optional<double> mbps;
};

/// How a source has behaved on this device in the 30 days that end today.
struct HealthSummary {
  int opens = 0;
  int fails = 0;
  std::optional<int> avgTtffMs;
  std::optional<double> avgMbps;
  QList<DayHealth> days; ///< oldest first

  std::optional<int> availabilityPct() const;
  /// In points: the last 7 days against the 23 before them. None with fewer than 3 opens in either.
  std::optional<int> trendPct() const;
};

/// A small daily record of each source's playback, kept in the preferences. A change is stored 5 s
/// after the last one. Interface thread only.
namespace SourceHealth {

/// Reads the record, once the store is ready. From then on a removed source is forgotten.
void init();
/// Counts a stream that opened, with the time to its first frame, or one that didn't.
void opened(const QString& sourceId, bool ok, std::optional<qint64> ttffMs = std::nullopt);
void speed(const QString& sourceId, double kbps);
void forget(const QString& sourceId);
/// Drops the days that are too old, and stores the rest now.
void flush();

HealthSummary summary(const QString& sourceId);

} // namespace SourceHealth
