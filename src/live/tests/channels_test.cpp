/*
 * Checks the channel list and what hangs on it: search, country filter, favourites and their
 * order, hidden channels, typed numbers, the player's zap list and the programme panel. The tests
 * start from an open section, act by keys or through `live()`, and read the result from `names()`,
 * the focus and the store. Because the clock stands still, pauses and timers run out only when a
 * test moves the time. The last test needs no window, as it calls a single function with a table
 * of cases.
 */
#include "fixture.h"
#include "guide/reminders/program_reminders.h"
#include "live/preview/live_picture.h"

namespace {

struct LiveChannels : LiveTest {
  LiveChannels() {
    open();
    enter("Généralistes");
  }

  // The text takes effect only after the list's pause for typing, so the clock is moved on by just
  // that span.
  void search(const QString& text) {
    live().channels()->setSearchText(text);
    Clock::advance(ChannelList::searchPause);
  }
};

TEST_F(LiveChannels, SearchFindsBothNamesAndTheCountryFiltersOnlyWhereItOccurs) {
  chooseInMenuOf(palisse, "Rename channel…");
  answer("Énorme");
  EXPECT_EQ(tv.focused(), "Énorme");
  search(" NOR ");
  // Case and outer blanks do not count. The third hit comes from the new name, "Énorme", which
  // contains "nor"; `names()` still gives the provider's name for it.
  EXPECT_THAT(names(), ElementsAre(norra, "UK| Norra Two HD", palisse));

  ASSERT_TRUE(tv.choose("Country"));
  ASSERT_TRUE(tv.choose("France (FR)"));
  EXPECT_THAT(names(), ElementsAre(palisse));
  EXPECT_EQ(store.settings().get(setting::liveCountry), "FR");

  store.settings().set("live_country", "DE");
  enter("Sport");
  // Sport has no channel from the chosen country, so all ten stay instead of an empty list. In the
  // next category the filter does apply and leaves one.
  EXPECT_EQ(names().size(), 10);
  enter("News & Info");
  EXPECT_EQ(names().size(), 1);

  store.favorites().toggle(live().channels()->visible().first());
  enter("Favorites");
  EXPECT_TRUE(tv.waitFor("DE")) << "the button stays where there is one country only";
}

struct ManyChannels : LiveTest {
  ManyChannels() : LiveTest(2500) {}
};

TEST_F(ManyChannels, AreSearchedInTheBackgroundAndAHeartGivenMeanwhileStays) {
  open();
  enter("All channels");
  ChannelList& list = *live().channels();
  const MediaItem wanted = list.visible().last();
  list.setSearchText(wanted.name);
  Clock::advance(ChannelList::searchPause);
  // The heart is given after the search has begun and before its result is awaited, so a result
  // built from older data would lose it.
  store.favorites().toggle(wanted);

  // Fewer than 100 rows of 2500 mean that the result has replaced the full list.
  ASSERT_TRUE(waitUntil([&] { return list.visible().size() < 100; }));
  settle();
  const int isFavorite = list.rows()->roleNames().key("isFavorite");
  EXPECT_TRUE(list.rows()->index(list.placeOf(wanted.id)).data(isFavorite).toBool());
}

TEST_F(LiveChannels, FavouritesAreNumberedByTheUserAndOtherSourcesKeepTheirPlaces) {
  const QList<MediaItem> three = live().channels()->visible().first(3);
  tv.press("Right Right OK Down OK Down OK");
  // The order names only two of the three favourites, so palisse comes last. "foreign" belongs to
  // no channel of this source and is not shown.
  store.settings().set("live_fav_order", {three[0].id, "foreign", three[1].id});
  enter("Favorites");
  EXPECT_THAT(names(), ElementsAre(solenne, norra, palisse));

  chooseInMenuOf(palisse, "Make it number 1");
  EXPECT_EQ(tv.focused(), palisse);
  // Only the places of this source's own ids are filled anew. With palisse, solenne and norra as
  // the new order, they take places one, three and four, while "foreign" keeps the second.
  EXPECT_THAT(json::texts(store.settings().value("live_fav_order")),
              ElementsAre(three[2].id, "foreign", three[0].id, three[1].id));
  chooseInMenuOf(solenne, "Change its number…");
  answer("1");
  EXPECT_THAT(names(), ElementsAre(solenne, palisse, norra));
  chooseInMenuOf(solenne, "Change its number…");
  // Numbers count from 1, and one beyond the end means the last place: 99 puts solenne third of
  // three.
  answer("99");
  EXPECT_THAT(names(), ElementsAre(palisse, norra, solenne));
  // One OK lifts solenne from third to second place, and the focus moves along with its row, so
  // the same button can be pressed again.
  EXPECT_EQ(tv.walk("Right Right OK"), "Replay > Move up > Move up");
  EXPECT_THAT(names(), ElementsAre(palisse, solenne, norra));
  EXPECT_EQ(tv.walk("OK OK"), "Move up > Move up") << "not the heart, once it is at the top";

  chooseInMenuOf(solenne, "Remove from favorites");
  EXPECT_EQ(names().size(), 3) << "it stays until the list is opened again";
  enter("Favorites");
  EXPECT_THAT(names(), ElementsAre(palisse, norra));
}

TEST_F(LiveChannels, AHiddenChannelHandsTheFocusOnAndComesBackFromTheOrganiser) {
  chooseInMenuOf(norra, "Hide channel");
  EXPECT_EQ(tv.focused(), palisse);
  // The section's own idea of the focused channel has to move along with the visible focus.
  EXPECT_EQ(live().focused()->name(), palisse);
  enter("All channels");
  EXPECT_FALSE(names().contains(norra));

  tv.press("Back");
  ASSERT_TRUE(tv.choose("Organize categories (1)"));
  ASSERT_TRUE(tv.choose(norra));
  EXPECT_EQ(tv.focused(), norra) << "its row stays";
  tv.press("Back");
  EXPECT_TRUE(waitUntil([&] { return names().contains(norra); }));
}

TEST_F(LiveChannels, WhatAnotherDeviceHidesLeavesTheOpenListAndReturnsToIt) {
  ASSERT_TRUE(tv.goTo(norra));
  const ChannelPrefs before = store.arrangements().channelPrefs();
  const MediaItem channel = live().channels()->visible().at(1);
  // `adopt` brings in the value as another device would send it, stored under the source's sync
  // key. No key is pressed here, so the open list must react to the setting alone.
  store.settings().adopt("chan_prefs_v1",
                         {{store.sources().current()->syncKey(), before.hide(channel).toJson()}});
  ASSERT_TRUE(waitUntil([&] { return !names().contains(norra); }));
  tv.frame();
  EXPECT_EQ(tv.focused(), palisse);
  // An empty object hides nothing, so the channel has to return without the category being opened
  // again.
  store.settings().adopt("chan_prefs_v1", Json::object());
  EXPECT_TRUE(waitUntil([&] { return names().contains(norra); }));
}

TEST_F(LiveChannels, DigitsOpenTheChannelOfThatNumberButNotFromTheSearchField) {
  // No channel has the number 0 or 99, and a 1 that is followed by moves of the focus is given up.
  // Each time the digits must be gone after the pause and no player open.
  for (const char* keys : {"0", "9 9", "1 Left Right"}) {
    tv.press(keys);
    Clock::advance(TypedChannelNumber::pause);
    EXPECT_EQ(live().number()->digits(), "");
    tv.frame();
    EXPECT_FALSE(openedPlayer()) << keys;
  }
  // Four digits fill the number, so the 7 is ignored and "0002" opens the second channel, norra.
  tv.press("Down 0 0 0 2 7");
  EXPECT_TRUE(tv.waitFor("0002"));
  ASSERT_TRUE(runUntil(openedPlayer));
  EXPECT_EQ(onScreen().request().title, norra);
}

TEST_F(LiveChannels, DigitsOpenNothingFromUnderAMenu) {
  tv.press("2 Menu");
  Clock::advance(TypedChannelNumber::pause);
  tv.frame();
  // A channel that had been played would be listed as recent, so the empty list shows that the 2
  // was dropped when the menu opened.
  EXPECT_THAT(store.channels().recent(), IsEmpty());
}

TEST_F(LiveChannels, TheGuideKeepsItsPlaceInEachCategory) {
  live().toggleGuide();
  waitForChannels();
  ASSERT_EQ(tv.press("Down Down"), palisse);
  enter("Sport");
  enter("Généralistes");
  EXPECT_EQ(tv.focused(), palisse);
}

TEST_F(LiveChannels, ThePlayerZapsWithinTheSearchAndTheChannelBeforeIsOneButtonAway) {
  search("norra");
  for (const int row : {0, 1}) {
    live().play(row);
    live().play(row); // a bouncing key
    ASSERT_TRUE(runUntil(openedPlayer));
    // The search leaves two channels, and the player may zap between just these, not through the
    // whole category.
    EXPECT_EQ(onScreen().request().zapList.size(), 2);
    EXPECT_EQ(Pages::get().names().count("player"), 1);
    Pages::get().top()->close();
    tv.frame();
  }
  // Row 0 was played first and row 1 last, so the button here offers row 0, the one before. A
  // newly opened section has played nothing itself and offers the latest, row 1.
  EXPECT_EQ(live().opener()->lastChannelLabel(), "UK| Norra One…");
  EXPECT_EQ(store.channels().recent().size(), 2);
  open();
  EXPECT_EQ(live().opener()->lastChannelLabel(), "UK| Norra Two…");
}

TEST_F(LiveChannels, RowsThatAreScrolledPastAskForNoGuide) {
  enter("All channels");
  peers.clearRequests();
  // Frames pass but the clock does not move, so the focus rests on none of these rows.
  for (int row = 0; row < 50; ++row) {
    tv.keyDown("Down");
    tv.keyUp("Down");
    tv.frame();
  }
  ASSERT_TRUE(runUntil([&] { return live().focused()->programs()->hasNow(); }));
  // Several requests have to be in before row 25, halfway down, is checked; a count of zero would
  // otherwise only mean that it is too early.
  ASSERT_TRUE(runUntil([&] { return peers.count("get_short_epg") >= 5; }));
  const QString passed = live().channels()->visible().at(25).id;
  EXPECT_EQ(peers.count("stream_id=" + passed), 0);
}

TEST_F(LiveChannels, ThePanelFollowsClockAndGuideShiftAndRemindsOfTheNextProgramme) {
  tv.press("Down");
  const ChannelPrograms& programs = *live().focused()->programs();
  ASSERT_TRUE(runUntil([&] { return programs.hasNext(); }));
  // Copies, because the panel's current and next programme change further down and are compared
  // with these.
  const EpgProgram now = *programs.now();
  const EpgProgram next = *programs.next();

  tv.press("Left");
  ASSERT_TRUE(tv.choose("Remind me"));
  EXPECT_TRUE(hasProgramReminder(live().channels()->visible().at(1), next));
  EXPECT_EQ(tv.focused(), "Remove the reminder");

  chooseInMenuOf(norra, "Guide time shift");
  ASSERT_TRUE(tv.choose("+1 h"));
  // Shifting the guide by an hour puts another programme on now, so the wait ends only when `now`
  // differs from the copy.
  ASSERT_TRUE(runUntil([&] { return programs.hasNext() && programs.now() != now; }));
  EXPECT_TRUE(programs.now()->isNow());

  const EpgProgram following = *programs.next();
  // One second into the following programme; the minute after it gives the panel time to move on.
  Clock::set(following.start.addSecs(1));
  Clock::advance(60s);
  EXPECT_EQ(programs.now(), following);
}

TEST_F(LiveChannels, AProviderThatIsAwayForAWhileTakesNoProgrammesAlong) {
  tv.press("Down");
  ChannelPrograms& programs = *live().focused()->programs();
  // Turns the panel off and on, as a return from the player does, and counts the programmes that
  // the guide gives then. A failed answer counts as 0.
  const auto comeBackFromThePlayer = [&] {
    programs.setActive(false);
    programs.setActive(true);
    Clock::advance(200ms);
    const QString id = live().channels()->visible().at(1).id;
    const auto answer = wait(ChannelGuide::get().upcoming(*store.sources().current(), id, 6));
    settle();
    return answer.valueOr({}).size();
  };
  EXPECT_EQ(comeBackFromThePlayer(), 6);
  peers.setFault("get_short_epg", {.status = 503});
  Clock::set(Clock::now().addDays(1)); // all that is known has ended
  EXPECT_EQ(comeBackFromThePlayer(), 0);
  peers.clearFaults();
  // The failure must not be kept as an answer: the next return asks again and gets all six.
  EXPECT_EQ(comeBackFromThePlayer(), 6);
  EXPECT_TRUE(waitUntil([&] { return programs.hasNow() && programs.now()->isNow(); }));
}

TEST_F(LiveChannels, ProgrammesComeOnceTheNetworkIsThere) {
  peers.setFault("get_short_epg", {.hangUp = true});
  enter("Sport");
  // The message shows that the attempt has failed before the fault is cleared, so what follows
  // tests the recovery and not a first load.
  ASSERT_TRUE(runUntil([&] { return tv.sees("No EPG information"); }));
  ASSERT_FALSE(live().focused()->programs()->hasNow());

  peers.clearFaults();
  EXPECT_TRUE(runUntil([&] { return live().focused()->programs()->hasNow(); }));
  EXPECT_TRUE(runUntil([&] { return !tv.sees("No information"); })) << "the rows, too";
}

TEST(LivePicture, TellsFilmsFromOtherProgrammes) {
  // On "Ciné Club" ten minutes are enough for a film, yet a sports title rules it out even at 100.
  // On "Canal 5" the length decides: 4500 s, or 75 minutes, is a film and 4499 s is not, while a
  // description that names a presenter rules it out at 4800 s.
  const std::tuple<const char*, const char*, const char*, int, bool> cases[] = {
      {"Ciné Club", "Le Voyage", "", 600, true},
      {"Ciné Club", "Sport Matin", "", 6000, false},
      {"CNews HD", "Le Voyage", "", 5400, false},
      {"Canal 5", "Le Voyage", "Présenté par Anne", 4800, false},
      {"Canal 5", "Le Voyage", "", 4500, true},
      {"Canal 5", "Le Voyage", "", 4499, false}};
  const QDateTime start = Clock::now();
  for (const auto& [channel, title, description, seconds, isFilm] : cases)
    EXPECT_EQ(
        LivePicture::worthLooking(channel, {title, description, start, start.addSecs(seconds)}),
        isFilm)
        << channel << ", " << title << ", " << seconds;
}

} // namespace
