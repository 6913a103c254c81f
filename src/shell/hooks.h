#pragma once

#include <functional>

#include "shell/sections.h"

/// The services that the shell calls on. What is not set is not done, and not offered.
namespace shellHooks {

/// Prepares the trailers of the discover section.
inline std::function<void()> warmTrailers;

} // namespace shellHooks
