/*
 * Brings a section to its content and keeps that current. `bind` starts `load`, which shows the
 * snapshot where it may, reads the database through `hydrate` if that holds cards, and then has
 * the catalog refreshed if due. Later imports and changes of audience or sources arrive as signals
 * and lead back to `hydrate`, `bind` or `load`. A new `load` takes the next turn of `_road`, at
 * which an older one gives up; reads of the database heed `_life` instead and go on.
 */
#include "browse/loading/catalog_loader.h"

#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "catalog/catalog_refresh.h"
#include "diagnostics/telemetry.h"
#include "sources/human_error.h"
#include "store/storage/storage_reports.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

void tellOfFirstSync(bool byBackend) {
  showToast(byBackend ? I18n::l("Première synchronisation du catalogue en cours — les titres "
                                "arrivent au fur et à mesure.",
                                "First catalog sync in progress — titles stream in as they load.")
                      : I18n::l("Synchronisation du catalogue avec le portail — les titres "
                                "arrivent au fur et à mesure.",
                                "Syncing the catalog with the portal — titles stream in as they "
                                "load."),
            8s);
}

} // namespace

// Only connects the signals; the first load has to be started with `bind`. The shelf is kept by
// reference and must outlive the loader.
CatalogLoader::CatalogLoader(const TitleShelf& shelf, SectionGate& gate) : _shelf(shelf) {
  follow(gate);
}

void CatalogLoader::follow(SectionGate& gate) {
  const auto isOwn = [this](const QString& sourceId, MediaKind kind) {
    return sourceId == _shelf.source.id && kind == _shelf.kind;
  };
  CatalogImport* imports = &CatalogImport::get();
  connect(imports, &CatalogImport::stored, this,
          [this, isOwn](const QString& sourceId, MediaKind kind, bool isFinal) {
            if (!isOwn(sourceId, kind)) return;
            // Parts of a running sync set this and the final one clears it. The snapshot owed from
            // here on is written by `hydrate` once a read is whole.
            _isSyncing = !isFinal;
            _owesSnapshot = true;
            emit outdated();
          });
  connect(imports, &CatalogImport::firstSyncBegan, this,
          [isOwn](const QString& sourceId, MediaKind kind, bool byBackend) {
            if (isOwn(sourceId, kind)) tellOfFirstSync(byBackend);
          });

  connect(&StorageReports::get(), &StorageReports::savingResumed, this, [this] {
    if (_state == State::Failed) bind();
  });
  gate.follow(*this, {&CatalogLoader::outdated}, [this] { detach(hydrate()); });
  gate.follow<StoreEvents>(Store::get(), {&Store::audienceChanged}, [this] {
    // `_readFor` is empty before the first read, and then there is nothing to repeat. A signal
    // that leaves the audience as it was read for does nothing either.
    if (_readFor && _readFor != Audience::current()) detach(hydrate());
  });
  gate.follow<StoreEvents>(Store::get(), {&Store::sourcesChanged}, [this] {
    // `bind` notes the count, so one resync starts the section over once. Other changes of the
    // sources merely give a failed section another try.
    if (Store::get().sources().resyncCount() != _boundResync)
      bind();
    else if (_state == State::Failed)
      emit retryDue();
  });
  gate.follow(*this, {&CatalogLoader::retryDue}, [this] {
    // The timer isn't stopped when content arrives by another way, so the state is checked again.
    if (_state == State::Failed) detach(load());
  });
}

void CatalogLoader::bind() {
  _boundResync = Store::get().sources().resyncCount();
  if (_shelf.source.id.isEmpty()) _state = State::NoSource;
  // `Ready` is left as it is, so that a resync keeps the present content in place while it loads.
  if (_state == State::Failed) _state = State::Loading;
  emit stateChanged();
  if (_state != State::NoSource) detach(load());
}

QCoro::Task<> CatalogLoader::load() {
  const auto wanted = _road.next();
  // The pause follows only a snapshot that was really shown; without one the database is asked at
  // once.
  if (!_hydrated && co_await showSnapshot()) co_await delay(snapshotLead);
  if (!wanted()) co_return;

  const auto hasCards = co_await CatalogDb::migrateFromNdjsonIfEmpty(_shelf.source.id, _shelf.kind);
  if (!wanted()) co_return;
  // A failed check counts as an empty store. `_hydrated` then goes back to false, so that the
  // import is announced as awaited and its failure is told.
  if (hasCards.valueOr(false))
    co_await hydrate();
  else
    _hydrated = false;
  if (!wanted()) co_return;

  setImporting(!_hydrated);
  const ImportOutcome outcome = co_await CatalogRefresh::ifDue(_shelf.source, _shelf.kind);
  if (!wanted()) co_return;
  setImporting(false);
  // A written import makes itself known through `stored`, which leads to `hydrate`. If it was
  // neither written nor failed, the database is read here after all.
  if (_hydrated || outcome.status == ImportStatus::Written) co_return; // see `follow`
  if (outcome.status != ImportStatus::Failed) co_return co_await hydrate();
  fail(outcome.sentence());
  // Other failures wait for an outside event, such as a change of the sources. The pauses start
  // over once `show` has had content.
  if (outcome.failure && outcome.failure->isPassing())
    _retryTimer.once(_retryPauses.next(), [this] { emit retryDue(); });
}

QCoro::Task<bool> CatalogLoader::showSnapshot() {
  const auto wanted = _road.now();
  const Audience audience = Audience::current();
  // It knows one category of each title, and all of them decide what a child may see.
  if (audience.isRestricted()) co_return false;
  const auto snapshot = co_await CatalogCache::readHome(_shelf.source.id, _shelf.kind, audience);
  // The database may have answered meanwhile, and its content mustn't give way to the older
  // snapshot.
  if (!wanted() || _hydrated) co_return false;
  _owesSnapshot = _owesSnapshot || !snapshot;
  if (!snapshot) co_return false;
  CatalogContent content = CatalogContent::of(*snapshot);
  content.categories = content.categories.permitted(audience);
  show(std::move(content));
  co_return true;
}

/// A portal's sync may write faster than this reads: what is asked meanwhile makes one more round.
QCoro::Task<> CatalogLoader::hydrate() {
  const auto alive = _life.now();
  // One read runs at a time. A call during it leaves this mark and returns; the loop clears the
  // mark before it reads, so five calls during one read make a single further round.
  _readsAgain = true;
  if (std::exchange(_isReading, true)) co_return;
  while (std::exchange(_readsAgain, false)) {
    _readFor = Audience::current();
    auto content = co_await CatalogContent::read(_shelf.source.id, _shelf.kind, *_readFor, alive);
    if (!alive()) co_return;
    if (!content) {
      Telemetry::event("db-hydrate-fail", {{"kind", kindName(_shelf.kind)},
                                           {"err", content.failure().detail.left(120)}});
      if (_state != State::Ready) fail(humanError(content.failure()));
      // Goes to the loop's condition, so a round asked for during the failed read still takes
      // place.
      continue;
    }
    _hydrated = true;
    show(std::move(*content));
    // Asked after `show`, whose signals may have called for another round. If the read isn't
    // whole, `_owesSnapshot` is left untouched for a later one.
    const bool isWhole = !_isSyncing && !_readsAgain;
    if (isWhole && std::exchange(_owesSnapshot, false))
      if (const auto snapshot = _content.toSnapshot())
        detach(CatalogCache::writeHome(_shelf.source.id, _shelf.kind, *snapshot));
    emit hydrated(isWhole);
  }
  _isReading = false;
}

void CatalogLoader::show(CatalogContent content) {
  // Content and state are both set before the first signal, so that a listener never sees one
  // without the other.
  _content = std::move(content);
  _state = State::Ready;
  _retryPauses.reset();
  emit contentChanged();
  emit stateChanged();
}

void CatalogLoader::fail(const QString& sentence) {
  _error = sentence;
  _state = State::Failed;
  emit stateChanged();
}

void CatalogLoader::setImporting(bool importing) {
  // `load` also clears a flag that was never set, and that mustn't send a signal.
  if (std::exchange(_importing, importing) != importing) emit stateChanged();
}
