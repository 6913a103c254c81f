/*
 * Sets up what the guide tests share: a ready store, peers that answer like real sources, a player
 * that only notes requests, and a clock set to a known afternoon. A test adds a source with add()
 * and describes its channels with channel(), which uses the same demo data that the peers serve.
 */
#pragma once

#include "guide/guide_wiring.h"
#include "peers/peers.h"
#include "playback/testing/player_stand_in.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"

/// Local time on Tuesday, 3 March 2026, or so many days later.
inline QDateTime march(int hour, int minute = 0, int daysLater = 0) {
  // Days may be negative and cross the month: march(15, 0, -7) is 24 February. Minutes have to
  // stay below 60, or the time is invalid.
  return {QDate(2026, 3, 3).addDays(daysLater), QTime(hour, minute)};
}

inline QStringList titlesOf(const QList<EpgProgram>& programs) {
  QStringList titles;
  for (const EpgProgram& program : programs) titles << program.title;
  return titles;
}

/// A ready store beside the peers, at 14:20. What the player is asked for is noted.
struct GuideTest : testing::Test {
  // Members exist before this body runs, so peers and player are there when the store starts. The
  // clock comes first, so that the store already starts at 14:20.
  GuideTest() {
    Clock::set(march(14, 20));
    wait(store.init());
    connectGuideFiles();
  }

  /// It becomes current.
  Source add(const Peers::Source& typed) {
    store.sources().add(sourceOf(typed));
    // Relies on the added source being the current one.
    return *store.sources().current();
  }
  const DemoHousehold::Channel& demo(int place) const { return peers.household().channels[place]; }
  MediaItem channel(int place) const {
    return {.kind = MediaKind::live,
            .id = QString::number(demo(place).id),
            .name = demo(place).name,
            .cover = peers.address() + demo(place).logo,
            .categoryId = QString::number(demo(place).categoryId),
            .hasArchive = demo(place).archiveDays > 0,
            .archiveDays = demo(place).archiveDays};
  }

  Store& store = Store::get();
  Peers peers{{.size = {.films = 5, .series = 1}}};
  PlayerStandIn player;
  // Refers to the player's own list, so it has to be declared after the player.
  const std::vector<PlayRequest>& played = player.played;
};
