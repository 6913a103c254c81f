#pragma once

#include "playback/engine/engine_types.h"

/// Audio tracks in which a narrator describes the picture, for blind and partially sighted viewers.
namespace AudioDescription {

bool isNamedIn(const QString& title);
/// The engine flags the track as one, or its title says so.
bool isDescribed(const EngineTrack& track);

/// The track that turns the description on or off, in the language of the selected track
/// where there is one. None unless there are tracks of both sorts to switch between.
std::optional<EngineTrack> toggleTarget(const QList<EngineTrack>& audio);

} // namespace AudioDescription
