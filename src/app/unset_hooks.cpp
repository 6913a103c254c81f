#include "app/unset_hooks.h"

// Whoever builds one of these services calls it directly, deletes its hook and takes it off here.
// A new gap gets no hook, only its line of text.
std::vector<UnsetHook> unsetHooks() { return {}; }
