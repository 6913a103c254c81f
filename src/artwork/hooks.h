#pragma once

#include "base/result.h"
#include "media/media_item.h"

#include <QCoroTask>
#include <functional>

namespace artworkHooks {

/// The address of a film's or series' title logo, empty when it has none: the movie database.
inline std::function<QCoro::Task<Result<QString>>(MediaItem item)> logoOf;

} // namespace artworkHooks
