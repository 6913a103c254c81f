#pragma once

#include "base/waiting.h"
#include "media/episode.h"
#include "media/media_item.h"
#include "store/source.h"

#include <QObject>

/// Finds what the household keeps of a panel or a portal in its list of today, for `TitleIds`: by
/// its ids, and by its names once most of that shows that the ids are new.
/// To repeat it does no harm, and where nothing has moved nothing is written.
namespace KeptIds {

/// Gives what earlier versions kept by its id alone its name, as long as the stored catalog is the
/// one that it was kept with: to be awaited before a new list is asked for. Asks the provider about
/// some series on each day on which there are such episodes.
QCoro::Task<> nameWhatHasNone(Source source);
/// Films or series, in the catalog that is stored.
QCoro::Task<> followTitles(Source source, MediaKind kind);
/// For what is remembered of a title by its id: another one after a night with new ids.
QString memoryKey(const Source& source, const QString& id);
/// Channels, of which no catalog is stored. These have just been listed, all or one category's.
/// Only where that contradicts what is kept are all asked for.
QCoro::Task<> followChannels(Source source, QList<MediaItem> listed, bool areAll);
/// The episodes of a series, by the numbers or names that they were kept with.
QCoro::Task<> followEpisodes(Source source, QString seriesId, QList<Episode> listed);

} // namespace KeptIds

/// Tells whoever keeps something by the ids of titles, or by addresses that are made of them.
class NewIds : public QObject {
  Q_OBJECT

public:
  static NewIds& get();

signals:
  /// The source's provider has given them new ids: what was told of the former ones, or fetched
  /// from there, is other titles' by now.
  void came(const QString& sourceId, MediaKind kind);
};
