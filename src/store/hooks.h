#pragma once

#include <functional>

/// When the account's cloud copy should hear of a change.
enum class Push { Soon, Now };

namespace storeHooks {

/// Data that travel between devices have changed.
inline std::function<void(Push when)> cloudSyncPush;

} // namespace storeHooks
