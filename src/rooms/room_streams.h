#pragma once

#include "base/waiting.h"
#include "rooms/room_messages.h"

/// What lets another device play the title from a source of its own: of `sourceId`, or else of the
/// current one. None when that could only be done with this household's login.
std::optional<Room::Stream> streamForRoom(const QString& address, const MediaItem& item,
                                          const QString& sourceId = {});

/// Opens the player on what another device has sent, in place of the one that is open. Shows
/// `whenMissing` when this device lacks its source. A child is never played such a stream: nothing
/// but the sender's word tells what it holds. Who has an age limit gets the title from our own
/// source, through the same gates as there.
QCoro::Task<> playFromRoom(Room::Stream stream, QString whenMissing,
                           std::function<bool()> isWanted);
