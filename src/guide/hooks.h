#pragma once

#include "base/waiting.h"
#include "media/media_item.h"

/// What the guide asks of the player, which is built on it, and of the system.
namespace guideHooks {

/// Opens the full player and ends when it has closed. Without a channel it plays like a film.
inline std::function<QCoro::Task<>(QString title, QString url, std::optional<MediaItem> channel)>
    play;
inline std::function<bool()> playerIsOpen;

/// Asks for a system notification ten minutes before `start`; false when there will be none.
inline std::function<QCoro::Task<bool>(QString title, QString channel, QDateTime start, int id)>
    scheduleNotice;
inline std::function<void(int id)> cancelNotice;

} // namespace guideHooks
