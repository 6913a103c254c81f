#pragma once

#include "store/personal/diary.h"

/// The one reader of the diary for statistics, badges and recap. Days are calendar days, however
/// long they were. A session is a film or an episode on one day. Among equals the most recent wins.
class Viewing {
public:
  struct Night {
    QDate day;
    qint64 seconds = 0;
  };
  struct Title {
    MediaKind kind = MediaKind::vod;
    QString name; ///< as on its card
    QString year; ///< empty when it isn't known
    int sessions = 0;
    qint64 seconds = 0;
  };

  Viewing() = default;
  /// The latest first.
  explicit Viewing(QList<DiaryEntry> sessions) : _sessions(std::move(sessions)) {}
  /// Of the current profile, in all sources.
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
  int sessions() const { return int(_sessions.size()); }
  qint64 seconds() const;
  /// Films and series, the most recent first.
  QList<Title> titles() const;
  /// Films and episodes.
  int parts() const;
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

  static int hourOf(const DiaryEntry& session);

private:
  QHash<QDate, qint64> secondsByDay() const;

  QList<DiaryEntry> _sessions;
};
