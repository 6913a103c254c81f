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
  [[nodiscard]] static Viewing current();

  // Parts of it
  template <class Test> [[nodiscard]] Viewing where(Test test) const {
    Viewing part = *this;
    part._sessions.removeIf(std::not_fn(test));
    return part;
  }
  [[nodiscard]] Viewing inYear(int year) const;
  [[nodiscard]] Viewing since(const QDateTime& time) const;
  [[nodiscard]] Viewing of(MediaKind kind) const;
  [[nodiscard]] Viewing finished() const;
  /// What may be named: see `Remembered`, whose changes are to be followed.
  [[nodiscard]] Viewing permitted() const;

  // Figures
  [[nodiscard]] int count() const { return int(_sessions.size()); }
  [[nodiscard]] qint64 seconds() const;
  /// By exact title, the most recent first.
  [[nodiscard]] QList<Title> titles() const;
  [[nodiscard]] int distinctSeries() const;
  /// None when nothing was watched.
  [[nodiscard]] std::optional<Night> recordNight() const;
  /// Among equals `preferred` if it is one of them, else the earliest.
  [[nodiscard]] int favoriteHour(int preferred = 0) const;
  [[nodiscard]] QDate oldestDay() const;
  /// The seconds of each of the `days` days that end with `today`.
  [[nodiscard]] QList<qint64> dailySeconds(QDate today, int days) const;
  /// Days in a row up to today; or up to yesterday, since today isn't over.
  [[nodiscard]] int streak(QDate today) const;
  [[nodiscard]] int longestStreak(QDate today) const;
  /// The most sessions within `span`, both ends included.
  [[nodiscard]] int bestRun(Millis span) const;
  /// Of films and series together, in percent.
  [[nodiscard]] int filmShare() const;

private:
  [[nodiscard]] QHash<QDate, qint64> secondsByDay() const;

  QList<Session> _sessions;
};
