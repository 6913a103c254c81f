/*
 * Compares saved series and films with the numbers noted for them at the last look, to find what
 * has grown since. The constructor gathers the titles once; each of the two tasks then loads its
 * own snapshot from the preferences, notes a number for every title it can look up, and saves the
 * snapshot at the end. A title that can't be looked up keeps its old number, so a failed lookup
 * neither reports it nor forgets it.
 */
#include "curation/title_watch.h"

#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/remembered.h"
#include "media/quality.h"
#include "store/playback_presence.h"
#include "store/store.h"

namespace {

/// A number for each title of each source, as it was at the last look.
class Snapshot {
public:
  Snapshot(QString key, QString sourceId)
      : _key(std::move(key)), _sourceId(std::move(sourceId)),
        _numbers(json::object(Store::get().preferences().json(_key))) {}

  /// Notes the number, and tells whether it has grown.
  bool note(const QString& title, qint64 number) {
    // The source's id is in the key because one preference holds the numbers of several sources.
    // The new number replaces the old one even when it is lower, so growth is measured from the
    // last look and not from the peak: 10, 8, 9 reports at 9.
    Json& noted = _numbers[(_sourceId + u'|' + title).toStdString()];
    const auto before = json::integer(std::exchange(noted, number));
    return before && *before < number;
  }
  void save() const { Store::get().preferences().setJsonOrRemove(_key, _numbers); }

private:
  QString _key;
  QString _sourceId;
  Json _numbers;
};

constexpr int ultraHd = 4;

int bestRankOf(const VariantGroup& card) {
  int best = std::max(Quality::qRank(card.item.name), 1);
  for (const MediaItem& version : card.versions)
    best = std::max(best, Quality::qRank(version.rawName()));
  return best;
}

} // namespace

TitleWatch::TitleWatch(Source source)
    : _source(std::move(source)), _audience(Audience::current().includingHidden()) {
  const QList<MediaItem> favorites = Store::get().favorites().items();
  for (const MediaItem& item : favorites) {
    if (item.kind == MediaKind::series) _series << SourcedItem{item, _source.id};
    if (item.kind == MediaKind::vod) _films << item;
  }
  // Favourites come first, so they have first claim on the 40 places.
  for (const MediaList& list : Store::get().lists().all())
    for (const MediaItem& item : list.items)
      if (item.kind == MediaKind::vod) _films << item;
  _series = _series.mid(0, 25);
  _films = _films.mid(0, 40);
}

QCoro::Task<QStringList> TitleWatch::grownSeries() const {
  Snapshot counts("tavlo_ep_snapshot_v1", _source.id);
  const Catalog catalog(_source);
  QStringList grown;
  const auto permitted = co_await Remembered::get().judged(_series);
  for (const auto& [series, sourceId] : permitted) {
    // Asked anew before each series, as a player may open during the waits. What was noted until
    // then is still saved below.
    if (PlaybackPresence::get().openPlayers() > 0) break;
    const auto today = co_await CatalogDb::itemToday(_source.id, _audience, series);
    if (!today) continue;
    const auto episodes = co_await within(30s, catalog.seriesEpisodes(today->id));
    const QString kept = Store::get().titleIds().keptIds(sourceId, series.kind, series.id).first();
    // An empty or failed answer is not noted: with 0 in the snapshot, the next full list would
    // pass for new episodes.
    if (episodes && !episodes->isEmpty() && counts.note(kept, episodes->size()))
      grown << Quality::cleanTitle(series.name);
  }
  counts.save();
  co_return grown;
}

QCoro::Task<QStringList> TitleWatch::filmsNowIn4k() const {
  Snapshot ranks("tavlo_qual_snapshot_v1", _source.id);
  QStringList upgraded;
  QSet<QString> met;
  for (const MediaItem& film : _films) {
    const QString title = Quality::cleanTitle(film.name);
    // A film may be both a favourite and in a list; it is looked up once.
    if (met.contains(title)) continue;
    met << title;
    const auto card = co_await CatalogDb::cardOf(_source.id, _audience, film);
    if (!card) continue;
    const int rank = bestRankOf(*card);
    // The call to note stands first so that every rank is stored, whatever it is. A film noted at
    // 3 and now at 4 is reported; one already at 4 is not.
    if (ranks.note(title, rank) && rank == ultraHd) upgraded << title;
  }
  ranks.save();
  co_return upgraded;
}
