/*
 * Drives the films and series sections by remote keys and checks where the focus lands, what the
 * rows and the wall show and what the store keeps. Each test sits down first, which moves a
 * household in, starts the program and freezes the clock; from then on runUntil and pause move the
 * time. Faults and a missing backend have to be arranged before that, as the program asks its
 * peers from the start. The helpers of the fixture look up the section anew at each call, so a
 * check made in a loop sees the present state.
 */
#include "base/app_log.h"
#include "browse/catalog_browser.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"
#include "shell/shell.h"
#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"

namespace {

/// A place may be taken while its poster still rises into the wall; a line scrolled is far more.
constexpr qreal entranceRise = 30;

/// The program in its films section, with a clock that the journey moves.
struct FilmEvening : testing::Test {
  // The shell must be there before isLoaded is asked, since section throws while none is built.
  // The clock is frozen after the start, and the wait for the import then runs on the journey's
  // time.
  void sitDown(Home home) {
    home.settings["start_screen"] = "films";
    tv.moveIn(home);
    tv.start();
    ASSERT_TRUE(tv.waitForPage("shell"));
    Clock::freeze();
    ASSERT_TRUE(runUntil([] { return isLoaded(); }));
    pause();
  }
  // Replaces the sources of the given home by the panel but keeps the rest, such as the child's
  // profile that one test passes.
  void sitDownAtSideBar(Home home = {}) {
    home.sources = {sourceOf(tv.peers.panel())};
    home.settings["nav_style"] = "sidebar";
    sitDown(home);
  }

  // After a failure, prints the end of the log and the texts on screen, which would otherwise be
  // gone with the program.
  void TearDown() override {
    if (HasFailure()) std::cerr << AppLog::dump(40) << tv.texts().join(" | ") << '\n';
  }

  // The sections for films and for series can both be built, so the kind decides. A missing one
  // throws, which fails the test with a message where a null pointer would crash it.
  static CatalogBrowser& section(bool ofSeries = false) {
    const auto built = Pages::get().root()->findChildren<CatalogBrowser*>();
    const auto found = std::ranges::find(built, ofSeries, &CatalogBrowser::isOfSeries);
    if (found == built.end()) throw std::runtime_error("the section is not built");
    return **found;
  }
  static CardsModel& wall(bool ofSeries = false) { return *section(ofSeries).wall()->cards(); }
  // Both have to be over: a section may already show cards while the import is still adding to
  // them.
  static bool isLoaded(bool ofSeries = false) {
    return !section(ofSeries).isWaiting() &&
           !CatalogImport::get().busy(Store::get().sources().currentId());
  }

  /// Hand-offs have their turn, and a key no longer bounces.
  void pause() {
    Clock::advance(400ms);
    tv.frame();
  }
  // Tries until the name can be reached, as it may still be loading. The pause before the key
  // keeps it from being taken for a bounce of the last one.
  [[nodiscard]] bool choose(const QString& name) {
    return runUntil([&] { return tv.goTo(name); }) && (pause(), tv.choose(name));
  }
  // Compares the focus with the model's current card on each try. The check for a negative index
  // comes first because at() needs a valid one.
  bool landsInWall(bool ofSeries = false) {
    return runUntil([&] {
      const CardsModel& cards = wall(ofSeries); // a portal's sync may still add to its top
      return cards.current() >= 0 && tv.focused() == cards.at(cards.current()).title();
    });
  }
  // Presses Up, at most eight times, until the focused tile lies within 60 pixels of the top,
  // where the capsule's items are. From there the item opens the menu that holds the category.
  bool opensFromCapsule(const QString& item, const QString& category) {
    for (int step = 0; step < 8 && tv.focusedTile()->mapToScene({}).y() > 60; ++step)
      tv.press("Up");
    return choose(item) && tv.waitForPage("category_menu") && choose(category);
  }
  QRectF focusedPlace() { return Focus::placeOf(tv.focusedTile()); }

  // A member, so each test gets a program and peers of its own.
  Journey tv{{.size = {.films = 200, .series = 30}}};
};

// Walks down 20 lines and keeps a guarded pointer to each tile that had the focus. A tile
// destroyed on the way would leave a null in the list.
TEST_F(FilmEvening, AWallLendsTheSamePostersToLineAfterLine) {
  sitDownAtSideBar();
  ASSERT_TRUE(choose("All"));
  ASSERT_TRUE(landsInWall());
  QList<QPointer<FocusTile>> visited;
  for (int line = 0; line < 20; ++line) {
    const QString title = tv.press("Down");
    ASSERT_EQ(title, wall().at(wall().current()).title());
    visited << tv.focusedTile();
    // Tiles given to deleteLater go at this point. Without it they would still count as alive, and
    // the check at the end would prove nothing.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
  EXPECT_FALSE(visited.contains(nullptr));
}

/// Where a list stands, and how long it is.
QRectF extentOf(const QQuickItem* list) {
  return {Focus::placeOf(list).topLeft(),
          QSizeF(list->width(), list->property("contentHeight").toReal())};
}

// Goes down through the visible children, also inside a list, as lists may be nested. A hidden
// item is left out together with what it holds.
QMap<QQuickItem*, QRectF> visibleListsIn(QQuickItem* item) {
  QMap<QQuickItem*, QRectF> lists;
  if (Focus::scrolls(item)) lists[item] = extentOf(item);
  for (QQuickItem* child : item->childItems())
    if (child->isVisible()) lists.insert(visibleListsIn(child));
  return lists;
}

// Notes place and length of each visible list, covers the section with a page and compares once
// the section is hidden. A list that scrolled, grew or shrank meanwhile fails.
TEST_F(FilmEvening, NoListMovesUnderAPage) {
  sitDownAtSideBar();
  ASSERT_TRUE(choose("All"));
  ASSERT_TRUE(landsInWall());
  auto* const shell = Pages::get().root()->findChild<Shell*>();
  for (const char* section : {"films", "series", "live"}) {
    shell->choose(section);
    // Two seconds on the program's clock let late rows come in before the lists are noted;
    // afterwards they would look like movement.
    const Millis loaded = Clock::steady() + 2s;
    ASSERT_TRUE(runUntil([&] { return Clock::steady() >= loaded; }));
    const auto lists = visibleListsIn(shell->section());
    Pages::get().push("history");
    ASSERT_TRUE(runUntil([&] { return !shell->section()->isVisible(); }));
    for (auto list = lists.cbegin(); list != lists.cend(); ++list)
      EXPECT_EQ(extentOf(list.key()), list.value()) << section;
    Pages::get().closeAbove();
    tv.frame();
  }
}

// A row scrolls so that the focused tile comes to rest at one fixed place, taken from the first
// tile reached.
TEST_F(FilmEvening, ARowGlidesAfterTheFocusAndStandsWhenItLeaves) {
  tv.withoutBackend(); // neither a chart nor a season's row comes in above
  Clock::set({{2026, 3, 3}, {20, 0}});
  sitDown({.sources = {sourceOf(tv.peers.panel())}, .settings = {{"perf_mode", "high"}}});
  tv.press("Down Right");
  const auto restsAt = [&](qreal x) {
    return waitUntil([&] { return std::abs(focusedPlace().x() - x) < 1; });
  };
  const qreal pinned = focusedPlace().x();
  tv.keyDown("Right");
  // Right after the press the focus is already on the next tile, while the row has yet to follow:
  // the tile still stands more than 100 pixels to the right.
  EXPECT_GT(focusedPlace().x(), pinned + 100);
  tv.keyUp("Right");
  EXPECT_TRUE(restsAt(pinned));

  tv.keyDown("Right");
  // Kept while the row is still gliding. Once the focus goes down, the tile must stand at the
  // fixed place at once, so no wait comes before the check.
  const FocusTile* left = tv.focusedTile();
  tv.keyUp("Right");
  tv.keyDown("Down");
  EXPECT_NEAR(Focus::placeOf(left).x(), pinned, 1);
  tv.keyUp("Down");
}

TEST_F(FilmEvening, StandsAtItsTopUntilSomebodyMoves) {
  sitDown({.sources = {sourceOf(tv.peers.panel())}});
  // The chart comes in above what was there first. The button lies beside the first row.
  EXPECT_TRUE(runUntil([&] {
    // The first title is read anew on each try. The test thus passes when the focus is on the row
    // that is now first, not on the one that was first before the chart came.
    return tv.sees("Top 10 this week") && tv.sees("Organize rows") &&
           tv.focused() == section().rows()->firstTitle()->title();
  }));
}

enum class BackendIs { Working, None, Late, Rubbish };

// The name becomes part of the test's name, so it may hold only letters and digits and must be
// unique among the values.
struct Equipment {
  const char* name;
  SourceType provider;
  BackendIs backend;
};

struct AnyHousehold : FilmEvening, testing::WithParamInterface<Equipment> {};

// Takes the whole way once per household: menu, category, wall, film, player and back, then the
// series. The backend's state must not matter to it, so the same checks hold for each.
TEST_P(AnyHousehold, GoesFromTheMenuToAFilmAndBackToItsPoster) {
  const auto [name, provider, backend] = GetParam();
  if (backend == BackendIs::None) tv.withoutBackend();
  // The body is not valid JSON, so this tests an answer that arrives but can't be read, unlike the
  // one that is late.
  if (backend == BackendIs::Rubbish) tv.peers.setFault("/backend/", {.body = "<html>[}"});
  if (backend == BackendIs::Late) tv.peers.setFault("/backend/", {.delay = 10min});
  sitDown({.sources = {sourceOf(provider == SourceType::xtream    ? tv.peers.panel()
                                : provider == SourceType::stalker ? tv.peers.portal()
                                                                  : tv.peers.playlist())}});
  tv.picture("browse-rows");
  ASSERT_TRUE(opensFromCapsule("Films", "Comédies"));
  ASSERT_TRUE(landsInWall());
  const QString title = tv.press("Down Right");
  // Taken before the film opens, to compare with the place after the return. The pause that
  // follows gives the preview time to catch up with the focus.
  const QRectF place = focusedPlace();
  pause();
  EXPECT_EQ(section().preview()->item().cardTitle(), title);
  tv.picture("browse-wall");

  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("fiche_vod"));
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Watch"; }));
  tv.press("OK");
  ASSERT_TRUE(runUntil(openedPlayer) && startsPlaying());
  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("fiche_vod"));
  EXPECT_EQ(tv.press("Back"), title);
  // The same title is not enough: the poster must also be where it was, give or take its rise into
  // the wall.
  EXPECT_LT(QLineF(focusedPlace().center(), place.center()).length(), entranceRise);

  ASSERT_TRUE(opensFromCapsule("Series", "All"));
  ASSERT_TRUE(landsInWall(true));
  tv.press("OK");
  EXPECT_TRUE(tv.waitForPage("fiche_series"));
}

// Six chosen pairs out of the twelve that three providers and four states of the backend would
// make.
INSTANTIATE_TEST_SUITE_P(
    Browse, AnyHousehold,
    testing::Values(Equipment{"Panel", SourceType::xtream, BackendIs::Working},
                    Equipment{"Portal", SourceType::stalker, BackendIs::Working},
                    Equipment{"PortalWithoutBackend", SourceType::stalker, BackendIs::None},
                    Equipment{"PortalWithRubbish", SourceType::stalker, BackendIs::Rubbish},
                    Equipment{"PlaylistWithoutBackend", SourceType::m3u, BackendIs::None},
                    Equipment{"PanelWithLateBackend", SourceType::xtream, BackendIs::Late}),
    [](const auto& info) { return info.param.name; });

// Follows the category "Drames" through sorting, an empty search and hiding. Each time the focus
// has to return to a sensible neighbour: the button, the category, and then the next category once
// it is hidden.
TEST_F(FilmEvening, SortsSearchesAndReturnsToTheCategoryInThePanel) {
  sitDownAtSideBar();
  EXPECT_EQ(tv.focused(), "All");
  ASSERT_TRUE(choose("Drames"));
  ASSERT_TRUE(landsInWall());
  EXPECT_EQ(wall().current(), 0);

  ASSERT_TRUE(choose("Sort and filter"));
  ASSERT_TRUE(choose("A-Z"));
  tv.picture("browse-sort");
  EXPECT_EQ(tv.press("Back"), "Sort and filter");
  // An empty wall counts as sorted, so cards must be there before the order is checked.
  ASSERT_TRUE(runUntil([] { return wall().count() > 0; }));
  // Names are compared as bytes of lower-case UTF-8, so "é", which begins with the byte C3, comes
  // after "z".
  EXPECT_TRUE(std::ranges::is_sorted(wall().rows(), {}, [](const TitleCard& card) {
    return card.group.item.name.toLower().toUtf8();
  }));
  EXPECT_TRUE(tv.waitFor("Sort: A-Z"));

  ASSERT_TRUE(choose("Search"));
  tv.fill("zzzz");
  ASSERT_TRUE(tv.waitFor("No results"));
  tv.press("Back");
  pause();
  EXPECT_EQ(tv.focused(), "Drames");

  tv.press("Menu");
  ASSERT_TRUE(choose("Hide"));
  ASSERT_TRUE(runUntil([&] { return tv.focused() == "Thrillers & Policiers"; }));
  EXPECT_FALSE(tv.sees("Drames"));
}

// Leaving the organizer by Back discards the change, and Done stores it. The first half checks
// that nothing is hidden, the second that both a hidden row and a new order have been kept.
TEST_F(FilmEvening, OrganizesTheRowsAndSeesAllOfOne) {
  sitDownAtSideBar();
  ASSERT_TRUE(choose("Organize rows"));
  ASSERT_TRUE(choose("Top rated"));
  tv.press("Back");
  EXPECT_TRUE(Store::get().profileNotes().catalogRows().hidden.isEmpty());

  ASSERT_TRUE(choose("Organize rows"));
  ASSERT_TRUE(choose("Top rated"));
  ASSERT_TRUE(tv.goTo("Recently added films"));
  // Right leads from the row's name to its control, and six presses bring the row to the top,
  // which the stored order then shows.
  tv.press("Right OK*6");
  tv.picture("browse-organizer");
  ASSERT_TRUE(choose("Done"));
  EXPECT_EQ(Store::get().profileNotes().catalogRows().order.value(0), "latest");
  EXPECT_EQ(Store::get().profileNotes().catalogRows().hidden, QStringList{"top10"});
  EXPECT_EQ(tv.focused(), "Organize rows");

  EXPECT_EQ(tv.press("Down Right*13"), "See all");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("see_all"));
  tv.picture("browse-see-all");
  EXPECT_TRUE(tv.focusedTile()->isCalled("poster-card"));
  EXPECT_EQ(tv.press("Back"), "See all");
}

// Every row may end in a "See all", so the button's name doesn't tell which row the focus came
// back to. The title to its left does.
TEST_F(FilmEvening, ComesBackFromACategoryToTheRowThatLedThere) {
  tv.withoutBackend();
  sitDown({.sources = {sourceOf(tv.peers.panel())}});
  tv.press("Down*6");
  ASSERT_EQ(tv.press("Right*13"), "See all");
  const QString neighbour = tv.press("Left");
  tv.press("Right OK");
  ASSERT_TRUE(landsInWall());
  // Back is pressed from three lines down, so the way back doesn't depend on standing at the
  // wall's top.
  tv.press("Down*3 Back");
  pause();
  EXPECT_EQ(tv.focused(), "See all");
  EXPECT_EQ(tv.press("Left"), neighbour) << "in the same row";
}

// Three films whose names differ by their number form one saga, which the section shows with "3
// titles".
TEST_F(FilmEvening, OpensASagaFromThePageOfAll) {
  tv.withoutBackend(); // a top ten would have a "See all" too
  sitDownAtSideBar();
  const auto tale = [&](int id, const char* name) {
    return MediaItem{.id = QString::number(id),
                     .name = name,
                     .cover = tv.peers.pictureUrl("poster", name),
                     .raw = Json{{"name", name}}};
  };
  const QString sourceId = Store::get().sources().currentId();
  ASSERT_TRUE(wait(CatalogDb::replaceAll(
      sourceId, MediaKind::vod, {},
      singleVersionCards({tale(1, "Harrow"), tale(2, "Harrow 2"), tale(3, "Harrow 3")}))));
  // Writing straight to the database tells nobody. The signal that an import would send is sent by
  // hand, so that the section reads the catalog again.
  emit CatalogImport::get().stored(sourceId, MediaKind::vod, true);
  ASSERT_TRUE(tv.waitFor("3 titles"));
  tv.picture("browse-sagas");

  ASSERT_TRUE(tv.goTo("Harrow")); // the film, which stands above its saga
  ASSERT_EQ(tv.walk("Down Right"), "Harrow > See all");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("all_sagas"));
  tv.picture("browse-all-sagas");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("see_all"));
  EXPECT_EQ(tv.walk("Right Right"), "Harrow 2 > Harrow 3");
}

// Stores the catalog without its first twenty films, takes a place in the wall and lets an import
// bring them back above it. The focus must stay on the same title, in the same tile and at the
// same height.
TEST_F(FilmEvening, KeepsFocusAndScrollWhenAnImportLandsInTheWall) {
  sitDownAtSideBar();
  const Source source = *Store::get().sources().current();
  // The limit exceeds the 200 films and adult titles are let in, so this is the whole catalog and
  // not a page of it.
  const auto all = *wait(CatalogDb::page(source.id, MediaKind::vod, Audience::current(),
                                         {.limit = 1000, .excludeAdult = false}));
  const auto categories = *wait(CatalogDb::catsOf(source.id, MediaKind::vod));
  // The stored catalog lacks the twenty newest.
  ASSERT_TRUE(wait(CatalogDb::replaceAll(source.id, MediaKind::vod, categories, all.mid(20))));
  ASSERT_TRUE(choose("All"));
  ASSERT_TRUE(landsInWall());
  const QString title = tv.press("Down*6 Right*2");
  const FocusTile* const tile = tv.focusedTile();
  const qreal height = focusedPlace().y();

  ASSERT_EQ(wait(CatalogImport::get().run(source, MediaKind::vod, true)).status,
            ImportStatus::Written);
  // The wall has taken in the import once its first card is the newest film again. Checked
  // earlier, the focus would not have been put to the test.
  ASSERT_TRUE(runUntil([&] { return wall().at(0).item().id == all[0].item.id; }));
  pause();
  EXPECT_EQ(tv.focused(), title);
  EXPECT_EQ(tv.focusedTile(), tile);
  EXPECT_NEAR(focusedPlace().y(), height, entranceRise);
}

TEST_F(FilmEvening, LeavesNothingOfTheAdultToAProfileThatBecomesAChilds) {
  sitDown({.sources = {sourceOf(tv.peers.panel())}});
  // The chart has to be seen first; otherwise its absence later could mean that it had never come.
  ASSERT_TRUE(tv.waitFor("Top 10 this week"));
  Profile anna = *Store::get().profiles().current();
  anna.kids = true;
  ASSERT_TRUE(wait(Store::get().profiles().update(anna)));
  // The children's row shows that the section has been rebuilt, so the checks below don't look at
  // the old one.
  ASSERT_TRUE(tv.waitFor("Kids & Animation"));
  EXPECT_FALSE(tv.sees("Top 10 this week"));
  EXPECT_EQ(section().preview()->item().id, section().rows()->firstTitle()->item().id);
}

// Looks for refused titles in the menus, in the whole wall and in a search for one of them by
// name.
TEST_F(FilmEvening, OffersAChildNoRefusedTitle) {
  sitDownAtSideBar({.profiles = {profileNamed("Léo", true)}});
  EXPECT_TRUE(tv.waitFor("Kids & Animation"));
  for (const char* refused : {"Horreur", "Erwachsene", "Top rated", "Sagas"})
    EXPECT_FALSE(tv.sees(refused)) << refused;

  QSet<QString> refusedIds;
  QString refusedWork;
  const auto& household = tv.peers.household();
  for (const auto& film : household.films)
    if (film.genre == "Horror" || film.genre == "Adult") {
      refusedIds << QString::number(film.id);
      // Keeps the work of the last refused film, which serves as the text to search for.
      refusedWork = film.work;
    }
  // The wall loads in parts, so it is asked for more until it has ended; a refused title further
  // down would go unseen otherwise. An empty wall passes too, as a search without results should.
  const auto wallIsFit = [&] {
    return runUntil([] {
             section().wall()->reach(wall().count());
             return section().wall()->hasEnded();
           }) &&
           std::ranges::none_of(wall().rows(), [&](const TitleCard& card) {
             return refusedIds.contains(card.item().id);
           });
  };
  ASSERT_TRUE(choose("All"));
  ASSERT_TRUE(landsInWall());
  EXPECT_TRUE(wallIsFit());
  ASSERT_TRUE(choose("Search"));
  tv.fill(refusedWork);
  EXPECT_TRUE(wallIsFit());

  tv.press("Back");
  ASSERT_TRUE(choose("Kids & Animation"));
  ASSERT_TRUE(choose("Surprise me"));
  EXPECT_TRUE(tv.waitForPage("fiche_vod"));
}

} // namespace
