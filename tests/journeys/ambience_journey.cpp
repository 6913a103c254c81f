/*
 * Drives the program by remote through two journeys: an idle evening that brings the screensaver,
 * which a key then ends, and a change of provider that carries over favorites and resume points.
 * Both move their sources in before the start and import titles once the program runs.
 */
#include "ambience/flourishes.h"
#include "catalog/catalog_import.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/lived_in.h"
#include "store/store.h"
#include "support/testing.h"

namespace {

void importTitles(const Source& source) {
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    ASSERT_TRUE(wait(CatalogImport::get().run(source, kind)).succeeded());
}

TEST(AnEveningAway, TheScreensaverComesAndAKeyBringsBackWhatWasThere) {
  Journey tv({.size = {.films = 60, .series = 10}});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  importTitles(sourceOf(tv.peers.panel()));
  ASSERT_TRUE(tv.choose("Settings"));
  ASSERT_TRUE(tv.choose("Display"));
  ASSERT_TRUE(tv.choose("Screensaver"));
  ASSERT_TRUE(tv.choose("After 5 minutes"));
  // Each try presses Back once more, until a press lands on "Settings".
  ASSERT_TRUE(waitUntil([&] { return tv.press("Back") == "Settings"; }));

  // Matches the delay chosen above, so the idle time passes without a real wait.
  Clock::advance(5min);
  ASSERT_TRUE(tv.waitFor("TAVLO"));
  tv.picture("screensaver");
  // OK may only wake the screen: it lands on "Settings" again, with the shell still the top page.
  EXPECT_EQ(tv.press("OK"), "Settings");
  EXPECT_EQ(Pages::get().top()->name(), "shell");
  EXPECT_FALSE(tv.sees("TAVLO"));
  showCheckToast("Added to favorites");
  tv.picture("check");
}

TEST(ANewProvider, GetsTheFavouritesAndPlacesOfTheOldOne) {
  Journey tv({.size = {.films = 60, .series = 10}});
  const Source playlist = sourceOf(tv.peers.playlist());
  tv.moveIn({.sources = {sourceOf(tv.peers.panel()), playlist}});
  tv.start();
  Store& store = Store::get();
  liveALittle(store, tv.peers);
  // The dialog imports into the active source, so the playlist has to be selected first.
  store.sources().select(playlist.id);
  importTitles(playlist);

  ASSERT_TRUE(tv.choose("Settings"));
  ASSERT_TRUE(tv.choose("Sources"));
  ASSERT_TRUE(tv.choose("My sources"));
  ASSERT_TRUE(tv.choose("Import favorites & resume points into the active source"));
  ASSERT_TRUE(tv.choose("Import"));
  // All but one series, which the playlist does not list.
  EXPECT_TRUE(tv.waitFor("8 / 9 titles matched"));
  tv.picture("carried-over");
  EXPECT_EQ(store.favorites().items().size(), 4);
  EXPECT_EQ(store.history().continueWatching().size(), 3);
}

} // namespace
