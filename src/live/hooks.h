#pragma once

#include "media/media_item.h"

#include <functional>
#include <optional>

namespace liveHooks {

/// A preview has taken the provider's line, or given it back: reading ahead must rest meanwhile.
inline std::function<void(bool held)> holdPreload;
/// The film that runs on the focused channel, for the backdrop; none clears it.
inline std::function<void(const std::optional<MediaItem>& film)> showBackdrop;

} // namespace liveHooks
