/*
 * Drives the shell through key presses in a test window, with plain sections in place of real
 * ones, and checks the focus, the bar and the current screen. open() prepares the store, a profile
 * and the pages before each walk. A walk gives the label that has the focus after each step,
 * joined by " > "; "Right*2" is one step of two presses. Store, clock and pages are reached
 * through shared accessors, and the last test checks stored names without a window.
 */
#include "curation/watch_next.h"
#include "diagnostics/telemetry.h"
#include "shell/shell.h"
#include "shell/shell_pages.h"
#include "shell/testing/plain_sections.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

namespace {

using enum SectionId;
using testing::ElementsAre;

class ShellTest : public testing::Test {
protected:
  // The order counts: the shell reads its viewer when it is constructed, and it looks up the start
  // section's view as soon as its component is complete. Profile and sections must therefore be
  // there before the page opens.
  void open(const QString& start) {
    wait(store.init());
    ASSERT_TRUE(wait(store.profiles().add({.id = "anna", .name = "Anna"})));
    store.profiles().select("anna");
    addPlainSections();
    addShellPages(Pages::get());
    page = window.open("shell", {{"startSection", start}});
    shell = page->findChild<Shell*>();
    // Removes all receivers of the signal, so that a wish to exit is only counted.
    QObject::disconnect(shell, &Shell::exitRequested, nullptr, nullptr);
    QObject::connect(shell, &Shell::exitRequested, [this] { ++exits; });
  }

  // Draws a frame after the change, so that what depends on the setting is up to date when a test
  // looks.
  void set(const QString& key, Json value) {
    store.settings().set(key, std::move(value));
    window.frame();
  }

  // Gives the names, not the translated titles, in the order of the bar.
  QStringList bar() const {
    QStringList names;
    const auto* entries = shell->bar()->entries();
    for (int row = 0; row < entries->count(); ++row)
      names << entries->index(row).data(Qt::UserRole).toString();
    return names;
  }

  // Null while the section hasn't been built, which one test relies on.
  Section* section(const QString& name) const { return page->findChild<Section*>(name); }

  Store& store = Store::get();
  TestWindow window;
  Page* page = nullptr;
  Shell* shell = nullptr;
  int exits = 0;
};

TEST_F(ShellTest, TheCapsuleLeadsIntoSectionsAndUpLeadsBackToTheirItem) {
  open("home");
  EXPECT_EQ(window.focused(), "Home");
  EXPECT_EQ(
      window.walk("Left Left Right*2 Right*2 Right Right Right Right"),
      "Search > Search > Films > Live > Library > Settings > Switch profile > Switch profile");
  EXPECT_EQ(window.walk("Left*3 OK Right Down Up Up OK"),
            "Live > live 1 > live 1 > live 2 > live 1 > Live > live 1");
  EXPECT_EQ(Telemetry::screen(), "live");
  EXPECT_EQ(store.settings().get(setting::lastSection), "live");
  EXPECT_FALSE(window.sees("home 1"));
  // OK on the active Live added nothing to the history, which still holds only home. One BACK is
  // therefore enough, and it puts the focus on the bar's item, not in the content.
  EXPECT_EQ(window.press("Back"), "Home") << "choosing the active section again is no step";
}

TEST_F(ShellTest, BackAsksTheSectionThenRetracesTheWayThenAsksTwiceBeforeLeaving) {
  Clock::freeze();
  open("sports");
  EXPECT_EQ(window.focused(), "sports 1") << "the capsule has no item for it";
  // The first Back is used up by the section, which leaves "inside". The next two take live and
  // then sports from the history. The fourth finds it empty and goes home.
  EXPECT_EQ(window.walk("Blue Red Down OK Back Back Back Back"),
            "live 1 > favoris 1 > favoris 2 > inside > favoris 2 > Live > sports 1 > Home");
  window.press("Back");
  EXPECT_TRUE(window.sees("Press BACK again to exit"));
  // Longer than the exit window of 2 s, so the next press only warns again; the one right after it
  // exits.
  Clock::advance(2500ms);
  window.press("Back");
  EXPECT_EQ(exits, 0);
  window.press("Back");
  EXPECT_EQ(exits, 1);

  // Puts the last press out of the window, so that the exit below can only come from the setting.
  Clock::advance(1min);
  set("double_back", false);
  window.press("Back");
  EXPECT_EQ(exits, 2);
}

TEST_F(ShellTest, SectionsAreBuiltWhenShownAndKept) {
  open("live");
  EXPECT_EQ(section("home"), nullptr);
  window.press("OK Down OK Green");
  EXPECT_FALSE(section("live")->isActive());

  // "inside" is state of the live view itself; seeing it again shows that the view was kept and
  // not rebuilt.
  window.press("Blue");
  EXPECT_TRUE(window.sees("inside"));
}

TEST_F(ShellTest, BuiltAnewForAnotherSourceItGoesOnWhereTheSameViewerWas) {
  open("search");
  ASSERT_EQ(window.press("Down Down OK"), "inside");
  window.open("confirm"); // a title's page, on which keys are pressed
  Pages::get().setRoot("shell", {{"startSection", "search"}});
  // These keys call off the hand-off that the new shell began beneath the dialog. Back then
  // uncovers the shell, which looks for its tile again. The label "inside" exists only because the
  // memory was restored before.
  window.press("Left Right");
  EXPECT_EQ(window.press("Back"), "inside");

  // Without a profile the viewer is no longer "anna", so the new shell turns the trace down
  // although the section is the same.
  store.profiles().resetSelection();
  Pages::get().setRoot("shell", {{"startSection", "search"}});
  window.frame();
  EXPECT_EQ(window.focused(), "Search");
  EXPECT_FALSE(window.sees("inside"));
}

TEST_F(ShellTest, TheClassicLayoutHasASideBarAtHomeAndARailElsewhere) {
  open("home");
  set("nav_style", "sidebar");
  set("nav_hidden", " live ,,home,sports");
  // Spaces and the empty name do no harm, and home stays although the setting names it.
  EXPECT_THAT(bar(), ElementsAre("home", "search", "films", "series", "suggestions", "favoris",
                                 "multiscreen"));
  EXPECT_TRUE(window.sees("Anna") && window.sees("HOME") && window.sees("Discover"));
  EXPECT_TRUE(section("home")->property("classic").toBool());
  // OK on Films opens the section at once, since only the capsule puts a menu before it. Leaving
  // home also turns the side bar into the rail, which is why the profile's name and the other
  // titles are gone below.
  EXPECT_EQ(window.walk("Up Up Down*3 OK Down Down Left Down*9 Right Up"),
            "Switch profile > Switch profile > Films > films 1 > films 2 > films 2 > Films > "
            "Settings > films 2 > films 1");
  EXPECT_EQ(window.press("Up"), "Films");
  EXPECT_TRUE(window.sees("FILMS"));
  EXPECT_FALSE(window.sees("Anna") || window.sees("Discover"));
}

TEST_F(ShellTest, ANarrowWindowGetsThePhoneLayoutWhoseLastPlaceFollowsTheSection) {
  open("sports");
  set("nav_style", "sidebar");
  set("nav_last_slot", "concierge");
  window.window().resize(420, 720);
  ASSERT_TRUE(waitUntil([&] { return shell->bar()->layout() == NavBar::Phone; }));
  // Sports is active, so it holds the last place instead of the suggestions that "concierge"
  // stands for.
  EXPECT_THAT(bar(), ElementsAre("home", "search", "live", "films", "series", "sports"));
  // A colour key has no effect on the phone layout.
  window.press("Blue");
  EXPECT_EQ(shell->activeName(), "sports");
  EXPECT_EQ(window.walk("Down*3 Left*5 OK"), "Sports > Home > Home");
  // With home active the last place goes back to the user's choice.
  EXPECT_EQ(bar().last(), "suggestions");

  window.window().resize(1280, 720);
  EXPECT_TRUE(waitUntil([&] { return shell->bar()->layout() == NavBar::SideBar; }));
  EXPECT_TRUE(window.waitForFocus("Home"));
}

TEST_F(ShellTest, ShortcutsAndHelpWorkOnlyWhileTheShellIsOnTop) {
  open("home");
  // B alone does nothing. Ctrl+B and Ctrl+F each switch and move the focus into the content.
  EXPECT_EQ(window.walk("B Ctrl+B Ctrl+F F1"), "Home > favoris 1 > search 1 > Close");
  EXPECT_TRUE(window.sees("Keyboard shortcuts"));
  // The dialog is on top, so neither the shortcuts nor the colour key reach a section. Back closes
  // it and the focus returns to where it was.
  EXPECT_EQ(window.walk("F1 Ctrl+B Blue Back"), "Close > Close > Close > search 1");

  // The second Menu must not put another help on top of the first.
  window.press("Menu Menu");
  EXPECT_THAT(Pages::get().names(), ElementsAre("shell", "remote_help"));
  EXPECT_FALSE(window.sees("Channel options"));
  EXPECT_TRUE(window.sees("Discover"));
  window.press("OK Blue Menu");
  EXPECT_TRUE(window.sees("Channel options"));
  // Now the keyboard help covers the shell, so the place is "page" and the colour rows are left
  // out, although live is still active beneath.
  window.press("OK F1 Menu");
  EXPECT_FALSE(window.sees("Discover")) << "no colour key leaves a dialog";
}

TEST_F(ShellTest, FocusThatASectionLosesGoesToItsItem) {
  open("live");
  window.press("Down");
  // Hides the item that holds the tiles, so the focused one can't keep the focus.
  section("live")->childItems().first()->setVisible(false);
  EXPECT_TRUE(window.waitForFocus("Live"));
}

TEST_F(ShellTest, TheProfileItemLeadsBackToThePicker) {
  open("live");
  ASSERT_TRUE(window.choose("Switch profile"));
  EXPECT_EQ(store.profiles().current(), nullptr);
}

TEST_F(ShellTest, TheClockShowsWhenWantedAndFollowsTheMinutes) {
  Clock::freeze();
  // Half a minute before the hour, so the 30 s below end exactly when the clock's timer is due.
  Clock::set(QDateTime({2025, 3, 3}, {20, 59, 30}));
  open("live");
  EXPECT_FALSE(window.sees("20:59"));
  set("ui_clock", true);
  EXPECT_TRUE(window.sees("20:59"));
  Clock::advance(30s);
  EXPECT_TRUE(window.waitFor("21:00"));
}

TEST_F(ShellTest, APlacedEpisodeLeadsHome) {
  open("suggestions");
  // Yellow chooses the section that is already active and adds no step; Blue then records
  // suggestions.
  window.press("Yellow Blue");

  WatchNext::get().place("7");
  EXPECT_TRUE(window.waitForFocus("home 1"));
  window.press("Back");
  EXPECT_EQ(shell->activeName(), "suggestions") << "live TV was left without a trace";
}

TEST(Sections, StoredNamesAreReadExactlyAndFallBack) {
  Store& store = Store::get();
  wait(store.init());
  // Each case is the stored name, the section it is read as, and the section for the last place.
  // "live" is a known name, yet it comes before suggestions in the enum, so the place falls back
  // to favoris.
  const std::tuple<const char*, SectionId, SectionId> cases[] = {
      {"", home, favoris},
      {"Live", home, favoris},
      {"live", live, favoris},
      {"sports", sports, sports},
      {"concierge", suggestions, suggestions}};
  for (const auto& [name, section, lastSlot] : cases) {
    store.settings().set("nav_last_slot", name);
    EXPECT_EQ(sectionFromName(name), section) << name;
    EXPECT_EQ(navLastSlot(store.settings()), lastSlot) << name;
  }
}

} // namespace
