#pragma once

#include "base/waiting.h"
#include "media/epg_program.h"
#include "media/media_item.h"

/// Offers what can be done about a programme that is still to come, and does what the user chooses
/// if that is still `wanted`.
QCoro::Task<> futureProgramSheet(MediaItem channel, EpgProgram program,
                                 std::function<bool()> wanted);
