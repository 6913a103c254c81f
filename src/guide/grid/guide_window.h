#pragma once

#include <QDateTime>

/// The span of time that the grid draws, and its scale.
struct GuideWindow {
  static constexpr int pixelsPerMinute = 6;

  QDateTime start;
  QDateTime end;

  /// From the full hour before that of `time`: 13 hours, or 6 with reduced effects.
  static GuideWindow around(const QDateTime& time);
  /// The same, but with full effects it lasts at least until the evening is over, at 02:00.
  static GuideWindow opening(const QDateTime& now);

  /// In whole minutes from the start; negative before it.
  int xOf(const QDateTime& time) const { return int(start.secsTo(time) / 60) * pixelsPerMinute; }
  int width() const { return xOf(end); }
  /// Whether the hour that begins at `time` lies inside.
  bool holdsHourFrom(const QDateTime& time) const;
  /// Whether a window that was left earlier is still worth coming back to.
  bool isFreshAt(const QDateTime& now) const;

  bool operator==(const GuideWindow&) const = default;
};
