#pragma once

#include "base/waiting.h"

/// Once a week: deletes the catalog files that nobody reads any more, and trims the information
/// cache. Shows nothing.
namespace Maintenance {

QCoro::Task<> runIfDue();

} // namespace Maintenance
