/*
 * Turns the titles to continue into a want of the shared Preload, with itself as the owner. A
 * change in the store or in playback sets a two-second timer, after which the targets are worked
 * out anew.
 */
#include "playback/ahead/home_preload.h"

#include "playback/ahead/preload.h"
#include "store/playback_presence.h"
#include "store/store.h"

HomePreload::HomePreload() {
  const auto soon = [this] { _timer.once(2s, [this] { update(); }); };
  connect(&Store::get(), &Store::changed, this, soon);
  connect(&PlaybackPresence::get(), &PlaybackPresence::playingChanged, this, soon);
  soon();
}

HomePreload::~HomePreload() { Preload::get().drop(this); }

// Entries that are skipped take up no place: of a channel, a film, an episode and another film,
// the first film and the episode are taken.
QList<PreloadTarget> HomePreload::targetsFor(const QList<WatchEntry>& entries) {
  QList<PreloadTarget> targets;
  for (const WatchEntry& entry : entries)
    if (targets.size() < 2 && entry.kind != MediaKind::live && PreloadPlan::isFile(entry.url))
      targets.append({entry.url, entry.positionSeconds, entry.durationSeconds,
                      entry.kind == MediaKind::series ? entry.seriesId() : QString()});
  return targets;
}

void HomePreload::update() {
  if (PlaybackPresence::get().openPlayers() > 0) return;
  // A portal makes its addresses when they are played.
  const Source* source = Store::get().sources().current();
  // Without usable addresses an empty list is passed on, which replaces the earlier want instead
  // of leaving it standing.
  const bool hasAddresses = source && !source->linksWorkOnce();
  Preload::get().want(this, Preload::Priority::Home,
                      hasAddresses ? targetsFor(Store::get().history().continueWatching())
                                   : QList<PreloadTarget>());
}
