#pragma once

#include "arranger/arranger_pages.h"
#include "guide/guide_pages.h"
#include "live/live_tv.h"
#include "peers/programme_times.h"
#include "playback/engine/safe_player.h"
#include "player/player_pages.h"
#include "player/testing/watching.h"
#include "sources/testing/peer_sources.h"
#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/testing/test_window.h"

using testing::ElementsAre;
using testing::IsEmpty;

// The first channels of the peers' first category, "Généralistes".
inline const QString solenne = u"FR| Solenne HD"_qs;
inline const QString norra = u"UK| Norra One FHD"_qs;
inline const QString palisse = u"FR| Palisse 2 HD"_qs;

/// The live section alone in a window, on the peers' panel. The clock stands still.
struct LiveTest : testing::Test {
  explicit LiveTest(int channels = 0)
      : peers({.size = {.films = 1, .series = 1, .channels = channels}}) {
    qputenv("TAVLO_AUDIO_OUTPUT", "null");
    wait(store.init());
    store.sources().add(sourceOf(peers.panel()));
    addArrangerPages(Pages::get());
    addGuidePages(Pages::get());
    addPlayerPages(Pages::get());
    goBetweenProgrammes();
    Clock::freeze();
  }

  void TearDown() override {
    Pages::get().closeAbove();
    if (_live) _live->setActive(false);
    EXPECT_TRUE(runUntil([] { return SafePlayer::drained().isResolved(); }, 10));
  }

  /// Shows the section, in place of the one before, and waits for its first category.
  void open() {
    if (_screen) _screen->close();
    if (!Pages::get().root()) tv.openQml("Page {}");
    _screen = tv.openQml(R"(import Tavlo.Live
        Page { closesOnBack: false; onBack: screen.backHandler()
          Keys.onPressed: event => event.accepted = screen.handleKey(event.key)
          LiveScreen { id: screen; anchors.fill: parent; active: true } })");
    _live = _screen->findChild<LiveTv*>();
    waitForChannels();
  }

  void waitForChannels() {
    EXPECT_TRUE(waitUntil([this] { return !live().channels()->isLoading(); }));
    Clock::advance(100ms); // for a hand-off that waits for them
    tv.frame();
  }

  /// By keys, from the categories or from another category.
  void enter(const QString& category) {
    if (live().isBrowsingChannels()) tv.press("Back");
    Clock::advance(FocusTile::debounceTime);
    ASSERT_TRUE(tv.choose(category)) << category;
    waitForChannels();
  }

  void chooseInMenuOf(const QString& tile, const QString& entry) {
    ASSERT_TRUE(tv.goTo(tile)) << tile;
    tv.press("Menu");
    ASSERT_TRUE(tv.choose(entry)) << entry;
    tv.frame();
  }

  /// Answers the prompt that has just opened.
  void answer(const QString& text) {
    tv.type(text);
    tv.press("OK OK");
    Clock::advance(FocusTile::debounceTime);
  }

  LiveTv& live() { return *_live; }

  QStringList names() {
    QStringList names;
    for (const MediaItem& channel : live().channels()->visible()) names << channel.name;
    return names;
  }

  Peers peers;
  Store& store = Store::get();
  TestWindow tv;

private:
  QPointer<Page> _screen;
  QPointer<LiveTv> _live;
};
