#pragma once

// What the home reads in the history, which is newest first.

#include "store/records.h"

/// It is evening, on the day of the week on which the profile watches most.
bool isMovieNight(const QList<WatchEntry>& history, const QDateTime& now);

/// The oldest entry of about a year ago.
std::optional<WatchEntry> watchedAYearAgo(const QList<WatchEntry>& history, const QDateTime& now);
