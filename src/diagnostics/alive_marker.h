#pragma once

#include "base/json.h"

/// A note in the preferences that says whether the program is alive in the foreground. A process
/// that is killed or aborts leaves it set, and the next start tells of that death.
namespace AliveMarker {

/// As the previous run left it, however often this run has written since; null when there is none.
const Json& previous();
void write(bool alive, const QStringList& crumbs);
/// The sentence for the report, from a dead run's marker and its freeze marker.
QString describeDeath(const Json& marker, const Json& freeze);

} // namespace AliveMarker
