/*
 * Follows titles, channels and programmes from where they are found to where they are kept or
 * played: search, library, lists, downloads, tonight's television and trailers. The tests share
 * Evening, whose constructor sets the clock, moves in, starts the program and stores the films, so
 * that a test begins on a running shell. From there enters leads to a section by keys and finds
 * sends a search without them. Search results are read only once the search is no longer busy, and
 * the checks compare focus and texts with the store and the result models.
 */
#include "base/files.h"
#include "catalog/catalog_refresh.h"
#include "discover/feed/trailer_feed.h"
#include "discover/feed/trailer_pool.h"
#include "downloads/downloads.h"
#include "guide/reminders/program_reminders.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"
#include "search/search.h"
#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/pages/search_requests.h"

namespace {

/// The program on the peers' panel at ten to six, with its films stored.
struct Evening : Journey {
  // The last slot decides which section stands in the navigation: the tests that go to Discover
  // pass "suggestions", those that go to the Library keep the default. EXPECT is used throughout,
  // as a fatal ASSERT cannot return from a constructor.
  explicit Evening(const Profile& viewer = profileNamed("Anna"), const char* lastSlot = "favoris")
      : Journey({.size = {.films = 120, .series = 20}}) {
    // Set before the program moves in and starts, so that it never sees the real hour.
    Clock::set(QDateTime(QDate::currentDate(), {17, 50}));
    moveIn({.sources = {sourceOf(peers.panel())},
            .profiles = {viewer},
            .settings = {{"start_screen", "home"}, {"nav_last_slot", lastSlot}}});
    start();
    EXPECT_TRUE(waitForPage("shell"));
    // The films are awaited here because the tests search for them at once; the series are not.
    EXPECT_TRUE(
        wait(CatalogRefresh::ifDue(*Store::get().sources().current(), MediaKind::vod)).succeeded());
  }

  static Search& search() { return *Pages::get().root()->findChild<Search*>(); }
  // Eight times Up reaches the navigation from wherever the test stands on the page, and further
  // presses at the top do no harm. The section must be among those the navigation shows.
  [[nodiscard]] bool enters(const QString& section) {
    for (int row = 0; row < 8; ++row) press("Up");
    return choose(section);
  }
  bool finds(const QString& text) {
    // True means that the search has ended, not that it found something. The caller has to look at
    // the models.
    SearchRequests::get().send(text);
    return waitUntil([] { return !search().isBusy(); });
  }
};

TEST(Library, ATitleIsFoundPutOnAListOpenedFromTheLibraryAndPlayed) {
  Evening tv;
  const QString title = tv.peers.household().films.first().work;
  ASSERT_TRUE(tv.enters("Search") && tv.waitFor("Genres"));
  tv.picture("search-empty");
  // Typed in capitals to show that case does not matter for the match, while the list of recent
  // searches keeps the spelling as it was typed.
  tv.fill(title.toUpper());
  ASSERT_TRUE(waitUntil([&] { return !tv.search().isBusy(); }));
  ASSERT_EQ(tv.press("Down"), title);
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("Watch") && tv.choose("More") && tv.choose("Add to a list"));
  ASSERT_TRUE(tv.waitFor("New list"));
  tv.press("OK");
  ASSERT_TRUE(waitUntil([] { return Store::get().lists().homeItems().size() == 1; }));
  EXPECT_EQ(tv.press("Back Back"), title);
  EXPECT_EQ(Store::get().profileNotes().recentSearches(), QStringList{title.toUpper()});

  ASSERT_TRUE(tv.enters("Library") && tv.waitFor("No favorites yet") && tv.choose("Lists"));
  ASSERT_TRUE(tv.waitFor("1 title") && tv.choose("Watch together") && tv.waitForFocus(title));
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("fiche_vod") && tv.waitForFocus("Watch"));
  tv.press("OK");
  EXPECT_TRUE(tv.waitForPage("player") && startsPlaying());
}

TEST(Library, TitlesOfAnotherSourceLeadBackToWhereTheyWereChosen) {
  Evening tv;
  SourceList& sources = Store::get().sources();
  const QString first = sources.currentId();
  const auto film = tv.peers.household().films.first();
  // Put among the favorites while the first source is current, before the second one is added and
  // becomes current.
  Store::get().favorites().toggle({.id = QString::number(film.id), .name = film.work});
  sources.add(sourceOf(tv.peers.panel(Account::OneConnection), "second"));
  ASSERT_TRUE(tv.waitForPage("source_prep") && tv.waitForPage("shell"));

  // The choice is tried again until the card is there, since the library may still be filling.
  ASSERT_TRUE(tv.enters("Library") && waitUntil([&] { return tv.choose(film.work); }));
  ASSERT_TRUE(tv.waitForPage("fiche_vod"));
  EXPECT_EQ(sources.currentId(), first);
  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("shell"));
  EXPECT_EQ(tv.focused(), film.work);
  // Opening the title had switched to its source, and leaving its page must switch back.
  EXPECT_EQ(sources.currentId(), "second");

  Store::get().settings().set(setting::searchAllSources, true);
  ASSERT_TRUE(tv.enters("Search"));
  tv.fill(film.work);
  ASSERT_TRUE(waitUntil([&] { return !tv.search().isBusy(); }));
  // The film is in both sources, so there are two cards with the same title; the one on the right
  // leads to the first source, as the check after OK shows.
  ASSERT_EQ(tv.press("Down Right"), film.work);
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("fiche_vod"));
  EXPECT_EQ(sources.currentId(), first);
  tv.press("Right Back");
  EXPECT_TRUE(tv.waitForPage("shell"));
  EXPECT_EQ(tv.focused(), film.work);
  EXPECT_EQ(tv.search().text(), film.work);
  EXPECT_EQ(sources.currentId(), "second");
}

TEST(Library, AProgrammeOfTonightIsFoundAndItsReminderSet) {
  Evening tv(profileNamed("Anna"), "suggestions");
  ASSERT_TRUE(tv.enters("Discover") && tv.choose("Tonight on TV") && tv.waitFor("  ·  "));
  // While the schedule is being read the list can still change, and the third line down would then
  // be another programme.
  ASSERT_TRUE(waitUntil([&] { return !tv.sees("Reading the schedule"); }));
  EXPECT_FALSE(tv.sees("Sum up the evening"));
  tv.picture("tonight-tv");
  const QString title = tv.press("Down*3");
  tv.press("Back");

  ASSERT_TRUE(tv.enters("Search"));
  tv.fill(title);
  ASSERT_TRUE(waitUntil([&] { return !tv.search().isBusy(); }));
  // The search hands out its models by a general type; the cast gives access to the rows
  // themselves.
  const auto& programs = *static_cast<ProgramRows*>(tv.search().live()->programs());
  // The programmes' place among the results depends on what else was found, so up to four rows
  // with six steps each are tried until a programme has the focus.
  for (int line = 0; line < 4 && !tv.focusedTile()->isCalled("program-card"); ++line) {
    tv.press("Down");
    for (int card = 0; card < 6 && !tv.focusedTile()->isCalled("program-card"); ++card)
      tv.press("Right");
  }
  ASSERT_TRUE(tv.focusedTile()->isCalled("program-card"));
  Clock::freeze(); // the toast stays
  // As many steps as there are programmes are enough from any card: with five, four lead from the
  // first to the last and the fifth changes nothing. The last one is the one checked below.
  tv.press(u"Right*%1 OK"_qs.arg(programs.count()));
  ASSERT_TRUE(tv.waitFor("Reminder set"));
  const ProgramRow last = programs.at(programs.count() - 1);
  // The row on the page and the stored reminder must agree.
  EXPECT_TRUE(last.hasReminder && hasProgramReminder(last.channel, last.program));
  tv.picture("search-reminder");
}

TEST(Library, AChildFindsAndKeepsNothingRefused) {
  Evening tv(profileNamed("Mia", true));
  const DemoHousehold& demo = tv.peers.household();
  const auto adultFilm = *std::ranges::find(demo.films, "Adult", &DemoHousehold::Title::genre);
  // Puts the first channel of a theme among the favorites and returns its brand, the part of the
  // name that is looked for. The demo household must have such a channel, as the result of the
  // search is used without a check.
  const auto channelOf = [&](DemoHousehold::Theme theme) {
    const auto found = *std::ranges::find(demo.channels, theme, &DemoHousehold::Channel::theme);
    Store::get().favorites().toggle({.kind = MediaKind::live,
                                     .id = QString::number(found.id),
                                     .name = found.name,
                                     .categoryId = QString::number(found.categoryId)});
    return found.brand;
  };
  const QString news = channelOf(DemoHousehold::Theme::News);
  const QString cartoons = channelOf(DemoHousehold::Theme::Kids);
  // The title says nothing, so this favorite can be refused only for its category.
  Store::get().favorites().toggle({.id = QString::number(adultFilm.id),
                                   .name = "A harmless name",
                                   .categoryId = QString::number(adultFilm.categoryId)});

  ASSERT_TRUE(tv.enters("Library") && tv.waitFor(cartoons));
  EXPECT_FALSE(tv.sees(news));
  ASSERT_TRUE(tv.finds(cartoons));
  // Shows that the child's search does find channels. Without it, a search that returned nothing
  // would pass the checks that follow.
  EXPECT_GT(tv.search().live()->channels()->count(), 0);
  ASSERT_TRUE(tv.finds(news));
  for (const auto& card :
       static_cast<RowsModel<TitleCard, &TitleCard::key>*>(tv.search().live()->channels())->rows())
    EXPECT_FALSE(card.item().name.contains(news)) << card.item().name;
  ASSERT_TRUE(tv.finds(adultFilm.work));
  for (const auto& card : static_cast<CardsModel*>(tv.search().films())->rows())
    EXPECT_NE(card.title(), adultFilm.work);
  ASSERT_TRUE(tv.enters("Library") && tv.waitFor(cartoons));
  EXPECT_FALSE(tv.goTo("A harmless name"));
}

TEST(Library, AnExportBecomesAListAndTellsWhatIsMissing) {
  Evening tv;
  // As a phone would export it: a byte order mark, CRLF line ends, a title in quotes and an empty
  // year. This first title is in the catalog.
  QString csv = u"\uFEFFName,Year\r\n\"%1\",\r\n"_qs.arg(tv.peers.household().films.first().work);
  // Rows 1 to 299 are made up, so the result must tell of 1 title added and 299 missing.
  for (int row = 1; row < 300; ++row) csv += u"\"Unheard of, part %1\",1931\r\n"_qs.arg(row);
  // Makes the data folder the home folder before the page opens, so that choosing a file starts
  // beside "From the phone".
  qputenv("HOME", Paths::data("home").toUtf8());
  ASSERT_TRUE(Files::writeAtomic(Paths::data("home/From the phone/Watchlist.csv"), csv.toUtf8()));
  Pages::get().push("lists");
  ASSERT_TRUE(tv.choose("Import CSV") && tv.waitForFocus("From the phone"));
  tv.picture("list-file");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("Watchlist.csv"));
  tv.press("OK");
  // Three hundred titles are looked up one by one, hence the long limit.
  ASSERT_TRUE(waitUntil([] { return Store::get().lists().homeItems().size() == 1; }, 150s));
  ASSERT_TRUE(tv.waitFor("Titles added: 1"));
  EXPECT_TRUE(tv.sees("catalog: 299") && tv.sees("Unheard of, part 1 (1931)"));
  tv.picture("list-imported");
  tv.press("OK");
  EXPECT_TRUE(tv.waitFor("Watchlist (imported)"));
}

TEST(Library, DownFromTheTabsLeadsPastWhatDeletesAllDownloads) {
  Evening tv;
  for (const char* id : {"Harbour", "Meteor"})
    Downloads::get().start(
        {.item = {.id = id, .name = id},
         .url = tv.peers.serve(u"/%1.mp4"_qs.arg(id), QByteArray(400'000, 'x'))});
  ASSERT_TRUE(tv.enters("Library") && tv.choose("Downloads") && tv.waitFor("Offline"));
  // Window size, text scale and whether the button that deletes has a line to itself. At 1280 by
  // 720 it does so only with larger text; in the smaller windows it does at the normal scale too.
  const std::tuple<QSize, double, bool> windows[] = {{{1280, 720}, 1, false},
                                                     {{1280, 720}, 1.3, true},
                                                     {{800, 600}, 1, true},
                                                     {{640, 480}, 1, true},
                                                     {{480, 800}, 1, true}};
  for (const auto& [size, textScale, broomHasItsOwnLine] : windows) {
    tv.window().resize(size);
    Store::get().settings().set(setting::textScale, textScale);
    for (const char* tab : {"Favorites", "Lists", "Downloads", "History"}) {
      ASSERT_TRUE(tv.goTo(tab)) << tab;
      // From whichever tab the focus comes down, it must land on the first download and pass over
      // the button, even where that lies in between.
      EXPECT_EQ(tv.press("Down"), Downloads::get().items().first()->title) << tab << size.width();
    }
    if (broomHasItsOwnLine) {
      // Where the button has its own line it must still be reachable, by going up from the first
      // download.
      EXPECT_EQ(tv.press("Up"), "Delete finished downloads") << size.width();
    }
  }
}

TEST(Library, TheTrailerFeedGoesOnAndRestsBehindAFilmsPage) {
  Evening tv(profileNamed("Anna"), "suggestions");
  // The feed needs an outside program to get its trailers, so without it the test is skipped and
  // not failed.
  if (!TrailerPool::isAvailable()) GTEST_SKIP() << "yt-dlp isn't installed";
  ASSERT_TRUE(tv.enters("Discover") && tv.choose("Trailers") && tv.waitForPage("trailer_feed"));
  TrailerFeed& feed = *Pages::get().top()->findChild<TrailerFeed*>();
  ASSERT_TRUE(waitUntil([&] { return feed.playback()->isShowing(); }, 120s));
  tv.picture("trailer-feed");
  const QString first = feed.title();
  ASSERT_TRUE(tv.choose("Next"));
  EXPECT_NE(feed.title(), first);
  ASSERT_TRUE(tv.choose("View details") && tv.waitForPage("fiche_vod"));
  // A covered feed gives its playback up. Coming back therefore starts a trailer anew, which may
  // take as long as the first did.
  EXPECT_TRUE(waitUntil([&] { return feed.playback()->isIdle(); }));
  tv.press("Back");
  EXPECT_TRUE(waitUntil([&] { return feed.playback()->isShowing(); }, 120s));
}

} // namespace
