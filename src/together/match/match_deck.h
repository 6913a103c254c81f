#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "rooms/room_messages.h"

/// The posters of a movie match.
namespace MatchDeck {

/// Twenty of the best-rated films of the current source that the profile hasn't seen, at random.
QCoro::Task<Result<QList<Room::Poster>>> draw();

/// What the viewer may see of another device's deck. For a child that is only what its own
/// catalog offers it, with the names and posters from there.
QCoro::Task<QList<Room::Poster>> admit(QList<Room::Poster> posters);

} // namespace MatchDeck
