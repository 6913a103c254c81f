/*
 * Plays whole evenings on the home page: a test moves a household in, prepares the store or the
 * faults of its peers, starts the program and presses remote keys. The answers are read from the
 * focused tile, the texts on the page, the titles in the model of HomeSection and sometimes the
 * store itself. The order matters: moveIn comes first, what the program should find at its start
 * is written next, and sitDown then starts it and freezes the clock. The program runs in the
 * test's own process and shares the Store, Clock and Pages singletons with it, so a test can also
 * change the store under a running page.
 */
#include "ambience/screensaver/screensaver.h"
#include "base/app_log.h"
#include "base/files.h"
#include "catalog/catalog_import.h"
#include "curation/new_episodes.h"
#include "home/home_section.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/lived_in.h"
#include "player/testing/watching.h"
#include "store/personal/keys.h"
#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"
#include "ui/pictures/picture_view.h"

namespace {

struct HomeEvening : testing::Test {
  // A household without sources gets the panel, and the start screen is overwritten with home even
  // if the caller gave another. The parameter is taken by value because both are filled in here.
  void moveIn(Home home = {}) {
    if (home.sources.isEmpty()) home.sources = {panel};
    home.settings["start_screen"] = "home";
    tv.moveIn(home);
  }

  /// The store as the program will find it, with both catalogs imported.
  Store& household() {
    // The store must be ready before an import is run, and the imports run one after the other. A
    // failed one is recorded without ending the test, so look for it first when a later row is
    // missing.
    wait(Store::get().init());
    for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
      EXPECT_TRUE(wait(CatalogImport::get().run(panel, kind)).succeeded());
    return Store::get();
  }

  void sitDown() {
    tv.start();
    // A failed ASSERT leaves only this function: the clock then stays unfrozen and the test goes
    // on with its next step.
    ASSERT_TRUE(tv.waitForPage("shell"));
    Clock::freeze();
  }

  bool startsOnAContinueCard() const {
    // Nothing may have the focus yet while the page is being built, hence the test for null before
    // the name is asked.
    return runUntil(
        [&] { return tv.focusedTile() && tv.focusedTile()->isCalled("continue-card"); });
  }

  void TearDown() override {
    // Runs before the members are destroyed, so the log is written while the program still stands,
    // and only for a test that failed.
    if (HasFailure()) std::cerr << AppLog::dump(40) << '\n';
  }

  // The place is an index into the household's films, not an id, and must lie within them. Kind
  // and updatedAt keep their defaults; a test that needs a certain order in the row shifts
  // updatedAt itself.
  WatchEntry begunFilm(int place, int seconds = 20) const {
    const auto& film = tv.peers.household().films.at(place);
    return {.id = QString::number(film.id),
            .title = film.work,
            .url = tv.peers.filmUrl(place),
            .positionSeconds = seconds,
            .durationSeconds = Peers::filmSeconds};
  }

  // Reads the model and not the view, so rows that are scrolled out of the window count too. It
  // needs the shell as the root page with a HomeSection in it, so it may be called only after
  // sitDown.
  static QStringList rowTitles() {
    QStringList titles;
    auto& rows = *Pages::get().root()->findChild<HomeSection*>()->rows();
    // The number of the title role is looked up by its name, which keeps the test independent of
    // the order of the model's roles.
    for (int row = 0; row < rows.rowCount(); ++row)
      titles << rows.index(row, 0).data(rows.roleNames().key("title")).toString();
    return titles;
  }
  bool getsRow(const QString& title) const {
    const bool came = runUntil([&] { return rowTitles().contains(title); }, 10);
    // The model has the row before the view has drawn it. A frame is let through so that the
    // caller's next key meets the new layout.
    tv.frame();
    return came;
  }

  // Walks the tree of visual items from the root page down and counts the pictures that are loaded
  // and whose source contains the piece. "http" thus counts what came over the network, "poster"
  // only addresses with that word in them.
  int shownPictures(const QString& piece) const {
    // A std::function rather than auto, because the lambda calls itself for the children.
    const std::function<int(QQuickItem*)> count = [&](QQuickItem* item) {
      const auto* picture = qobject_cast<PictureView*>(item);
      int found =
          picture && picture->isReady() && item->property("source").toString().contains(piece);
      for (QQuickItem* child : item->childItems()) found += count(child);
      return found;
    };
    return count(Pages::get().root());
  }

  // Must stay above panel, whose initializer asks these peers for its address: members are
  // initialized in the order of their declaration.
  Journey tv{{.size = {.films = 240, .series = 40}}};
  const Source panel = sourceOf(tv.peers.panel());
};

TEST_F(HomeEvening, ThreeEveningsWithAFilmAndASeries) {
  const auto& dark = tv.peers.household().series.first();
  const MediaItem series{
      .kind = MediaKind::series, .id = QString::number(dark.id), .name = dark.work};
  const QString pilot = QString::number(DemoHousehold::episodes(dark).first().id);
  const WatchEntry film = begunFilm(0, 89);
  // Without automatic play the end of the episode stops at the offer "Play now", which the second
  // evening waits for.
  moveIn({.settings = {{"autoplay_next", false}}});
  {
    // A store of its own on the same data folder. The block ends its life before the earlier run
    // opens those files, and the flush at its end is asserted because that run finds only what has
    // reached the disk.
    Store earlier(Paths::data());
    wait(earlier.init());
    earlier.favorites().toggle(series);
    // An episode is stored under the id of its series and its own, joined by an underscore. One
    // more in updatedAt than the film makes it the newest, so it stands first in the row and the
    // film second.
    earlier.history().saveProgress({.id = series.id + u'_' + pilot,
                                    .kind = MediaKind::series,
                                    .title = dark.work + " — S1E1",
                                    .url = tv.peers.episodeUrl(),
                                    .positionSeconds = 12,
                                    .durationSeconds = Peers::episodeSeconds,
                                    .updatedAt = film.updatedAt + 1});
    earlier.history().saveProgress(film);
    ASSERT_TRUE(wait(earlier.flush()));
  }

  // The first evening: the film, which is second in the row, and the window is closed on it.
  ASSERT_TRUE(tv.earlierRun({"see=2 min left", "choose=" + film.title, "plays"}));

  // The second: one OK goes on with it. Then the episode, to its end.
  Clock::set(Clock::now().addDays(1));
  sitDown();
  ASSERT_TRUE(startsOnAContinueCard());
  ASSERT_EQ(tv.focused(), film.title);
  tv.press("OK");
  ASSERT_TRUE(runUntil(openedPlayer) && startsPlaying(film.title));
  // The film was saved at 89 seconds. A position above 85 shows that it was resumed, as one begun
  // again would be near 0.
  EXPECT_GT(engineValue("time-pos").toDouble(), 85);
  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("shell"));
  ASSERT_TRUE(tv.waitForFocus(film.title));

  // Watching the film has put it first in the row, so the series is now one step to the right.
  ASSERT_EQ(tv.press("Right"), dark.work);
  tv.press("OK");
  ASSERT_TRUE(runUntil(openedPlayer) && startsPlaying());
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Play now"; }));
  // The player is closed while the offer stands, without taking it: the card at home must then
  // name episode 2 by itself.
  Pages::get().closeAbove();
  ASSERT_TRUE(runUntil([&] { return tv.sees("S1 · E2 · Next episode"); }));
  EXPECT_TRUE(runUntil([&] { return tv.focused() == dark.work; }));
  EXPECT_TRUE(runUntil([&] { return tv.sees("NEXT EPISODE  ·  S1 E2"); }));
  wait(NewEpisodes::get().check()); // it learns how many episodes there are

  // The third: the provider has one more episode.
  Json season = Json::array();
  // Runs to one past the number of episodes the household has: if the last check learned 8, this
  // season holds 1 to 9, and the ninth is the news.
  for (int number = 1; number <= DemoHousehold::episodes(dark).size() + 1; ++number)
    season.push_back({{"id", number}, {"episode_num", number}, {"title", "Episode"}});
  tv.peers.setFault("get_series_info", {.body = json::bytes({{"episodes", {{"1", season}}}})});
  // Moves the date on before it checks, as both evenings and checks are told apart by the clock
  // alone.
  const auto checkAfter = [](int hours) {
    Clock::set(Clock::now().addSecs(hours * 3600));
    wait(NewEpisodes::get().check());
  };
  checkAfter(24);
  ASSERT_TRUE(tv.waitFor("New episode"));
  tv.press("Menu");
  ASSERT_TRUE(tv.choose("View details") && tv.waitForPage("fiche_series"));
  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("shell"));
  // The provider's answer is still the same season, so this later check has nothing further to
  // announce.
  checkAfter(5);
  // Goes away and comes back, so that the card is looked at with the focus on it, as it was when
  // the badge was seen.
  EXPECT_EQ(tv.press("Right Left"), dark.work);
  EXPECT_FALSE(tv.sees("New episode")) << "it is announced once";
}

TEST_F(HomeEvening, ThePanelOffersWhatWasWatchedLastAndNamesItWithoutItsLogo) {
  moveIn();
  Store& store = household();
  store.history().saveProgress(begunFilm(0));
  sitDown();
  ASSERT_TRUE(startsOnAContinueCard());
  // From here on the title logos get no answer, so the panel has to write the name of the next
  // film as text. The count at the end depends on it.
  tv.peers.setFault("/pictures/title/", {.silent = true});

  tv.press("Blue");
  WatchEntry newer = begunFilm(9);
  // Both entries are made within moments of each other; the added 1000 settles that this one is
  // the newer.
  newer.updatedAt += 1000;
  store.history().saveProgress(newer);
  store.notifyAfterPlayback();
  tv.press("Back");
  // The count takes only texts equal to the whole title: one in the panel and one on the card. A
  // single one would mean that either of them still shows the earlier film or waits for a logo.
  const auto isInPanelAndRow = [&] { return tv.texts().count(newer.title) == 2; };
  EXPECT_TRUE(runUntil(isInPanelAndRow)) << tv.texts().join(" | ");
}

TEST_F(HomeEvening, APortalsFirstTitlesComeBeforeItsLastAndKeepTheFocus) {
  tv.withoutBackend();
  moveIn({.sources = {sourceOf(tv.peers.portal())}});
  const auto& categories = tv.peers.household().filmCategories;
  // The closing ampersand keeps category 1 from matching category 12 as well.
  const QString last = u"category=%1&"_qs.arg(categories.first().id);
  tv.peers.setFault(last, {.silent = true, .after = 1}); // its total comes
  sitDown();
  ASSERT_TRUE(getsRow("Recently added"));
  tv.press("Down");
  const QString film = tv.press("Right Right Right");
  // Makes sure that the focus is on a film while the catalog is still incomplete. Otherwise the
  // comparison at the end would prove nothing about titles that come later.
  ASSERT_TRUE(tv.focusedTile()->isCalled("poster-card") && tv.sees("Loading the catalog…"));

  tv.peers.clearFaults();
  ASSERT_TRUE(getsRow("Genres"));
  EXPECT_TRUE(runUntil([&] { return !tv.sees("Loading the catalog…"); }));
  EXPECT_EQ(tv.focused(), film);
}

TEST_F(HomeEvening, ATitleOfAnotherSourceIsResumedAndHasTheFocusAfterwards) {
  const Source second = sourceOf(tv.peers.panel(Account::OneConnection), "second");
  moveIn({.sources = {panel, second}});
  Store& store = household();
  WatchEntry far = begunFilm(9);
  // Older than the other entry, so it is the second card and one Right reaches it.
  far.updatedAt -= 1000;
  far.url = tv.peers.filmUrl(9, "mkv", Account::OneConnection);
  // The selection changes before each save, so that this entry is written while the second source
  // is current and film 0 while the panel is. The panel must be current again before the start.
  store.sources().select(second.id);
  store.history().saveProgress(far);
  store.sources().select(panel.id);
  store.history().saveProgress(begunFilm(0));
  sitDown();

  ASSERT_TRUE(startsOnAContinueCard());
  tv.press("Right OK");
  ASSERT_TRUE(runUntil(openedPlayer) && startsPlaying(far.title));
  // Playing a title of another source makes that source the current one.
  EXPECT_EQ(store.sources().currentId(), second.id);
  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("shell"));
  Clock::advance(2s);
  EXPECT_TRUE(tv.waitForFocus(far.title));
}

TEST_F(HomeEvening, RowsThatArriveLateNeverMoveTheFocusedCard) {
  moveIn();
  liveALittle(household(), tv.peers);
  // Keeps the rows that depend on these answers away until the focus rests on a card below their
  // place.
  tv.peers.setFault("/tmdb/", {.silent = true});
  sitDown();
  ASSERT_TRUE(startsOnAContinueCard());
  tv.press("Down Right");
  // The tile itself is kept, not its text: a card that was built anew with the same name would
  // fail the comparison.
  FocusTile* const card = tv.focusedTile();
  ASSERT_TRUE(card->isCalled("channel-card"));
  const QRectF place = Focus::placeOf(card);
  constexpr qreal stillRising = 24; // rows and sections rise into place; a row is far higher
  // The row must still be missing here, or the test would measure a page on which nothing arrives.
  ASSERT_FALSE(rowTitles().contains("Top 10 films this week"));

  tv.peers.clearFaults();
  for (const char* title : {"Top 10 films this week", "Recently added", "Hidden gems"}) {
    ASSERT_TRUE(getsRow(title)) << title;
    EXPECT_EQ(tv.focusedTile(), card);
    EXPECT_NEAR(Focus::placeOf(card).y(), place.y(), stillRising) << title;
  }
  tv.press("Blue Back"); // nor does a visit to another section
  EXPECT_NEAR(Focus::placeOf(card).y(), place.y(), stillRising);
  tv.press("Down");
  tv.press("Up");
  EXPECT_TRUE(tv.waitFor("Top 10 films this week"));
}

TEST_F(HomeEvening, AfterTheFirstFilmTheFocusIsWhereItWasAndThePanelResumes) {
  tv.withoutBackend();
  moveIn();
  household();
  sitDown();
  ASSERT_TRUE(getsRow("Recently added") && getsRow("Genres"));
  const QString film = tv.press("Down");
  ASSERT_TRUE(tv.focusedTile()->isCalled("poster-card") && tv.sees("SUGGESTION"));
  FocusTile* const card = tv.focusedTile();
  tv.press("OK");
  ASSERT_TRUE(runUntil([] { return Pages::get().top() != Pages::get().root(); }));
  Store::get().history().saveProgress(begunFilm(0)); // its row comes above all others
  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("shell"));
  const auto& home = *Pages::get().root()->findChild<HomeSection*>();
  // The new row has to be in the model before the focus is judged. Without this wait the next
  // check could pass simply because nothing had moved yet.
  ASSERT_TRUE(runUntil([&] { return home.continueIndex() == 0; })); // a covered home follows late
  tv.frame();
  EXPECT_EQ(tv.focusedTile(), card) << tv.focused() << " instead of " << film;
  EXPECT_TRUE(tv.waitFor("Resume"));
  EXPECT_TRUE(waitUntil([&] { return !tv.sees("SUGGESTION"); })); // it fades
}

TEST_F(HomeEvening, AChildsHomeAndScreensaverHoldNothingRefused) {
  moveIn({.profiles = {profileNamed("Milo", true)}, .settings = {{"screensaver_min", 5}}});
  Store& store = household();
  // The list starts with the title that is given to the history entry below, so its size is 1
  // before the first film is looked at.
  QStringList refused{"Horreur au manoir"};
  for (const auto& film : tv.peers.household().films) {
    if (film.genre != "Horror" && film.genre != "Adult") continue;
    // With sizes 1 and 2 a film is put on the shared list, with 3 no more: two refused films lie
    // on it, while the names of all others are still gathered to be looked for.
    if (refused.size() < 3)
      ASSERT_TRUE(wait(store.lists().toggle(MediaList::sharedId,
                                            {.id = QString::number(film.id),
                                             .name = film.work,
                                             .categoryId = QString::number(film.categoryId)})));
    refused << film.work;
  }
  WatchEntry horror = begunFilm(0);
  // The entry keeps the id and address of film 0; only its title is a refused one.
  horror.title = refused.first();
  store.history().saveProgress(horror);
  // Favorites of two themes: the children's channels have to give the row that is waited for
  // below, while the names of the news channels must not turn up.
  for (const auto& channel : tv.peers.household().channels) {
    if (channel.theme != DemoHousehold::Theme::News && channel.theme != DemoHousehold::Theme::Kids)
      continue;
    store.favorites().toggle({.kind = MediaKind::live,
                              .id = QString::number(channel.id),
                              .name = channel.name,
                              .categoryId = QString::number(channel.categoryId)});
    if (channel.theme == DemoHousehold::Theme::News) refused << channel.name;
  }
  sitDown();
  ASSERT_TRUE(getsRow("Favorite channels"));
  ASSERT_TRUE(getsRow("Top 10 films this week"));

  QSet<QString> seen;
  // Goes down row by row and to the right in each, gathering the texts before every step. A row is
  // done when Right leaves the focused text as it was; 14 and 15 only bound the walk.
  for (int row = 0; row < 14; ++row) {
    tv.press("Down");
    for (int card = 0; card < 15; ++card) {
      for (const QString& text : tv.texts() + QStringList(tv.focused())) seen << text;
      const QString before = tv.focused();
      if (tv.press("Right") == before) break;
    }
  }
  // Stricter than the list of refused names: a film without "Family" in its genre may not appear
  // at all. It is asked before the screensaver adds its own titles to the set.
  for (const auto& film : tv.peers.household().films)
    if (!film.genre.contains("Family")) EXPECT_FALSE(seen.contains(film.work)) << film.work;
  const auto& saver = *Pages::get().root()->findChild<Screensaver*>();
  ASSERT_TRUE(runUntil([&] { return saver.isShowing(); }, 200));
  // The condition gathers titles as a side effect each time it is asked. The end is fixed once,
  // when the lambda is made, so six minutes pass on the steady clock.
  ASSERT_TRUE(runUntil(
      [&, until = Clock::steady() + 6min] {
        seen << saver.title();
        return Clock::steady() > until;
      },
      100));
  // A walk that saw next to nothing would pass the checks for refused names, so a fair number of
  // texts is demanded first.
  EXPECT_GT(seen.size(), 30);
  for (const QString& name : std::as_const(refused)) EXPECT_FALSE(seen.contains(name)) << name;
}

TEST_F(HomeEvening, PicturesAndRowsComeWhenTheNetworkIsBack) {
  moveIn();
  // The catalog is imported before the faults are set, which is why a row can still come from the
  // store when requests fail.
  liveALittle(household(), tv.peers);
  tv.peers.setFault("", {.status = 503});
  sitDown();
  ASSERT_TRUE(getsRow("Recently added"));
  ASSERT_TRUE(runUntil([until = Clock::steady() + 1min] { return Clock::steady() > until; }, 50));
  // After a minute of failed requests no picture from the network may be ready. This makes the
  // count after the faults are cleared meaningful.
  EXPECT_EQ(shownPictures("http"), 0);

  tv.peers.clearFaults();
  EXPECT_TRUE(
      runUntil([&] { return shownPictures("backdrop") > 3 && shownPictures("poster") > 3; }, 10));
  EXPECT_TRUE(getsRow("Top 10 films this week"));
}

TEST_F(HomeEvening, ANewHouseholdWithoutABackendIsInvited) {
  tv.withoutBackend();
  moveIn();
  // The list of films gets no answer, which holds the import open while the page that greets a new
  // household is looked at.
  tv.peers.setFault("get_vod_streams", {.silent = true});
  sitDown();
  EXPECT_TRUE(tv.waitFor("What shall we watch?"));
  EXPECT_TRUE(runUntil([&] { return tv.sees("Loading the catalog…"); }));
  EXPECT_FALSE(tv.sees("Expires: …"));
  tv.picture("home-importing");

  tv.peers.clearFaults();
  ASSERT_TRUE(getsRow("Recently added"));
  EXPECT_TRUE(runUntil([&] { return !tv.sees("Loading the catalog…"); }));
  EXPECT_TRUE(runUntil([&] { return tv.sees("SUGGESTION"); }));
  // The rows that came in have not drawn the focus away from the navigation.
  EXPECT_EQ(tv.focused(), "Home");
  EXPECT_EQ(tv.peers.count("/backend/"), 0);

  ASSERT_TRUE(tv.goTo("Multiscreen"));
  // Climbs from the focused tile to the list that holds it, to ask whether it is scrolled to its
  // very end.
  const QQuickItem* rows = tv.focusedTile();
  while (!rows->inherits("QQuickListView")) rows = rows->parentItem();
  EXPECT_TRUE(rows->property("atYEnd").toBool()) << "the expiry lies below the last tiles";
  EXPECT_TRUE(tv.waitFor("Expires: "));
  tv.peers.endSubscription();
  // A visit to another page and back gives home the occasion to show the new state of the
  // subscription.
  ASSERT_TRUE(tv.choose("My lists") && tv.waitForPage("lists"));
  tv.press("Back");
  EXPECT_TRUE(tv.waitFor("This subscription has expired"));
  ASSERT_TRUE(tv.choose("Live TV"));
  EXPECT_TRUE(runUntil([&] { return tv.sees("All channels"); }));
}

TEST_F(HomeEvening, WhoComesDownBeforeTheRowsGoesOnToTheFirst) {
  tv.withoutBackend();
  moveIn();
  tv.peers.setFault("get_vod_streams", {.silent = true});
  sitDown();
  ASSERT_TRUE(tv.waitFor("Explore"));
  ASSERT_TRUE(tv.goTo("Live TV"));

  tv.peers.clearFaults();
  ASSERT_TRUE(getsRow("Recently added"));
  // The opposite of a card in a late-filled page: here the focus waited on a tile that stood in
  // for the rows, so it moves on to the first film when they come.
  EXPECT_TRUE(runUntil([&] { return tv.focusedTile()->isCalled("poster-card"); }));
  EXPECT_TRUE(tv.sees("Recently added"));
}

TEST_F(HomeEvening, AHomeThatIsLeftOnFollowsTheHourAndTheDay) {
  Clock::set({{2027, 1, 4}, {17, 0}});
  moveIn();
  household();
  sitDown();
  ASSERT_TRUE(getsRow("90s cult classics"));
  const QString renewed = Keys::renewed(Store::get().sources().currentId()) + "_series";
  // Waits until the time of renewal is noted for the series, so that the requests of the first
  // import are over before they are counted.
  ASSERT_TRUE(runUntil([&] { return Store::get().preferences().text(renewed).has_value(); }));
  const int asked = tv.peers.count("get_vod_streams");

  Clock::set({{2027, 1, 4}, {18, 0}});
  // The hour is set at once, but the page learns of it only when its timers run, hence the further
  // minute.
  Clock::advance(1min);
  EXPECT_TRUE(tv.waitFor("Good evening"));

  // The same hour on the next day: the greeting has no reason to change, only the row that depends
  // on the date.
  Clock::set({{2027, 1, 5}, {18, 0}});
  Clock::skip(1min); // what begins with the new day has its time still before it
  EXPECT_TRUE(getsRow("Oscar winners"));

  Clock::skip(10min);
  EXPECT_TRUE(runUntil([&] { return tv.peers.count("get_vod_streams") > asked; }));
}

TEST_F(HomeEvening, TheLayoutChangesOnlyWhenItIsSaved) {
  moveIn();
  liveALittle(household(), tv.peers);
  sitDown();
  ASSERT_TRUE(getsRow("Top 10 films this week"));
  // Used twice with the same keys, which works only if the first round was dropped: choosing the
  // top ten again would otherwise bring it back.
  const auto hideTopTenAndRaiseFavourites = [&] {
    ASSERT_TRUE(tv.choose("Customize home"));
    ASSERT_TRUE(tv.waitForPage("home_layout"));
    ASSERT_TRUE(tv.choose("Top 10 this week"));
    ASSERT_TRUE(tv.goTo("Favorite channels"));
    EXPECT_EQ(tv.press("Right OK"), "Move up");
  };
  hideTopTenAndRaiseFavourites();
  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("shell"));
  // Takes the second and third row and leaves out the first. With the top ten hidden and the
  // favorites one place up, "Top 10 films this week|Recent channels" has to become "Favorite
  // channels|Recent channels".
  EXPECT_EQ(rowTitles().mid(1, 2).join('|'), "Top 10 films this week|Recent channels");

  hideTopTenAndRaiseFavourites();
  EXPECT_EQ(tv.press("Left Left"), "Save");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("shell"));
  EXPECT_EQ(rowTitles().mid(1, 2).join('|'), "Favorite channels|Recent channels");
}

TEST_F(HomeEvening, JustPlaySomethingCountsDownAnewAfterNotThis) {
  tv.withoutBackend();
  moveIn();
  Store& store = household();
  // Two begun films: the newer is offered first and refused, and the older is what must play in
  // its place.
  WatchEntry older = begunFilm(9);
  older.updatedAt -= 1000;
  store.history().saveProgress(older);
  store.history().saveProgress(begunFilm(0));
  sitDown();
  ASSERT_TRUE(startsOnAContinueCard());
  ASSERT_TRUE(tv.choose("Just play something"));
  ASSERT_TRUE(tv.waitForPage("surprise"));
  // Lets part of the countdown pass. If "Not this" let it run on, fewer than 5 seconds would be
  // left to read.
  Clock::advance(3s);
  ASSERT_TRUE(tv.choose("Not this"));
  EXPECT_TRUE(tv.waitFor("Playing in 5 s"));
  Clock::advance(5s);
  EXPECT_TRUE(runUntil(openedPlayer) && startsPlaying(older.title));
}

TEST_F(HomeEvening, AChannelPlaysAndZapsThroughItsRow) {
  tv.withoutBackend();
  moveIn();
  liveALittle(household(), tv.peers);
  sitDown();
  ASSERT_TRUE(startsOnAContinueCard());
  const QString name = tv.press("Down Down");
  tv.press("OK");
  ASSERT_TRUE(runUntil(openedPlayer) && startsPlaying(name));
  // The player gets the favorites as the list to zap through, since the channel was chosen in
  // their row.
  EXPECT_EQ(onScreen().request().zapList, Store::get().favorites().liveChannels());
  EXPECT_EQ(Store::get().channels().recent().first().name, name);
}

TEST_F(HomeEvening, FromTheButtonBesideAShortRowTheNextRowIsBelow) {
  tv.withoutBackend();
  moveIn();
  liveALittle(household(), tv.peers);
  sitDown();
  ASSERT_TRUE(startsOnAContinueCard());
  // More steps to the right than the row has cards, so the focus ends on the button beside it.
  ASSERT_EQ(tv.press("Down Down Down Right*8"), "Back to top");
  tv.press("Down");
  EXPECT_TRUE(tv.focusedTile()->isCalled("poster-card")) << tv.focused();
}

TEST_F(HomeEvening, AReminderThatIsPutAsideHandsTheFocusDown) {
  tv.withoutBackend();
  moveIn();
  Store& store = household();
  store.favorites().toggle({.id = "1", .name = "Forgotten"});
  (void)store.listReminder().find();
  // The date moves before the start, so the program opens 22 days after the title was put on the
  // list.
  Clock::set(Clock::now().addDays(22));
  sitDown();
  ASSERT_TRUE(getsRow("Recently added"));
  ASSERT_TRUE(runUntil([&] { return tv.sees("“Forgotten” has been in your list"); }));

  ASSERT_TRUE(tv.choose("Later"));
  EXPECT_TRUE(waitUntil([&] { return !tv.sees("has been in your list"); }));
  // The button that had the focus is gone with the reminder, and the focus must have landed on a
  // card, not nowhere.
  EXPECT_TRUE(tv.focusedTile()->isCalled("poster-card"));
}

TEST_F(HomeEvening, TheCarouselTurnsUnlessASlideHasTheFocus) {
  tv.withoutBackend();
  moveIn({.settings = {{"home_immersive", false}, {"perf_mode", "high"}}});
  wait(Store::get().init());
  for (const int place : {0, 9}) Store::get().history().saveProgress(begunFilm(place));
  sitDown();
  ASSERT_TRUE(startsOnAContinueCard());
  // Looks the pager up anew at each call, two parents above the first slide, so that no pointer to
  // a slide is kept while the carousel turns.
  const auto pager = [] {
    return Focus::first(Pages::get().root(), "featured-card")->parentItem()->parentItem();
  };
  const auto of = [&](const char* name) { return pager()->property(name).toReal(); };
  EXPECT_TRUE(waitUntil([&] {
    // Slide 2 at a width of 1000 and a spacing of 20 begins 2 * 1020 = 2040 beyond originX. The 1
    // on both sides is there because qFuzzyCompare is of no use when a value is 0, as for the
    // first slide.
    const double slide = of("currentIndex") * (of("width") + of("spacing"));
    return qFuzzyCompare(1 + of("contentX"), 1 + of("originX") + slide);
  })) << "the dot is that of the slide";
  // Tells whether the slide changes within seven seconds. It moves the clock, so each call is a
  // new stretch of time.
  const auto turns = [&] {
    const QVariant before = pager()->property("currentIndex");
    Clock::advance(7s);
    return pager()->property("currentIndex") != before;
  };
  EXPECT_TRUE(turns());
  tv.press("Up Up");
  ASSERT_TRUE(tv.focusedTile()->isCalled("featured-card"));
  EXPECT_FALSE(turns());
}

} // namespace
