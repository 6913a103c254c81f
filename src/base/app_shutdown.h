#pragma once

#include "base/waiting.h"

/// The orderly end of the process. Interface thread only.
namespace AppShutdown {

using Step = std::function<QCoro::Task<>()>;

/// Adds work to the close; the answer takes it off again.
std::function<void()> registerHook(Step hook);

bool closing();
/// Starts `hide`, every hook and `save` side by side, and calls `exit` when all are done or
/// 1,200 ms have passed. Only the first call counts.
void close(std::function<void()> hide, Step save, std::function<void()> exit);

} // namespace AppShutdown
