#include "catalog/catalog_import.h"

#include "base/app_log.h"
#include "base/files.h"
#include "base/worker.h"
#include "catalog/catalog.h"
#include "catalog/catalog_cache.h"
#include "catalog/catalog_db.h"
#include "catalog/kept_ids.h"
#include "catalog/portal_sync.h"
#include "diagnostics/telemetry.h"
#include "sources/category_lists.h"
#include "sources/m3u_service.h"
#include "sources/patience.h"

#include <QDir>

namespace {

constexpr Millis freshFor = 10min;

QDir downloadFolder() { return {Paths::data(u"import"_qs)}; }

QString downloadPrefix(const QString& sourceId, MediaKind kind) {
  return u"catimport_%1_%2_"_qs.arg(Files::safeName(sourceId), kindName(kind));
}

void removeDownloads(const QString& prefix) {
  QDir folder = downloadFolder();
  for (const QString& name : folder.entryList({prefix + u'*'}, QDir::Files)) folder.remove(name);
}

QString freshDownloadPath(const QString& sourceId, MediaKind kind) {
  const QDir folder = downloadFolder();
  folder.mkpath(u"."_qs);
  const QString prefix = downloadPrefix(sourceId, kind);
  removeDownloads(prefix);
  return folder.filePath(prefix + QString::number(Clock::nowMs() * 1000) + u".json"_qs);
}

ImportOutcome journaled(MediaKind kind, const Failure& failure) {
  AppLog::add(u"prep"_qs, u"import %1 failed: %2"_qs.arg(kindName(kind), failure.detail));
  return {.failure = failure};
}

QCoro::Task<ImportOutcome> importWholeList(Catalog panel, MediaKind kind,
                                           QList<Category> categories, bool refresh) {
  const QString id = panel.source().id;
  const QString path = co_await inBackground([=] { return freshDownloadPath(id, kind); });
  const Result<qint64> size =
      co_await patiently([=] { return panel.downloadCatalogTo(kind, path); });
  if (!size) co_return journaled(kind, size.failure());
  co_return co_await CatalogDb::importFile(id, kind, path, categories, refresh);
}

/// What is stored of these categories, whose lists didn't come.
QList<MediaItem> withStored(CategoryTitles titles, const QList<MediaItem>& stored) {
  QHash<QString, qsizetype> places;
  for (const MediaItem& title : std::as_const(titles.items)) places.insert(title.id, places.size());
  for (const MediaItem& title : stored) {
    QStringList ids = title.otherCategoryIds() << title.categoryId;
    ids.removeIf([&](const QString& id) { return !titles.missing.contains(id); });
    if (const auto place = places.constFind(title.id); place != places.cend())
      for (const QString& id : std::as_const(ids)) titles.items[*place].addCategory(id);
    else if (!ids.isEmpty())
      titles.items << title;
  }
  return std::move(titles.items);
}

/// None where the panel has nothing by category either.
QCoro::Task<std::optional<ImportOutcome>>
importByCategory(Catalog panel, MediaKind kind, QList<Category> categories, bool refresh) {
  const QString id = panel.source().id;
  auto titles = co_await panel.titlesByCategory(kind);
  if (!titles) co_return journaled(kind, titles.failure());
  if (titles->items.isEmpty()) co_return std::nullopt;
  if (!titles->missing.isEmpty()) {
    const auto stored = co_await CatalogDb::ungrouped(id, kind);
    if (!stored) co_return journaled(kind, stored.failure());
    titles->items = co_await inBackground([=] { return withStored(*titles, *stored); });
  }
  co_return co_await CatalogDb::importTitles(id, kind, std::move(titles->items), categories,
                                             refresh);
}

QCoro::Task<ImportOutcome> downloadAndStore(Catalog panel, MediaKind kind, bool refresh) {
  const auto listed = co_await patiently([=] { return panel.categories(kind); });
  // Without them the cards for adults would be stored as everybody's.
  if (!listed) co_return journaled(kind, listed.failure());
  const ImportOutcome whole = co_await importWholeList(panel, kind, *listed, refresh);
  const bool isGiven = whole.failure ? !CategoryLists::isOfOneList(*whole.failure) : whole.n > 0;
  if (isGiven || listed->isEmpty()) co_return whole;
  const auto parts = co_await importByCategory(panel, kind, *listed, refresh);
  // Where all fails, the first answer tells most.
  co_return parts && (parts->succeeded() || !whole.failure) ? *parts : whole;
}

QCoro::Task<ImportOutcome> importPanel(Catalog panel, MediaKind kind, bool refresh) {
  ImportOutcome outcome = co_await downloadAndStore(panel, kind, refresh);
  if (outcome.succeeded()) co_await KeptIds::followTitles(panel.source(), kind);
  // Panels turn away a wrong login and an expired one alike, some with a 200 that is no list.
  if (outcome.failure &&
      (outcome.failure->kind == Failure::Refused || outcome.failure->kind == Failure::Unreadable))
    outcome.account = co_await panel.signIn();
  co_return outcome;
}

QCoro::Task<ImportOutcome> importPlaylist(Catalog playlist, MediaKind kind, bool refresh) {
  const QString id = playlist.source().id;
  auto cards = co_await playlist.catalogGroups(kind);
  if (!cards) co_return journaled(kind, cards.failure());
  const qint64 count = cards->size();
  if (count == 0) co_return ImportOutcome{ImportStatus::Empty};
  const QList<Category> categories = (co_await playlist.categories(kind)).valueOr({});

  if (refresh && co_await CatalogDb::isStored(id, kind, categories, *cards))
    co_return ImportOutcome{ImportStatus::Unchanged, count};
  const auto written = co_await CatalogDb::replaceAll(id, kind, categories, std::move(*cards));
  co_return written ? ImportOutcome{ImportStatus::Written, count}
                    : journaled(kind, written.failure());
}

QCoro::Task<ImportOutcome> importPortal(Source portal, MediaKind kind, bool refresh) {
  const auto stored = [id = portal.id](MediaKind kind) {
    emit CatalogImport::get().stored(id, kind, false);
  };
  const auto began = [id = portal.id, kind](PortalSync::Way way) {
    emit CatalogImport::get().firstSyncBegan(id, kind, way == PortalSync::Way::Backend);
  };
  const ImportOutcome outcome = co_await PortalSync::run(portal, kind, refresh, {stored, began});
  if (outcome.succeeded()) co_await KeptIds::followTitles(portal, kind);
  // Some portals have series among their films.
  if (outcome.status == ImportStatus::Written && kind == MediaKind::vod)
    co_await KeptIds::followTitles(portal, MediaKind::series);
  co_return outcome;
}

QCoro::Task<ImportOutcome> importKind(Source source, MediaKind kind, bool refresh) {
  switch (source.type) {
  case SourceType::xtream: co_return co_await importPanel(Catalog(source), kind, refresh);
  case SourceType::m3u: co_return co_await importPlaylist(Catalog(source), kind, refresh);
  case SourceType::stalker: break;
  }
  co_return co_await importPortal(source, kind, refresh);
}

QCoro::Task<ImportOutcome> importSeriesAfter(Pending<ImportOutcome> films, Source source) {
  const Millis start = Clock::steady();
  const ImportOutcome ofFilms = co_await films;
  ImportOutcome ofSeries = co_await importKind(source, MediaKind::series, false);

  const qint64 ms = (Clock::steady() - start).count();
  const qint64 filmCount = ofFilms.succeeded() ? ofFilms.n : -1;
  const qint64 seriesCount = ofSeries.succeeded() ? ofSeries.n : -1;
  AppLog::add(u"prep"_qs, u"background import %1 vod=%2 series=%3 in %4s"_qs.arg(
                              source.id, QString::number(filmCount), QString::number(seriesCount),
                              QString::number(ms / 1000)));
  Telemetry::event(u"source_import"_qs, {{"ms", ms}, {"vod", filmCount}, {"series", seriesCount}});
  co_return ofSeries;
}

} // namespace

CatalogImport& CatalogImport::get() {
  static CatalogImport imports;
  return imports;
}

template <class Start>
Pending<ImportOutcome> CatalogImport::joinOrStart(const Key& key, Start start) {
  const auto [entry, isNew] = _running.try_emplace(key);
  const Pending<ImportOutcome> import = entry->second;
  if (!isNew) return import;
  whenDone(answerOr(ImportOutcome(), start()), [this, key, import](const ImportOutcome& outcome) {
    _running.erase(key);
    if (outcome.succeeded()) _doneAtMs[key] = Clock::nowMs();
    if (outcome.status == ImportStatus::Written) {
      noteWritten();
      emit stored(key.first, key.second, true);
    }
    import.resolve(outcome);
  });
  return import;
}

QCoro::Task<ImportOutcome> CatalogImport::run(const Source& source, MediaKind kind, bool refresh) {
  return asTask(joinOrStart({source.id, kind}, [&] { return importKind(source, kind, refresh); }));
}

CatalogImport::Both CatalogImport::background(const Source& source) {
  const auto films = joinOrStart({source.id, MediaKind::vod},
                                 [&] { return importKind(source, MediaKind::vod, false); });
  return {films, joinOrStart({source.id, MediaKind::series},
                             [&] { return importSeriesAfter(films, source); })};
}

bool CatalogImport::busy(const QString& sourceId) const {
  return running(sourceId, MediaKind::vod) || running(sourceId, MediaKind::series);
}

std::optional<Pending<ImportOutcome>> CatalogImport::running(const QString& sourceId,
                                                             MediaKind kind) const {
  const auto entry = _running.find({sourceId, kind});
  return entry == _running.end() ? std::nullopt : std::optional(entry->second);
}

bool CatalogImport::freshlyImported(const QString& sourceId, MediaKind kind) const {
  const auto done = _doneAtMs.find({sourceId, kind});
  return done != _doneAtMs.end() && Millis(Clock::nowMs() - done->second) < freshFor;
}

void CatalogImport::noteWritten() {
  ++_written;
  emit writtenChanged();
}

QCoro::Task<> CatalogImport::discard(QString sourceId) {
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    _doneAtMs.erase({sourceId, kind});
    if (!running(sourceId, kind)) removeDownloads(downloadPrefix(sourceId, kind));
  }
  CatalogCache::remove(sourceId);
  QFile::remove(M3uService::idsFile(sourceId));
  return CatalogDb::remove(sourceId);
}

void CatalogImport::removeLeftoverDownloads() { removeDownloads(u"catimport_"_qs); }
