#pragma once

#include "base/waiting.h"
#include "media/episode.h"
#include "media/media_item.h"
#include "store/source.h"

#include <QObject>

/// Finds what the household keeps of a panel in its list of today, for `TitleNumbers`. To repeat it
/// does no harm, and where nothing has moved nothing is written.
namespace KeptNumbers {

/// Films or series, in the catalog that is stored.
QCoro::Task<> followTitles(Source source, MediaKind kind);
/// Channels, of which no catalog is stored. These have just been listed, all or one category's.
/// Only where that contradicts what is kept are all asked for.
QCoro::Task<> followChannels(Source source, QList<MediaItem> listed, bool areAll);
/// The episodes of a series, by the season and number that their names tell.
void followEpisodes(const Source& source, const QString& seriesId, const QList<Episode>& listed);

} // namespace KeptNumbers

/// Tells whoever keeps something by the ids of titles, or by addresses that are made of them.
class NewNumbers : public QObject {
  Q_OBJECT

public:
  static NewNumbers& get();

signals:
  /// The source's provider has given them new ids: what was told of the former ones, or fetched
  /// from there, is other titles' by now.
  void came(const QString& sourceId, MediaKind kind);
};
