#include "catalog/database/catalog_worker.h"

#include "base/app_log.h"
#include "catalog/database/catalog_schema.h"

#include <QCoreApplication>

CatalogWorker& CatalogWorker::get() {
  static std::unique_ptr<CatalogWorker> worker;
  if (!worker) {
    worker.reset(new CatalogWorker);
    qAddPostRoutine([] { worker.reset(); });
  }
  return *worker;
}

QCoro::Task<> CatalogWorker::remove(QString path) {
  return _thread.run([this, path] { closeAndRemove(path); });
}

Millis CatalogWorker::timeLimit(Access access) {
  if (access == Access::Write) return 180s;
  return WriteInFlight::count > 0 ? 200s : 25s;
}

Failure CatalogWorker::timedOut(const char* op) {
  return {Failure::Timeout, uR"(catalog db "%1" timed out)"_qs.arg(op)};
}

Failure CatalogWorker::stopped(const std::exception& error) {
  return {Failure::Other, u"catalog db stopped: %1"_qs.arg(error.what())};
}

void CatalogWorker::journal(int request, const char* op, const Failure& failure) {
  AppLog::add(u"db"_qs, u"request %1 (%2) failed: %3"_qs.arg(request).arg(op, failure.detail));
}

Result<Sqlite*> CatalogWorker::connectionTo(const QString& path) {
  if (_db && path == _path) return _db.get();
  auto opened = CatalogSchema::open(path);
  if (!opened) return opened.failure();
  _db = std::move(*opened);
  _path = path;
  // `tidyUp` moves the log into the file once a write is answered, so its caller needn't wait.
  _db->runScript("PRAGMA wal_autocheckpoint=0; PRAGMA journal_size_limit=0");
  return _db.get();
}

void CatalogWorker::tidyUp(Access after) {
  if (!_db) return;
  if (_db->isDamaged()) {
    // Not even an import could replace it. The next one starts from an empty file.
    closeAndRemove(_path);
  } else if (after == Access::Write) {
    _db->runScript("PRAGMA wal_checkpoint(PASSIVE)");
    std::ignore = _db->outcome(); // What stays in the log is just as safe.
  }
}

void CatalogWorker::closeAndRemove(const QString& path) {
  if (path == _path) _db.reset();
  CatalogSchema::removeFiles(path);
}
