#pragma once

#include "media/epg_program.h"
#include "media/media_item.h"

/// Tells the programmes that are films, for which the movie database may have a picture.
namespace LivePicture {

bool worthLooking(const QString& channelName, const EpgProgram& program);
/// The film under which the picture is looked up; the same for the same title and channel.
MediaItem subjectFor(const MediaItem& channel, const EpgProgram& program);

} // namespace LivePicture
