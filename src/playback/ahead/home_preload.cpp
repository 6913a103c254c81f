#include "playback/ahead/home_preload.h"

#include "catalog/catalog.h"
#include "playback/ahead/preload.h"
#include "store/playback_presence.h"
#include "store/store.h"

HomePreload::HomePreload() {
  const auto soon = [this] { _timer.once(2s, [this] { detach(update()); }); };
  connect(&Store::get(), &Store::changed, this, soon);
  connect(&PlaybackPresence::get(), &PlaybackPresence::playingChanged, this, soon);
  soon();
}

HomePreload::~HomePreload() { Preload::get().drop(this); }

QList<PreloadTarget> HomePreload::targetsFor(const QList<WatchEntry>& entries) {
  QList<PreloadTarget> targets;
  for (const WatchEntry& entry : entries)
    if (targets.size() < 2 && entry.kind != MediaKind::live && PreloadPlan::isFile(entry.url))
      targets.append({entry.url, entry.positionSeconds, entry.durationSeconds,
                      entry.kind == MediaKind::series ? entry.seriesId() : QString()});
  return targets;
}

QCoro::Task<> HomePreload::update() {
  if (PlaybackPresence::get().openPlayers() > 0) co_return;
  const auto wanted = _updates.next();
  QList<PreloadTarget> targets;
  if (const Source* source = Store::get().sources().current()) {
    const Catalog catalog(*source);
    for (const PreloadTarget& target : targetsFor(Store::get().history().continueWatching()))
      if (co_await catalog.stillPlays(target.url)) targets << target;
  }
  if (wanted()) Preload::get().want(this, Preload::Priority::Home, targets);
}
