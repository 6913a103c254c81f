#pragma once

#include <vector>

/// A gap that waits for a service that the program doesn't have yet. No control needs it.
struct UnsetHook {
  const char* service;
  bool isSet = false; ///< its hook, if it has one
};

std::vector<UnsetHook> unsetHooks();
