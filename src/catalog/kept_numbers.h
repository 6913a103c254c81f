#pragma once

#include "base/waiting.h"
#include "media/episode.h"
#include "media/media_item.h"
#include "store/source.h"

/// Finds what the household keeps of a panel in its list of today, for `TitleNumbers`. To repeat it
/// does no harm, and where nothing has moved nothing is written.
namespace KeptNumbers {

/// Films or series, in the catalog that is stored.
QCoro::Task<> followTitles(Source source, MediaKind kind);
/// For what is remembered of a title by its id: another one after a night with new ids.
QString memoryKey(const Source& source, const QString& id);
/// The episodes of a series, by the season and number that their names tell.
void followEpisodes(const Source& source, const QString& seriesId, const QList<Episode>& listed);

} // namespace KeptNumbers
