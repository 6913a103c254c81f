#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "store/audience.h"

namespace TopTen {

/// The titles of this week's chart that the source offers to the audience: five to ten, or none.
QCoro::Task<Cards> of(QString sourceId, MediaKind kind, Audience audience);

/// What the program puts before a child of its own accord must lie in a children's category, in one
/// of its versions at least. Gives that test; for an adult every card passes it.
QCoro::Task<std::function<bool(const VariantGroup&)>>
profileFilter(QString sourceId, MediaKind kind, Audience audience);

} // namespace TopTen
