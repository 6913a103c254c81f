#pragma once

#include "base/json.h"
#include "base/waiting.h"
#include "media/media_item.h"

/// When the account's cloud copy should hear of a change.
enum class Push { Soon, Now };

namespace storeHooks {

/// An event for the diagnostics.
inline std::function<void(const QString& name, const Json& properties)> storageEvent;

/// The categories that the catalog holds of a source; empty when it can't say.
inline std::function<QCoro::Task<QList<Category>>(QString sourceId, MediaKind kind)>
    storedCategories;

/// Data that travel between devices have changed.
inline std::function<void(Push when)> cloudSyncPush;

} // namespace storeHooks
