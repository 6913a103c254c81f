#pragma once

#include <QDateTime>
#include <QString>

/// The time of day at which a title ends when it plays on at `rate`; empty when it has no end
/// ahead.
QString endClock(const QDateTime& now, double duration, double position, double rate = 1);

/// "42 min left  ·  ends at 20:21"; empty for a title of unknown length.
QString timeLeftLine(const QDateTime& now, double duration, double position, double rate);
