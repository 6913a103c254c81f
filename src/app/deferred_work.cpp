#include "app/deferred_work.h"

#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "curation/up_next_catch_up.h"
#include "playback/ahead/preload.h"
#include "playback/engine/device_tuner.h"
#include "playback/engine/media_boot.h"
#include "playback/screen/playback_presence.h"
#include "relay/read_ahead.h"
#include "store/store.h"

DeferredWork::DeferredWork() {
  whenDone(ReadAhead::init(), [](Nothing) { Preload::get().kick(); });
  _preload.once(4s, [] { Preload::get().start(); });
  _engine.once(6s, ensureMediaEngine);
  _upNext.once(40s, [] { detach(UpNextCatchUp::run()); });
  if (DeviceTuner::isDue()) _deviceTuner.once(9s, [] { detach(DeviceTuner::run()); });
  _regroup.once(45s, [this] { regroupWhenQuiet(); });
}

void DeferredWork::regroupWhenQuiet() {
  const auto again = [this](Millis after) { _regroup.once(after, [this] { regroupWhenQuiet(); }); };
  const QString sourceId = Store::get().sources().currentId();
  if (sourceId.isEmpty()) return;
  if (PlaybackPresence::get().playing()) {
    connect(
        &PlaybackPresence::get(), &PlaybackPresence::playingChanged, this, [again] { again(30s); },
        Qt::SingleShotConnection);
  } else if (CatalogImport::get().busy(sourceId)) {
    again(60s);
  } else {
    whenDone(CatalogDb::regroupIfStale(sourceId), [](bool rewritten) {
      if (rewritten) CatalogImport::get().noteWritten();
    });
  }
}
