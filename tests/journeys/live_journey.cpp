/*
 * Plays a viewer with a remote in the live section: keys go in, and the checks read the focus, the
 * listed channels, the preview, the player and the store. A test starts with sitDown, which opens
 * the program on its live page and stops the clock; from then on, time that a step depends on has
 * to be moved by the test or its helpers. Categories are entered through enter, which also lets
 * the list settle, and previews or plays then wait for video. What channel returns depends on the
 * list shown at that moment, so the order of steps decides which channel a row means.
 */
#include "base/app_log.h"
#include "catalog/remembered.h"
#include "journeys/harness/journey.h"
#include "live/live_tv.h"
#include "player/testing/watching.h"
#include "support/secret_search.h"
#include "support/testing.h"

namespace {

/// The program in its live section, with a clock that the journey moves.
struct LiveEvening : testing::Test {
  // Overrides any start screen in the given home, because the helpers below need the live page to
  // exist. Being void, it may use ASSERT; a fatal failure leaves only this function, and the test
  // body goes on.
  void sitDown(Home home, QSize size = {1280, 720}) {
    home.settings["start_screen"] = "live";
    tv.moveIn(home);
    tv.start(Journey::Splash::Skip, size);
    ASSERT_TRUE(tv.waitForPage("shell"));
    // Frozen only once the shell is there, so that the start itself runs on a moving clock.
    Clock::freeze();
    ASSERT_TRUE(listsChannels());
  }

  void TearDown() override {
    if (HasFailure()) std::cerr << AppLog::dump(60) << '\n';
  }

  // Looks the page up on every call and dereferences the result, so it must not be called before
  // the shell has built the live page.
  static LiveTv& live() { return *Pages::get().root()->findChild<LiveTv*>(); }
  // Rows count from 0 in the list as it is now: after another category is entered, the same row
  // can be another channel.
  static MediaItem channel(int row) { return live().channels()->visible().at(row); }

  // The clock moves on and a frame is drawn even if loading did not end; the result speaks of the
  // loading alone.
  bool listsChannels() {
    const bool lists = runUntil([] { return !live().channels()->isLoading(); });
    Clock::advance(400ms); // the hand-off has its turn, and a key no longer bounces
    tv.frame();
    return lists;
  }

  [[nodiscard]] bool enter(const QString& category) {
    return tv.choose(category) && listsChannels();
  }
  static bool previews() {
    return runUntil([] { return live().preview()->showsVideo(); });
  }
  // The order matters: the player has to be open before its playback can be judged.
  static bool plays(const QString& title = {}) {
    return runUntil(openedPlayer) && startsPlaying(title);
  }

  /// Gives logos and programmes the time to come, when a picture is taken at all.
  void picture(const QString& name) {
    if (!qEnvironmentVariableIsSet("TAVLO_PICTURES")) return;
    const Millis until = Clock::steady() + 2500ms;
    ASSERT_TRUE(runUntil([&] { return Clock::steady() >= until; }, 10));
    tv.picture(name);
  }

  Journey tv{{.size = {.films = 1, .series = 1}}};
};

// With a single connection, preview, player, replay and guide must hand the one stream to each
// other, so each change of view here is also a check that the former one let go.
TEST_F(LiveEvening, BrowsesPreviewsZapsAndReplaysOnOneConnection) {
  const auto panel = tv.peers.panel(Account::OneConnection);
  sitDown({.sources = {sourceOf(panel)}});
  ASSERT_TRUE(tv.goTo("Sport"));
  picture("live-categories");
  ASSERT_TRUE(enter("Généralistes"));
  EXPECT_EQ(tv.walk("Down"), channel(1).name);
  ASSERT_TRUE(previews());
  picture("live-list");
  // A held OK opens the channel's menu, and the OK after it takes the focused entry, which adds
  // the favourite. The focus then returns to the channel.
  tv.hold("OK");
  picture("live-menu");
  EXPECT_EQ(tv.press("OK"), channel(1).name);
  EXPECT_TRUE(Store::get().favorites().contains(channel(1)));

  tv.press("OK");
  ASSERT_TRUE(plays(channel(1).name));
  // The preview has to give up its engine, or it would hold the only connection against the
  // player.
  EXPECT_FALSE(live().preview()->engine());
  tv.press("Down");
  ASSERT_TRUE(plays(channel(2).name));
  // Typed numbers count from 1 and rows from 0, so 5 means channel(4). OK ends the number at once.
  tv.press("5 OK");
  ASSERT_TRUE(plays(channel(4).name));
  // Back leads to the row the player was opened from, not to the channel last zapped to.
  EXPECT_EQ(tv.press("Back"), channel(1).name);
  ASSERT_TRUE(previews());

  // A digit works from the list as well, here without OK: 4 opens channel(3).
  tv.press("4");
  tv.picture("live-number");
  ASSERT_TRUE(plays(channel(3).name));
  tv.press("Back Left");
  ASSERT_TRUE(previews());
  ASSERT_TRUE(tv.choose("Start over"));
  ASSERT_TRUE(plays("Replay · " + live().focused()->programs()->title()));
  EXPECT_EQ(tv.press("Back"), "Start over");

  ASSERT_TRUE(enter("Mosaic"));
  EXPECT_EQ(tv.walk("Right"), channel(1).name);
  picture("live-mosaic");
  tv.press("Up");
  ASSERT_TRUE(enter("Guide"));
  EXPECT_EQ(tv.focused(), channel(0).name);
  // Entering the guide must end the stream that was still running, not merely hide it.
  ASSERT_TRUE(runUntil([&] { return tv.peers.openStreams(Account::OneConnection) == 0; }));
  picture("live-guide");
  tv.press("Down OK");
  ASSERT_TRUE(plays(channel(1).name));
  tv.press("Back");

  EXPECT_EQ(tv.press("Back"), "Généralistes");
  ASSERT_TRUE(enter("Recent"));
  EXPECT_EQ(tv.focused(), "UK| Norra One FHD");
  // A few refusals are tolerated while one stream replaces another; more would mean that requests
  // are repeated without pause.
  EXPECT_LE(tv.peers.refusedStreams(), 4) << "it is hammered";
  // Pending writes have to be out before the search, or a password in them would go unnoticed.
  ASSERT_TRUE(wait(Store::get().flush()));
  EXPECT_THAT(findSecrets({panel.password}), testing::IsEmpty());
}

// The digit is typed while the focus is still in the bar; it must not move the focus, yet must
// open channel(1).
TEST_F(LiveEvening, ANumberLeadsToItsChannelFromTheBarToo) {
  sitDown({.sources = {sourceOf(tv.peers.panel())}});
  EXPECT_EQ(tv.press("2"), "Live") << "where the focus is after the start";
  EXPECT_TRUE(plays(channel(1).name));
}

TEST_F(LiveEvening, AChildFindsNoRefusedChannelByAnyRoad) {
  sitDown({.sources = {sourceOf(tv.peers.panel())},
           .profiles = {profileNamed("Theo", true), profileNamed("Anna")}});
  Store& store = Store::get();
  QStringList allowed;
  QStringList refused;
  const QString group = store.channels().createGroup("Mine").id;
  // Reads the catalogue without restrictions, so that refused channels too get into each stored
  // list. Category 6 is the one this child may see.
  for (const MediaItem& any :
       *wait(currentCatalog().streams(MediaKind::live, Audience::unrestricted()))) {
    (any.categoryId == u"6" ? allowed : refused) << any.name;
    // As if a parent had closed these categories after the child had used them.
    store.favorites().toggle(any);
    store.channels().toggleInGroup(group, any);
    store.channels().noteRecent(any);
    LiveMemory("xtream").notePlayed("1", any);
  }
  // Leaving the profile and coming back makes the section take up what was just written to the
  // store.
  store.profiles().select("anna");
  tv.frame();
  store.profiles().select("theo");
  tv.frame();
  ASSERT_TRUE(listsChannels());
  EXPECT_EQ(live().opener()->lastChannelLabel(), "");
  EXPECT_FALSE(tv.sees("Généralistes") || tv.sees("Yetişkin"));

  // The check for an empty list comes first, since the loop would pass on no channels at all. The
  // texts on screen are checked too, as a refused name could appear outside the list.
  const auto expectOnlyAllowed = [&](const QList<MediaItem>& channels) {
    EXPECT_FALSE(channels.isEmpty());
    for (const MediaItem& shown : channels) EXPECT_TRUE(allowed.contains(shown.name)) << shown.name;
    for (const QString& text : tv.texts()) EXPECT_FALSE(refused.contains(text)) << text;
  };
  for (const char* road : {"Recent", "Favorites", "Mine", "All channels"}) {
    SCOPED_TRACE(road);
    // Back is pressed only while the channels are being browsed, to reach the categories for the
    // next road.
    if (live().isBrowsingChannels()) tv.press("Back");
    ASSERT_TRUE(enter(road));
    expectOnlyAllowed(live().channels()->visible());
  }

  tv.press("Menu");
  EXPECT_FALSE(tv.sees("Hide channel"));
  // Back closes the menu. The 2 then has to mean the second allowed channel, so refused ones leave
  // no gap in the numbering.
  tv.press("Back 2");
  ASSERT_TRUE(plays(allowed[1]));
  tv.press("Left");
  // The zap list is checked apart from the page, because the player would follow it to channels
  // the page never showed.
  expectOnlyAllowed(onScreen().request().zapList);
  Pages::get().closeAbove();
  tv.frame();

  ASSERT_TRUE(enter("Guide"));
  EXPECT_EQ(live().grid()->count(), allowed.size());
  ASSERT_TRUE(tv.goTo("Search for a channel…"));
  tv.fill("Solenne");
  // The search waits for a pause in the typing, which a stopped clock would never bring.
  Clock::advance(ChannelList::searchPause);
  EXPECT_TRUE(tv.waitFor("No channels"));
}

TEST_F(LiveEvening, AProfileWithAnAgeLimitFindsNoAdultChannel) {
  const auto source = tv.peers.portal();
  sitDown({.sources = {sourceOf(source)}, .settings = {{"ask_profile", false}}});
  EXPECT_FALSE(tv.texts().contains("All")) << "the portal has a list of its own";
  const auto all = *wait(currentCatalog().streams(MediaKind::live, Audience::unrestricted()));
  const auto adult = std::ranges::find_if(
      all, [](const MediaItem& channel) { return channel.name.contains(u"Velours"); });
  // Without this stop, the end iterator would be dereferenced below.
  ASSERT_NE(adult, all.end());
  Store& store = Store::get();
  store.favorites().toggle(*adult);
  // An ordinary favourite keeps the list from being empty once the adult one is left out.
  store.favorites().toggle(all.first());

  // Without a limit the channel must be found, which proves that its absence at 12 comes from the
  // limit.
  for (const int ageLimit : {0, 12}) {
    store.parental().setAgeLimit(store.profiles().currentId(), ageLimit);
    for (const char* road : {"All channels", "Favorites"}) {
      if (live().isBrowsingChannels()) tv.press("Back");
      ASSERT_TRUE(enter(road)) << road;
      const QList<MediaItem> listed = live().channels()->visible();
      EXPECT_FALSE(listed.isEmpty()) << road;
      // The comparison yields 1 or 0, so the channel is expected exactly once without a limit and
      // not at all with one.
      EXPECT_EQ(std::ranges::count(listed, adult->id, &MediaItem::id), ageLimit == 0) << road;
    }
  }
  // The loop ended with the limit at 12, which still holds here.
  EXPECT_TRUE(Remembered::get().permitted(QList{*adult}).isEmpty());
}

TEST_F(LiveEvening, AChildsFavouritesInAPlaylistAreJudgedByTheCategoriesOfToday) {
  sitDown({.sources = {sourceOf(tv.peers.playlist())}, .profiles = {profileNamed("Theo", true)}});
  const MediaItem cartoons = channel(0);
  MediaItem allowed = cartoons;
  MediaItem refused =
      wait(currentCatalog().streams(MediaKind::live, Audience::unrestricted()))->first();
  // Each favourite now carries the other's category. Judged by the stored value, the wrong one
  // would be shown.
  std::swap(allowed.categoryId, refused.categoryId); // stored before the playlist was reordered
  Store::get().favorites().toggle(allowed);
  Store::get().favorites().toggle(refused);

  ASSERT_TRUE(enter("Favorites"));
  ASSERT_EQ(live().channels()->visible().size(), 1);
  EXPECT_EQ(channel(0).name, cartoons.name);
}

struct LiveSource : LiveEvening, testing::WithParamInterface<const char*> {};

TEST_P(LiveSource, AFavouriteIsPreviewedAndPlayed) {
  // Compared as a string_view, because two plain char pointers would be compared by address.
  const bool isPortal = GetParam() == std::string_view("portal");
  sitDown({.sources = {sourceOf(isPortal ? tv.peers.portal() : tv.peers.playlist())}});
  ASSERT_TRUE(enter("Sport"));
  const QString name = tv.press("Down");
  // Adds the favourite through the first menu entry, then goes back to the categories.
  tv.press("Menu OK Back");
  ASSERT_TRUE(enter("Favorites"));
  EXPECT_EQ(tv.focused(), name);
  ASSERT_TRUE(previews());
  picture(u"live-"_qs + GetParam());
  tv.press("OK");
  EXPECT_TRUE(plays(name));
}

// The parameter becomes part of the test's name, so it has to be unique and made of letters,
// digits or underscores.
INSTANTIATE_TEST_SUITE_P(Live, LiveSource, testing::Values("portal", "playlist"),
                         [](const auto& info) { return info.param; });

// One appearance of the program. The name serves both the test and its pictures, so it must be
// unique among the looks.
struct LiveLook {
  const char* name;
  QSize size;
  Json settings;
};

struct LiveLayout : LiveEvening, testing::WithParamInterface<LiveLook> {};

TEST_P(LiveLayout, LeadsToChannelsOrganiserAndEmptyFavourites) {
  const LiveLook& look = GetParam();
  const QString prefix = u"live-%1-"_qs.arg(look.name);
  sitDown({.sources = {sourceOf(tv.peers.panel())}, .settings = look.settings}, look.size);
  ASSERT_TRUE(enter("Généralistes"));
  EXPECT_EQ(tv.press("Down"), channel(1).name);
  picture(prefix + "list");

  // Whether the channels are still being browsed at this point can differ between looks, so the
  // key is pressed only where it is needed.
  if (live().isBrowsingChannels()) tv.press("Back");
  ASSERT_TRUE(enter("Favorites"));
  EXPECT_TRUE(tv.waitFor("Press a channel's heart to add it."));
  picture(prefix + "empty");

  if (live().isBrowsingChannels()) tv.press("OK");
  ASSERT_TRUE(tv.goTo("Généralistes"));
  tv.press("Menu");
  ASSERT_TRUE(tv.choose("Organize categories…"));
  EXPECT_EQ(tv.walk("Down OK"), "News & Info > News & Info");
  picture(prefix + "organizer");
  // The label counts the one category that OK changed in the organizer.
  EXPECT_EQ(tv.press("Back"), "Organize categories (1)");
}

INSTANTIATE_TEST_SUITE_P(
    Live, LiveLayout,
    testing::Values(LiveLook{"classic", {1280, 720}, {{"nav_style", "sidebar"}}},
                    LiveLook{"light", {1920, 1080}, {{"ui_mode", "light"}}},
                    LiveLook{"narrow", {480, 700}, Json::object()}),
    [](const auto& info) { return info.param.name; });

} // namespace
