#pragma once

// The home's reminder of a title that has long waited in a list.

#include <QDateTime>

/// The reminder can be put aside until this number changes.
qint64 listNudgeWeek(const QDateTime& moment);
/// "for 3 weeks"
QString listNudgeSince(int days);
