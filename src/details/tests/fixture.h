#pragma once

#include "base/endpoints.h"
#include "cards/open_title.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "details/details_pages.h"
#include "playback/testing/player_stand_in.h"
#include "profiles/profiles_pages.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"
#include "ui/theme/perf.h"

/// A household with a backend and one source, a window for the pages, and no real player.
struct TitlePages : testing::Test {
  TitlePages() {
    wait(store.init());
    Perf::applyMode("low", false);
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
    use(sourceOf(peers.panel()));
    watchAs({.id = "anna", .name = "Anna"});
    addDetailsPages(Pages::get());
    addProfilesPages(Pages::get());
    window.openQml("Page {}");
  }

  void use(const Source& source) {
    store.sources().add(source);
    store.sources().select(source.id);
  }
  void watchAs(const Profile& profile) {
    EXPECT_TRUE(wait(store.profiles().add(profile)));
    store.profiles().select(profile.id);
  }
  /// The newest cards of the current source.
  Cards imported(MediaKind kind) {
    const Source source = *store.sources().current();
    EXPECT_TRUE(wait(CatalogImport::get().run(source, kind)).succeeded());
    return *wait(CatalogDb::page(source.id, kind, Audience::current(), {}));
  }
  template <class Controller> Controller& open(const TitleRequest& request) {
    // The page below is remembered before the opening starts: `detach` doesn't wait, so a changed
    // top is the only sign that the new page is there.
    const Page* const below = Pages::get().top();
    detach(openTitle(request));
    if (!waitUntil([&] { return Pages::get().top() != below; }))
      throw std::runtime_error("no page has opened");
    window.frame();
    return *Pages::get().top()->findChild<Controller*>();
  }
  /// What the player is asked for next; its page has gone again by then.
  PlayRequest nextPlayed() {
    if (!waitUntil([&] { return !player.played.empty(); }))
      throw std::runtime_error("nothing plays");
    // Emptying the list makes the next call wait for a new request; of several recorded ones the
    // last counts.
    return std::exchange(player.played, {}).back();
  }

  Store& store = Store::get();
  Peers peers{{.size = {.films = 60, .series = 10}}};
  TestWindow window;
  PlayerStandIn player;
};
