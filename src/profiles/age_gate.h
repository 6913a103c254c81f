#pragma once

#include "base/waiting.h"
#include "media/media_item.h"

/// Stands between a profile with an age limit and a title that is rated above it.
namespace AgeGate {

/// Of whoever is watching; 0 for none.
int limit();
/// What the movie database says of the title, unless that is `known`; empty where nobody is
/// limited.
QCoro::Task<QString> certificationOf(MediaItem title, QString known);
/// Whether the title may play. Where its rating is above the limit, an adult's PIN is asked for,
/// which then holds for that title. A title without a rating passes. Without `sourceId`, it is the
/// current source's.
QCoro::Task<bool> allow(MediaItem title, QString certification, QString sourceId = {});

} // namespace AgeGate
