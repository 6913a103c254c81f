#pragma once

#include "media/media_item.h"

#include <functional>
#include <optional>

namespace liveHooks {

/// The film that runs on the focused channel, for the backdrop; none clears it.
inline std::function<void(const std::optional<MediaItem>& film)> showBackdrop;

} // namespace liveHooks
