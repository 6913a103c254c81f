#pragma once

#include "base/json.h"

#include <QString>

/// The envelope of a room's messages: who sent one and when, signed under the account's token so
/// that the relay needn't be trusted. One thread stamps, and one verifies.
namespace RoomSeal {

enum class Verdict {
  Valid,   ///< fresh, and from a device of the same account
  Replay,  ///< from such a device, but old or seen before
  NotMine, ///< unsigned, or signed by somebody else
};

/// Names this process in every room.
const QString& selfId();
/// Adds "sid", "ts" and, with a token, "sig".
Json stamp(const QString& roomId, Json message, const QString& accountToken);
/// A message is `Valid` once.
Verdict verify(const QString& roomId, const Json& message, const QString& accountToken);

} // namespace RoomSeal
