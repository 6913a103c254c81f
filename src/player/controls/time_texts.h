#pragma once

#include <QDateTime>
#include <QString>

/// "05:03", and from one hour on "1:02:03".
[[nodiscard]] QString playTime(int seconds);

/// The time of day as "21:05".
[[nodiscard]] QString clockTime(const QDateTime& time);

/// The time of day at which a title ends when it plays on at `rate`; empty when it has no end
/// ahead.
[[nodiscard]] QString endClock(const QDateTime& now, double duration, double position,
                               double rate = 1);

/// "42 min left  ·  ends at 20:21"; empty for a title of unknown length.
[[nodiscard]] QString timeLeftLine(const QDateTime& now, double duration, double position,
                                   double rate);

/// How far a paused channel has fallen behind: "45s", "2min", "2min 5s".
[[nodiscard]] QString behindText(int seconds);
