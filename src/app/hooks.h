#pragma once

#include <functional>

namespace appHooks {

/// The program has come to the front: time to fetch the account's cloud copy.
inline std::function<void()> syncNow;

} // namespace appHooks
