#pragma once

#include "base/json.h"

/// Notices when the interface thread is blocked. A freeze that ends is journaled and reported; one
/// that lasts is written down by a thread of its own, for the next start to find if the process
/// never comes back.
namespace FreezeWatchdog {

void start();
void setScreen(const QString& name);
void lifecycle(bool foreground);
/// The marker that the previous run left ("since", "screen", "seen"), or null. The file is read and
/// deleted at the first call.
const Json& consumePrevious();

} // namespace FreezeWatchdog
