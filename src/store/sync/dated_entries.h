#pragma once

#include "base/json.h"

#include <functional>

/// Nested objects whose innermost values are times, or lists that begin with one. All times are in
/// seconds since 1970.
namespace DatedEntries {

/// What either has. Of two versions the later wins, and of two equally late ones the greater: so
/// every device chooses the same, in whatever order it hears of them.
Json merged(Json ours, const Json& theirs);

/// `path` names the entry: the members' names, from the outermost on.
using Test = std::function<bool(const QStringList& path, qint64 time)>;
[[nodiscard]] Json without(const Json& entries, const Test& test);

} // namespace DatedEntries
