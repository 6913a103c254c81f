#pragma once

#include "store/records.h"

#include <QDateTime>

/// One entry of the history, with its local day and hour.
struct Session : WatchEntry {
  QDate day;
  int hour = 0;
};

/// The one reader of the history for statistics, badges and recap. Days are calendar days, however
/// long they were. What was watched of an entry is its last position. Among equals the most recent
/// wins.
class Viewing {
public:
  struct Night {
    QDate day;
    qint64 seconds = 0;
  };
  struct Title {
    QString name;
    QString cover;
    int sessions = 0;
    qint64 seconds = 0;
  };

  Viewing() = default;
  /// `history` is newest first.
  explicit Viewing(const QList<WatchEntry>& history);
  /// Of the current profile, in the current source.
  static Viewing current();

  // Parts of it
  template <class Test> Viewing where(Test test) const {
    Viewing part = *this;
    part._sessions.removeIf(std::not_fn(test));
    return part;
  }
  Viewing inYear(int year) const;
  Viewing since(const QDateTime& time) const;
  Viewing of(MediaKind kind) const;
  Viewing finished() const;
  /// What may be named: see `Remembered`, whose changes are to be followed.
  [[nodiscard]] Viewing permitted() const;

  // Figures
  int count() const { return int(_sessions.size()); }
  qint64 seconds() const;
  /// By exact title, the most recent first.
  QList<Title> titles() const;
  int distinctSeries() const;
  /// None when nothing was watched.
  std::optional<Night> recordNight() const;
  /// Among equals `preferred` if it is one of them, else the earliest.
  int favoriteHour(int preferred = 0) const;
  QDate oldestDay() const;
  /// The seconds of each of the `days` days that end with `today`.
  QList<qint64> dailySeconds(QDate today, int days) const;
  /// Days in a row up to today; or up to yesterday, since today isn't over.
  int streak(QDate today) const;
  int longestStreak(QDate today) const;
  /// The most sessions within `span`, both ends included.
  int bestRun(Millis span) const;
  /// Of films and series together, in percent.
  int filmShare() const;

private:
  QHash<QDate, qint64> secondsByDay() const;

  QList<Session> _sessions;
};
