#include "catalog/catalog_refresh.h"

#include "catalog/catalog.h"
#include "catalog/catalog_cache.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "catalog/kept_ids.h"
#include "catalog/portal_sync.h"
#include "store/personal/keys.h"
#include "store/playback_presence.h"
#include "store/store.h"

namespace {

constexpr Millis pause = 10min;

/// Source, kind, and the store's count of resyncs.
using Key = std::tuple<QString, MediaKind, int>;

std::map<Key, qint64> lastNetRefresh;

bool wasAskedLately(const Key& key) {
  const auto last = lastNetRefresh.find(key);
  return last != lastNetRefresh.end() && Millis(Clock::nowMs() - last->second) < pause;
}

/// Fetches a list that hasn't come today.
QCoro::Task<> renewList(Source source, MediaKind kind) {
  const QString key = Keys::renewed(source.id) + u'_' + kindName(kind);
  const QString today = Clock::now().date().toString(Qt::ISODate);
  if (Store::get().preferences().text(key) == today) co_return;
  if (!co_await CatalogDb::hasCatalog(source.id, kind)) co_return;
  const ImportOutcome outcome = co_await CatalogRefresh::ifDue(source, kind);
  // Less than ten minutes after a failure nobody was asked.
  const bool hasCome = !source.listsAtOnce() || outcome.status == ImportStatus::Empty ||
                       CatalogImport::get().freshlyImported(source.id, kind);
  if (hasCome && outcome.status != ImportStatus::Failed)
    Store::get().preferences().setText(key, today);
}

/// What plays from a playlist may end when that is fetched anew, so only one that is here already
/// is stored. A portal is asked page by page.
bool mayAskBesideAPlayer(const Source& source) {
  return source.addressesLast() || (source.listsAtOnce() && Catalog(source).knownGuideUrl());
}

} // namespace

QCoro::Task<ImportOutcome> CatalogRefresh::ifDue(Source source, MediaKind kind) {
  CatalogImport& imports = CatalogImport::get();
  if (const auto running = imports.running(source.id, kind)) {
    ImportOutcome outcome = co_await Pending(*running);
    if (outcome.succeeded()) co_return outcome;
  }
  const bool hasCards = co_await CatalogDb::hasCatalog(source.id, kind);
  if (!source.listsAtOnce()) co_return co_await imports.run(source, kind, hasCards);

  const Key key{source.id, kind, Store::get().sources().resyncCount()};
  if (hasCards && (wasAskedLately(key) || imports.freshlyImported(source.id, kind)))
    co_return ImportOutcome{ImportStatus::Unchanged};
  lastNetRefresh[key] = Clock::nowMs();
  ImportOutcome outcome = co_await imports.run(source, kind, hasCards);
  if (outcome.status == ImportStatus::Empty) lastNetRefresh.erase(key);
  co_return outcome;
}

QCoro::Task<> CatalogRefresh::renewAll(std::function<void()> onNewDay) {
  static auto& namedOn = *new QHash<QString, QDate>;
  const SourceList& sources = Store::get().sources();
  const QString current = sources.currentId();
  for (const QString& id : QStringList{current} + sources.idsBesides(current)) {
    const Source* const known = sources.byId(id);
    if (!known || (id != current && !known->addressesLast())) continue;
    const Source source = *known;
    const bool isBesideAPlayer = PlaybackPresence::get().openPlayers() > 0;
    if (NetworkInUse::byAny() || (isBesideAPlayer && !mayAskBesideAPlayer(source))) continue;
    const QDate today = Clock::now().date();
    const bool isFirstToday = std::exchange(namedOn[id], today) != today;
    if (isFirstToday) co_await KeptIds::nameWhatHasNone(source);
    for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
      co_await renewList(source, kind);
    if (isFirstToday && id == current) onNewDay();
  }
}

QCoro::Task<> CatalogRefresh::renewAgain(QString sourceId) {
  co_await PortalSync::makeDue(sourceId);
  Preferences& preferences = Store::get().preferences();
  for (const QString& key : preferences.keys(Keys::renewed(sourceId) + u'_'))
    preferences.remove(key);
}

QCoro::Task<bool> CatalogRefresh::isComplete(Source source, MediaKind kind) {
  co_return co_await CatalogDb::hasCatalog(source.id, kind) &&
      (source.listsAtOnce() || co_await PortalSync::isComplete(source.id, kind));
}

void CatalogRefresh::forgetNetMemo(const QString& sourceId) {
  std::erase_if(lastNetRefresh,
                [&](const auto& ask) { return std::get<0>(ask.first) == sourceId; });
}

QCoro::Task<> CatalogRefresh::clearCaches(QString sourceId) {
  CatalogCache::clearAll();
  Catalog::forget(sourceId); // and with it the downloaded playlist
  co_await CatalogDb::clear(sourceId);
  forgetNetMemo(sourceId);
  co_await Store::get().sources().forceResync(sourceId);
  if (const Source* source = Store::get().sources().byId(sourceId))
    std::ignore = CatalogImport::get().background(*source);
}
