#pragma once

#include <memory>
#include <mpv/client.h>

struct MpvEnd {
  void operator()(mpv_handle* instance) const { mpv_terminate_destroy(instance); }
};
using MpvInstance = std::unique_ptr<mpv_handle, MpvEnd>;

/// Not initialized yet; null where the system has no room for one. It has nothing of the user's own
/// mpv, no scripts, and no helper program that would be handed our addresses.
MpvInstance createMpv();
