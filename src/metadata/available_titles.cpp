/*
 * Looks up titles of the movie database in a source's catalogue index and pairs each group found
 * with its reference.
 */
#include "metadata/available_titles.h"

#include "catalog/catalog_index.h"

QCoro::Task<QList<AvailableTitle>> availableTitles(QString sourceId, QList<TmdbRef> refs,
                                                   Audience audience,
                                                   std::optional<MediaKind> kind) {
  QList<CatalogIndex::Wanted> wanted;
  for (const TmdbRef& ref : std::as_const(refs)) wanted.append({{ref.title, ref.alt}, ref.year});
  const auto found = co_await CatalogIndex::available(sourceId, audience, wanted, kind);
  QList<AvailableTitle> titles;
  // `place` indexes `refs` because `wanted` got one entry for each of them, in the same order.
  for (const auto& [group, place] : found) titles.append({group, refs.at(place)});
  co_return titles;
}
