#include "catalog/database/catalog_request.h"

#include "store/store.h"

namespace {

QSet<QString> removedSourceIds;

} // namespace

void CatalogRequest::noteRemoved(const QString& sourceId) { removedSourceIds << sourceId; }

bool CatalogRequest::isRemoved(const QString& sourceId) {
  return removedSourceIds.contains(sourceId) && !Store::get().sources().byId(sourceId);
}
