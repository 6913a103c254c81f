#pragma once

#include "media/media_item.h"

#include <functional>

class PlayerSession;

namespace playerHooks {

/// Leads on from a title that has played to its end: end card, next episode, second film. Without
/// it the player closes.
inline std::function<void(PlayerSession&)> presentEnding;

} // namespace playerHooks
