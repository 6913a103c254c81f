/*
 * Judges a source's watch history by the categories in its stored catalog. The audience is first
 * narrowed to the source and, for a child, taught the stored categories of films and series. An
 * entry is then turned into a small item with the category found for its title and put to that
 * audience. Anyone else gets the list back untouched, before the titles' categories are read.
 */
#include "catalog/stored_audience.h"

#include "catalog/database/catalog_reader.h"
#include "catalog/database/catalog_request.h"

namespace {

QString titleIdOf(const WatchEntry& entry) {
  return entry.kind == MediaKind::series ? entry.seriesId() : entry.id;
}

/// By the ids of the titles; empty when the catalog can't be asked.
QCoro::Task<QHash<QString, QString>> categoriesOf(QString sourceId, MediaKind kind,
                                                  QStringList ids) {
  auto found = co_await catalogRequest::send(
      sourceId, "categoriesOf", catalogRequest::Access::read,
      [=](Sqlite& db) { return CatalogReader(db, kind).categoriesOf(ids); });
  co_return std::move(found).valueOr({});
}

} // namespace

QCoro::Task<Audience> storedAudienceIn(QString sourceId) {
  Audience audience = Audience::current().in(sourceId).includingHidden();
  if (!audience.isKids() || sourceId.isEmpty()) co_return audience;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    if (const auto categories = co_await CatalogDb::catsOf(sourceId, kind))
      audience = audience.knowing(kind, *categories);
  co_return audience;
}

QCoro::Task<QList<WatchEntry>> permittedHistory(QString sourceId, QList<WatchEntry> entries) {
  const Audience audience = co_await storedAudienceIn(sourceId);
  if (!audience.isKids() || entries.isEmpty()) co_return entries;
  // Ids of both kinds share this list and are looked up once per kind; the entry's own kind then
  // picks the answer, so a film and a series with the same id don't mix.
  QStringList ids;
  for (const WatchEntry& entry : std::as_const(entries)) ids << titleIdOf(entry);
  QHash<MediaKind, QHash<QString, QString>> categories;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    categories[kind] = co_await categoriesOf(sourceId, kind, ids);
  entries.removeIf([&](const WatchEntry& entry) {
    return !audience.allows(
        MediaItem{.kind = entry.kind,
                  .name = entry.title,
                  .categoryId = categories[entry.kind].value(titleIdOf(entry))});
  });
  co_return entries;
}
