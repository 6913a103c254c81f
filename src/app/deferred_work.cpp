/*
 * Spreads background work over the first minute after the start and repeats part of it every ten
 * minutes. One-shot timers begin preloading, the media engine, maintenance and tuning, while
 * `completeCatalog` and `regroupWhenQuiet` set their own timers again as long as work is left or
 * must wait. Both of these note the sources they have taken on, so that each source gets one turn,
 * unless an unfinished import gives it back.
 */
#include "app/deferred_work.h"

#include "account/sync/cloud_sync.h"
#include "base/worker.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "catalog/catalog_refresh.h"
#include "catalog/kept_ids.h"
#include "catalog/maintenance.h"
#include "curation/kept_names.h"
#include "curation/new_episodes.h"
#include "curation/up_next_catch_up.h"
#include "downloads/downloads_pages.h"
#include "onboarding/preparation/source_prep.h"
#include "playback/ahead/preload.h"
#include "playback/engine/device_tuner.h"
#include "playback/engine/media_boot.h"
#include "relay/read_ahead.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "ui/pictures/picture_files.h"

namespace {

constexpr Millis afterStart = 20s;

/// False when something may still be missing.
QCoro::Task<bool> importWhatIsMissing(Source source) {
  if (co_await SourcePrep::isNeeded(source.id)) co_return false; // it may be at work
  // Collected over both kinds: when the first fails, the second is still tried, and the false
  // result makes the caller come back later.
  bool succeeded = true;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    if (co_await CatalogRefresh::isComplete(source, kind)) continue;
    const ImportOutcome outcome = co_await CatalogRefresh::ifDue(source, kind);
    // A portal's import ends where a title of another source is opened.
    if (Store::get().sources().currentId() != source.id) co_return false;
    // A portal may never send one of its lists.
    succeeded &= outcome.status != ImportStatus::Failed ||
                 (!source.listsAtOnce() && co_await CatalogDb::hasCatalog(source.id, kind));
  }
  co_return succeeded;
}

/// Other devices may have kept titles under ids that aren't theirs in this one's list.
QCoro::Task<> followKeptTitles() {
  // A copy, because the store's list may change while the loop waits.
  const QList<Source> sources = Store::get().sources().all();
  for (const Source& source : sources)
    for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
      co_await KeptIds::followTitles(source, kind);
}

} // namespace

DeferredWork::DeferredWork() {
  whenDone(ReadAhead::init(), [](Nothing) { Preload::get().kick(); });
  later(startDownloads);
  _preload.once(4s, [] { Preload::get().start(); });
  _engine.once(6s, ensureMediaEngine);
  _maintenance.once(20s, [] { detach(Maintenance::runIfDue()); });
  _upNext.once(40s, [] { detach(UpNextCatchUp::run()); });
  if (DeviceTuner::isDue()) _deviceTuner.once(9s, [] { detach(DeviceTuner::run()); });
  _regroup.once(45s, [this] { regroupWhenQuiet(); });
  connect(&Store::get(), &Store::sourcesChanged, this, [this] { completeCatalog(afterStart); });
  connect(&CloudSync::get(), &CloudSync::merged, this, [] { detach(followKeptTitles()); });
  connect(&Store::get(), &Store::dataReplaced, this, [] { detach(followKeptTitles()); });
  completeCatalog(afterStart);
  _firstRenewal.once(1min, [this] { renewLists(); });
  _renewal.every(10min, [this] {
    renewLists();
    renewDaily();
  });
}

void DeferredWork::completeCatalog(Millis after) {
  _completion.once(after, [this] {
    const SourceList& sources = Store::get().sources();
    const Source* source = sources.current();
    // Looked up when the timer fires, so the source that is current then counts, not the one from
    // when the timer was set.
    if (!source || _completedIds.contains(source->id)) return;
    if (PlaybackPresence::get().playing() || sources.isVisiting())
      return completeCatalog(afterStart);
    // Noted before the import begins, so that a change of the sources in the meantime doesn't
    // start a second one for the same source.
    _completedIds << source->id;
    whenDone(importWhatIsMissing(*source),
             [this, alive = _life.now(), id = source->id](bool succeeded) {
               // The import can outlast this object, and everything below uses its members.
               if (!alive()) return;
               if (succeeded) {
                 _retryPauses.reset();
                 return renewLists();
               }
               // The result is also false when the source is still being prepared or another one
               // has become current, so this isn't always a failure.
               _completedIds.remove(id); // the provider or the network may be back by then
               completeCatalog(_retryPauses.next());
             });
  });
}

void DeferredWork::renewLists() {
  if (Store::get().sources().isVisiting()) return;
  detach(_listRenewal.run(
      [] { return CatalogRefresh::renewAll([] { NewEpisodes::get().scheduleCheck(); }); }));
}

void DeferredWork::renewDaily() {
  const QDate today = Clock::now().date();
  const SourceList& sources = Store::get().sources();
  // `_renewedOn` begins as the day of the start, whose maintenance the 20-second timer does. With
  // a player open or a source being visited the new date isn't noted, so the next tick, ten
  // minutes later, asks again.
  if (today == _renewedOn || PlaybackPresence::get().openPlayers() > 0 || sources.isVisiting())
    return;
  _renewedOn = today;
  detach(Maintenance::runIfDue());
  detach(inBackground(PictureFiles::trim));
}

void DeferredWork::regroupWhenQuiet() {
  const auto again = [this](Millis after) { _regroup.once(after, [this] { regroupWhenQuiet(); }); };
  const QString current = Store::get().sources().currentId();
  // The current source comes first, and those that had their turn drop out: with "a" current, "b"
  // and "c" besides, and "a" done, "b" is next.
  QStringList sourceIds = QStringList{current} + Store::get().sources().idsBesides(current);
  sourceIds.removeIf(
      [this](const QString& id) { return id.isEmpty() || _regroupedIds.contains(id); });
  // The chain of timers ends here, once each source has had its turn.
  if (sourceIds.isEmpty()) return;
  const QString sourceId = sourceIds.first();
  if (PlaybackPresence::get().playing()) {
    // Waits for the next change of playback instead of polling. All conditions are asked afresh 30
    // seconds after it, since playback may have begun again by then.
    connect(
        &PlaybackPresence::get(), &PlaybackPresence::playingChanged, this, [again] { again(30s); },
        Qt::SingleShotConnection);
  } else if (CatalogImport::get().busy(sourceId)) {
    again(60s);
  } else {
    // Noted before the work, so that a source is tried once per run whatever comes of it.
    _regroupedIds << sourceId;
    whenDone(CatalogDb::regroupIfStale(sourceId), [=, alive = _life.now()](bool rewritten) {
      if (rewritten) CatalogImport::get().noteWritten();
      detach(renewKeptNames(sourceId));
      // The kept names are renewed even if this object has gone; only `again` uses its timer and
      // needs it alive.
      if (alive()) again(1s);
    });
  }
}
