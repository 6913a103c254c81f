#include "catalog/database/catalog_request.h"

#include "store/store.h"

namespace {

QSet<QString> removedSourceIds;

} // namespace

void catalogRequest::noteRemoved(const QString& sourceId) { removedSourceIds << sourceId; }

bool catalogRequest::isRemoved(const QString& sourceId) {
  return removedSourceIds.contains(sourceId) && !Store::get().sources().byId(sourceId);
}
