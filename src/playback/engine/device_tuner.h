#pragma once

#include "base/waiting.h"

/// Profiles the machine once, silently, and tells the journal and the diagnostics.
namespace DeviceTuner {

bool isDue();
QCoro::Task<> run();

} // namespace DeviceTuner
