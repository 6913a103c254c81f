#include "catalog/database/catalog_schema.h"

#include "base/app_log.h"
#include "base/clock.h"
#include "media/catalog_keys.h"
#include "media/quality.h"

#include <QFile>

namespace {

/// Raise these with the rules of `Quality::dedupe` and `CardRow`, and of `sagaKey`: stored catalogs
/// then follow.
const QString groupingRules = u"12"_qs;
const QString sagaKeyRules = u"5"_qs;

// Run at every opening; there is no other schema evolution.
constexpr const char* tables = R"(
  PRAGMA page_size=8192;
  PRAGMA cache_size=-8000;
  PRAGMA journal_mode=WAL;
  PRAGMA synchronous=NORMAL;
  PRAGMA temp_store=MEMORY;
  CREATE TABLE IF NOT EXISTS meta(k TEXT PRIMARY KEY, v TEXT);
  CREATE TABLE IF NOT EXISTS cats(
    kind TEXT NOT NULL, id TEXT NOT NULL, name TEXT NOT NULL, pos INTEGER, PRIMARY KEY(kind, id));
  CREATE TABLE IF NOT EXISTS items(
    kind TEXT NOT NULL, id TEXT NOT NULL, name TEXT NOT NULL, clean TEXT NOT NULL,
    lname TEXT NOT NULL, cover TEXT DEFAULT '', ext TEXT DEFAULT 'mp4', rating REAL, cat_id TEXT,
    ts INTEGER NOT NULL DEFAULT 0, yr INTEGER NOT NULL DEFAULT 0, rd INTEGER NOT NULL DEFAULT 0,
    adult INTEGER NOT NULL DEFAULT 0, saga TEXT DEFAULT '', fr INTEGER NOT NULL DEFAULT 0,
    en INTEGER NOT NULL DEFAULT 0, arch INTEGER NOT NULL DEFAULT 0, raw TEXT DEFAULT '',
    vars TEXT DEFAULT '', PRIMARY KEY(kind, id));
  CREATE TABLE IF NOT EXISTS item_ver(
    kind TEXT NOT NULL, vid TEXT NOT NULL, gid TEXT NOT NULL, cat TEXT, PRIMARY KEY(kind, vid));
  DROP INDEX IF EXISTS ix_ver_cat;
)";

struct Index {
  const char* name;
  const char* columns;
};
constexpr Index indexes[] = {{"ix_cat", "items(kind, cat_id)"},
                             {"ix_ts", "items(kind, ts DESC)"},
                             {"ix_rd", "items(kind, rd DESC)"},
                             {"ix_rating", "items(kind, rating DESC)"},
                             {"ix_year", "items(kind, yr DESC, ts DESC)"},
                             {"ix_clean", "items(clean)"},
                             {"ix_saga", "items(kind, saga)"},
                             // All that a search looks at, in a tenth of the table's size.
                             {"ix_title", "items(kind, lname, clean, yr, ts, adult, cat_id)"},
                             {"ix_ver_cat_gid", "item_ver(kind, cat, gid)"},
                             {"ix_ver_gid", "item_ver(kind, gid)"}};

QString meta(Sqlite& db, const QString& key) {
  return db.text({"SELECT v FROM meta WHERE k=?", {key}});
}

void setMeta(Sqlite& db, const QString& key, const QString& value) {
  db.run({"INSERT OR REPLACE INTO meta(k,v) VALUES(?, ?)", {key, value}});
}

void rebuildSagaKeys(Sqlite& db) {
  db.runScript("BEGIN IMMEDIATE");
  Statement update = db.prepare("UPDATE items SET saga=? WHERE rowid=?");
  for (Statement card = db.prepare("SELECT rowid, name FROM items NOT INDEXED"); card.next();)
    update.run(sagaKey(Quality::cleanTitle(card.text(1))), card.integer(0));
  setMeta(db, u"keysv"_qs, sagaKeyRules);
  db.runScript("COMMIT");
}

std::unique_ptr<Sqlite> opened(const QString& path) {
  auto db = std::make_unique<Sqlite>(path, Sqlite::Mode::ReadWrite);
  db->runScript(tables);
  CatalogSchema::createIndexes(*db);
  if (meta(*db, u"keysv"_qs) != sagaKeyRules && !db->hasFailed()) {
    rebuildSagaKeys(*db);
    std::ignore = db->outcome(); // The old keys do until the next opening.
  }
  return db;
}

} // namespace

Result<std::unique_ptr<Sqlite>> CatalogSchema::open(const QString& path) {
  auto db = opened(path);
  if (db->isDamaged()) {
    AppLog::add(u"prep"_qs, u"damaged catalog replaced by an empty one"_qs);
    db.reset();
    removeFiles(path);
    db = opened(path);
  }
  if (const Result<> opening = db->outcome(); !opening) return opening.failure();
  return db;
}

void CatalogSchema::removeFiles(const QString& path) {
  for (const char* suffix : {"", "-wal", "-shm", "-journal"}) QFile::remove(path + suffix);
}

void CatalogSchema::dropIndexes(Sqlite& db) {
  for (const Index& index : indexes) db.run(Sql("DROP INDEX IF EXISTS ") + index.name);
}

void CatalogSchema::createIndexes(Sqlite& db) {
  for (const Index& index : indexes)
    db.run(Sql("CREATE INDEX IF NOT EXISTS ") + index.name + " ON " + index.columns);
}

QString KindStamps::written() const { return meta(_db, "written_" + _kind); }

bool KindStamps::hasVersions() const {
  return _db.integer({"SELECT EXISTS(SELECT 1 FROM meta WHERE k=? AND v=?) "
                      "AND EXISTS(SELECT 1 FROM item_ver WHERE kind=?)",
                      {"ver_" + _kind, written(), _kind}});
}

bool KindStamps::groupStale() const {
  return meta(_db, "groupv_" + _kind) != groupingRules + u'@' + written();
}

void KindStamps::markWritten() {
  // Never the same twice: a regrouping tells by it that an import came in between.
  const qint64 now = Clock::nowMs();
  setMeta(_db, "written_" + _kind, QString::number(now + (now == written().toLongLong())));
}

void KindStamps::markVersions() { setMeta(_db, "ver_" + _kind, written()); }

void KindStamps::markGrouped() {
  setMeta(_db, "groupv_" + _kind, groupingRules + u'@' + written());
}

qint64 KindStamps::lastWrittenMs(Sqlite& db) {
  return std::max(KindStamps(db, MediaKind::vod).written().toLongLong(),
                  KindStamps(db, MediaKind::series).written().toLongLong());
}
