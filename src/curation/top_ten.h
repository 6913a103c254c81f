#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "store/audience.h"

namespace TopTen {

/// The titles of this week's chart that the source offers to the audience: five to ten, or none.
QCoro::Task<Cards> of(QString sourceId, MediaKind kind, Audience audience);

} // namespace TopTen
