/*
 * Finds the covers of series in the stored catalogs, so that history entries need not show an
 * episode's still. `resolve` gathers the series of the entries into one batch for each source and
 * skips what is known, pending or paused; `lookUp` files the answer of a batch. `coverFor` reads
 * only what is already in memory, so a new cover shows after `coversArrived`.
 */
#include "metadata/series_posters.h"

#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "media/episode_item.h"

SeriesPosters& SeriesPosters::get() {
  static SeriesPosters one;
  return one;
}

SeriesPosters::SeriesPosters() {
  // An import may have brought covers that were missing before, so the misses have to go.
  connect(&CatalogImport::get(), &CatalogImport::writtenChanged, this,
          &SeriesPosters::forgetMisses);
}

std::optional<SeriesPosters::Key> SeriesPosters::keyOf(const WatchEntry& entry,
                                                       const QString& sourceId) {
  const auto id = EpisodeItem::split(entry.id);
  const QString source = entry.sourceId.isEmpty() ? sourceId : entry.sourceId;
  if (entry.kind != MediaKind::series || !id || source.isEmpty()) return std::nullopt;
  return Key{source, id->series};
}

QCoro::Task<> SeriesPosters::resolve(QList<WatchEntry> entries, QString sourceId) {
  std::map<QString, QStringList> batches;
  for (const WatchEntry& entry : std::as_const(entries)) {
    const auto key = keyOf(entry, sourceId);
    if (!key || _known.contains(*key) || _pending.contains(*key)) continue;
    if (_pausedUntil.contains(key->first) && Clock::steady() < _pausedUntil[key->first]) continue;
    // Marked before the first wait: a second `resolve` that comes in the meantime then finds the
    // series pending and doesn't ask for it again.
    _pending << *key;
    batches[key->first] << key->second;
  }

  bool hasNews = false;
  for (const auto& [source, ids] : batches)
    if (co_await lookUp(source, ids)) hasNews = true;
  if (hasNews) emit coversArrived();
}

QCoro::Task<bool> SeriesPosters::lookUp(QString sourceId, QStringList seriesIds) {
  const auto covers = co_await CatalogDb::coversOf(sourceId, MediaKind::series, seriesIds);
  // Nothing at all may be a catalog that isn't there yet.
  if (covers.isEmpty())
    _pausedUntil.insert(sourceId, Clock::steady() + 120s);
  else
    _pausedUntil.remove(sourceId);
  for (const QString& id : std::as_const(seriesIds)) {
    // This has to happen for an empty answer too, or the series would count as pending for good
    // and never be looked up again.
    _pending.remove({sourceId, id});
    // An id without a cover is kept as an empty string, a known miss that isn't looked up again
    // until `forgetMisses`.
    if (!covers.isEmpty()) _known.insert({sourceId, id}, covers.value(id));
  }
  co_return !covers.isEmpty();
}

QString SeriesPosters::coverFor(const WatchEntry& entry, const QString& sourceId) const {
  const auto key = keyOf(entry, sourceId);
  const QString cover = key ? _known.value(*key) : QString();
  return cover.isEmpty() ? entry.cover : cover;
}

void SeriesPosters::forgetMisses() {
  _known.removeIf([](QHash<Key, QString>::iterator known) { return known->isEmpty(); });
  _pausedUntil.clear();
}
