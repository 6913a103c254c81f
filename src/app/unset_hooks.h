#pragma once

#include <vector>

/// A hook that waits for a service that the program doesn't have yet. No control needs it.
struct UnsetHook {
  const char* service;
  bool isSet;
};

std::vector<UnsetHook> unsetHooks();
