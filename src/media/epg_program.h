#pragma once

#include "base/json.h"

#include <QDateTime>
#include <QList>
#include <QString>
#include <QTimeZone>

#include <optional>

struct ProgramOnAir;

/// One programme of a TV guide.
struct EpgProgram {
  QString title{};
  QString description{};
  QDateTime start{};    ///< Invalid when unknown.
  QDateTime end{};      ///< Invalid when unknown.
  bool archive = false; ///< It can be watched as catch-up.
  QString programId{};  ///< A portal's id of an archived programme; empty for other providers.

  /// A programme of a panel's short or full guide. The zone is that of the panel's clock, for rows
  /// without timestamps.
  static EpgProgram fromXtream(const Json& row, const QTimeZone& panelsZone = {});

  EpgProgram shifted(int minutes) const;
  static QList<EpgProgram> shiftAll(QList<EpgProgram> programs, int minutes);
  /// Those of a channel with an archive. Many providers flag nothing, and replay everything.
  static QList<EpgProgram> withReplays(QList<EpgProgram> programs);
  /// What is on at `time`. Where programmes overlap, an end was only guessed, or one is a part of
  /// the other: then it is the one that began last.
  static std::optional<EpgProgram> runningAt(const QList<EpgProgram>& programs,
                                             const QDateTime& time);
  /// How far it is at `time`; none while it isn't on, or its times are unknown.
  std::optional<ProgramOnAir> progressAt(const QDateTime& time) const;

  bool isPast() const;
  bool isNow() const;
  /// The local start, as "20:05"; empty when it is unknown.
  QString timeLabel() const;
  /// At least 1; 0 when the start or the end is unknown.
  int durationMinutes() const;

  bool operator==(const EpgProgram&) const = default;
};

struct ProgramOnAir {
  double progress = 0; ///< From 0 to 1.
  int minutesLeft = 0; ///< Rounded up.
};
