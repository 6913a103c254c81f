#pragma once

// How `CatalogDb` sends its questions and writes to the worker. For the interface thread.

#include "catalog/catalog_db.h"
#include "catalog/database/catalog_worker.h"
#include "catalog/database/catalog_writer.h"

namespace CatalogRequest {

using Access = CatalogWorker::Access;

/// From now on a late request doesn't bring the source's file back, unless the source itself does
/// come back.
void noteRemoved(const QString& sourceId);
bool isRemoved(const QString& sourceId);

/// Runs `job(Sqlite&)` on the source's catalog.
template <class Job> auto send(const QString& sourceId, const char* op, Access access, Job job) {
  using Outcome = Result<std::invoke_result_t<Job, Sqlite&>>;
  if (isRemoved(sourceId))
    return []() -> QCoro::Task<Outcome> {
      co_return Failure(Failure::Cancelled, QStringLiteral("source removed"));
    }();
  return CatalogWorker::get().callOn(CatalogDb::pathOf(sourceId), op, access, std::move(job));
}

/// Runs `job(Sqlite&)` on a read-only connection of its own, which makes no file. Any thread.
template <class Job> auto readOnly(const QString& path, Job job) {
  Sqlite db(path, Sqlite::Mode::ReadOnly);
  return db.outcome(job(db));
}

} // namespace CatalogRequest
