#pragma once

#include "base/waiting.h"
#include "media/epg_program.h"

/// What `Catalog` asks of the TV guide, which is built on it.
namespace catalogHooks {

/// At most `count` programmes of the source's stored guide that have not ended.
inline std::function<QCoro::Task<QList<EpgProgram>>(QString sourceId, QString channelId, int count)>
    guidePrograms;
/// All that the stored guide holds of a channel, the past included.
inline std::function<QCoro::Task<QList<EpgProgram>>(QString sourceId, QString channelId)>
    guideArchive;
/// A panel has told a channel's next programmes: for the guide's search.
inline std::function<void(const QString& sourceId, const QString& channelId,
                          const QList<EpgProgram>& programs)>
    shortGuideSeen;

} // namespace catalogHooks
