#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "store/audience.h"

namespace RecentlyAdded {

constexpr qsizetype mostCards = 20;

/// The source's newest films and series.
QCoro::Task<Cards> of(QString sourceId, Audience audience);
/// Those of the source's 200 newest films that may be put before the viewer unasked.
QCoro::Task<Cards> films(QString sourceId, Audience audience);
/// Newest first; by turns when some card doesn't tell when it came.
[[nodiscard]] Cards merge(const Cards& films, const Cards& series);

} // namespace RecentlyAdded
