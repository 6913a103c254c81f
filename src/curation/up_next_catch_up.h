#pragma once

#include "base/waiting.h"
#include "store/records.h"

/// The player offers a series' next episode when one ends. This makes up, once for each panel and
/// profile, for the episodes that ended without that.
namespace UpNextCatchUp {

/// Gives the number of offers that it stored. It stops when another source or profile is chosen.
QCoro::Task<int> run();
/// The last episodes of five series at most, newest first: finished within 30 days, with nothing of
/// the series begun or on offer.
QList<WatchEntry> seriesToCatchUp(const QList<WatchEntry>& history, const QList<WatchEntry>& offers,
                                  qint64 nowMs);

} // namespace UpNextCatchUp
