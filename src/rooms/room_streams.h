#pragma once

#include "rooms/room_messages.h"

/// The link for a stream of this household: of `source`, or else of the current one.
[[nodiscard]] std::optional<StreamLink> linkForRoom(const QString& address,
                                                    const QString& sourceId = {});

/// Opens the player on what another device has sent, in place of the one that is open. Shows
/// `whenMissing` when this device can't restore its address. A child is never played such a
/// stream: nothing but the sender's word tells what it holds.
void playFromRoom(const room::Stream& stream, const QString& whenMissing);
