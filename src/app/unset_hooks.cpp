#include "app/unset_hooks.h"

#include "app/hooks.h"
#include "artwork/hooks.h"
#include "store/hooks.h"

// Whoever builds one of these services connects its hooks in wiring.cpp and takes them off here.
std::vector<UnsetHook> unsetHooks() {
  return {
      {"cloud sync: pull on return", bool(appHooks::syncNow)},
      {"cloud sync", bool(storeHooks::cloudSyncPush)},
      {"movie database: title logos", bool(artworkHooks::logoOf)},
  };
}
