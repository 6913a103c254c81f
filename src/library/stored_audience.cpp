/*
 * Only a child's audience costs database reads; a kind whose categories can't be had leaves the
 * audience as it was.
 */
#include "library/stored_audience.h"

#include "catalog/catalog_db.h"

QCoro::Task<Audience> storedAudienceIn(QString sourceId) {
  Audience audience = Audience::current().in(sourceId).includingHidden();
  if (!audience.isKids()) co_return audience;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    if (const auto categories = co_await CatalogDb::catsOf(sourceId, kind))
      audience = audience.knowing(kind, *categories);
  co_return audience;
}
