#include "catalog/maintenance.h"

#include "base/app_log.h"
#include "base/files.h"
#include "base/pattern.h"
#include "base/worker.h"
#include "catalog/catalog_db.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"

#include <QDir>

namespace {

const auto cacheMovedKey = u"tavlo_maint_cache_moved_v1"_qs;
const auto lastMaintenanceKey = u"tavlo_maint_last_v1"_qs;

/// The file-name form of the id of the source that a catalog file belongs to; else empty.
QString sourceOfFile(const QString& name) {
  static const Pattern database(uR"(^catalog_(.+)\.db(?:-wal|-shm|-journal)?$)");
  static const Pattern document(uR"(^(?:catalog|home)_(.+?)(?:_vod|_series|_live)?\.json$)");
  static const Pattern playlistIds(uR"(^playlist_(.+)\.ids$)");
  for (const Pattern* pattern : {&database, &document, &playlistIds})
    if (const auto match = pattern->match(name)) return match.text(1);
  return {};
}

QCoro::Task<QFileInfoList> orphanCatalogs() {
  QFileInfoList files =
      co_await inBackground([] { return QDir(Paths::data()).entryInfoList(QDir::Files); });
  // Asked after the listing: a source that is added later has no file in it.
  const SourceList& sources = Store::get().sources();
  if (sources.isLockedAway()) co_return {};
  QSet<QString> known{QString()};
  for (const Source& source : sources.all()) known << Files::safeName(source.id);
  files.removeIf(
      [&](const QFileInfo& file) { return known.contains(sourceOfFile(file.fileName())); });
  co_return files;
}

QCoro::Task<QFileInfoList> deadMirrors() {
  QFileInfoList dead = co_await inBackground([cutoff = Clock::now().addSecs(-6 * 3600)] {
    auto downloads = QDir(Paths::data("import")).entryInfoList({"catimport_*.json"}, QDir::Files);
    downloads.removeIf([&](const QFileInfo& file) { return file.lastModified() > cutoff; });
    return downloads;
  });
  const QList<Source> sources = Store::get().sources().all();
  for (const Source& source : sources) {
    if (!co_await CatalogDb::hasAnyCatalog(source.id)) continue;
    for (const char* kind : {"vod", "series"})
      dead << QFileInfo(
          Paths::data(u"catalog_%1_%2.json"_qs.arg(Files::safeName(source.id), kind)));
  }
  co_return dead;
}

struct Freed {
  int files = 0;
  qint64 bytes = 0;
};

Freed removeFiles(const QFileInfoList& files) {
  Freed freed;
  for (const QFileInfo& file : files) {
    const qint64 size = file.size();
    if (!QFile::remove(file.filePath())) continue;
    ++freed.files;
    freed.bytes += size;
  }
  return freed;
}

QCoro::Task<> moveCacheOnce() {
  Preferences& preferences = Store::get().preferences();
  if (preferences.flag(cacheMovedKey) == true) co_return;
  const int moved = co_await Store::get().cache().movePreferenceEntriesToDisk();
  preferences.setFlag(cacheMovedKey, true);
  if (moved > 0) AppLog::add("maint", u"moved %1 cache entries out of preferences"_qs.arg(moved));
}

} // namespace

QCoro::Task<> Maintenance::runIfDue() {
  co_await moveCacheOnce();
  Preferences& preferences = Store::get().preferences();
  const Millis since(Clock::nowMs() - preferences.integer(lastMaintenanceKey).value_or(0));
  if (since < std::chrono::weeks(1)) co_return;
  preferences.setInteger(lastMaintenanceKey, Clock::nowMs());

  QFileInfoList stale = co_await deadMirrors();
  stale += co_await orphanCatalogs();
  const Freed freed = co_await inBackground([stale] { return removeFiles(stale); });
  if (const int purged = co_await Store::get().cache().purgeStale())
    AppLog::add("maint", u"purged %1 stale info-cache entries"_qs.arg(purged));
  if (freed.files == 0) co_return;
  const qint64 mb = freed.bytes >> 20;
  AppLog::add("maint", u"purged %1 stale cache file(s), %2 MB"_qs.arg(freed.files).arg(mb));
  Telemetry::event("maintenance", {{"files", freed.files}, {"mb", mb}});
}
