#pragma once

#include <functional>

namespace playbackHooks {

/// Whether a watch party runs. Its engine is never parked.
inline std::function<bool()> partyActive;

} // namespace playbackHooks
