/*
 * Walks through the settings pages with keys and clicks, and checks both what the window shows and
 * what the store holds afterwards. The fixture initialises the shared store, registers the pages
 * and opens an empty page, so that closing the settings leaves one underneath. Tests that depend
 * on who is watching add their profiles before opening the settings. Several of them then check
 * which PIN opens a locked part, and that a refused one changes nothing.
 */
#include "ambience/ambience_pages.h"
#include "base/endpoints.h"
#include "peers/peers.h"
#include "profiles/profiles_pages.h"
#include "settings/settings_pages.h"
#include "settings/settings_table.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"
#include "ui/testing/test_window.h"

namespace {

struct SettingsScreen : testing::Test {
  SettingsScreen() {
    wait(store.init());
    addProfilesPages(Pages::get());
    addAmbiencePages(Pages::get());
    addSettingsPages(Pages::get());
    window.openQml("Page {}");
  }

  // Each call also selects the profile it adds, so after several calls the last one is watching.
  // The PIN tests therefore add the adult first and the child or limited viewer after.
  void watchAs(const Profile& profile) {
    ASSERT_TRUE(wait(store.profiles().add(profile)));
    store.profiles().select(profile.id);
  }

  Store& store = Store::get();
  TestWindow window;
};

TEST_F(SettingsScreen, ArrowsAndBackKeepTheCategory) {
  window.open("settings");
  // walk returns the focused text after each key, joined by " > ", so seven keys give seven names.
  // Left from "Poster size" leads back to "Display", and OK there enters the lines at "cyan" just
  // as Right does.
  EXPECT_EQ(window.walk("Down Right Down Down Left OK Back"),
            "Display > cyan > Appearance > Poster size > Display > cyan > Display");
  window.press("Back");
  EXPECT_EQ(Pages::get().find("settings"), nullptr);
}

TEST_F(SettingsScreen, TheMouseHasAWayBack) {
  window.open("settings");
  ASSERT_TRUE(window.click("Back"));
  EXPECT_EQ(Pages::get().find("settings"), nullptr);
}

TEST_F(SettingsScreen, TheLinesBelowTheInvitationStandStillUnderAnotherPage) {
  Endpoints::set({.backend = "http://127.0.0.1:1"});
  const Page* settings = window.open("settings");
  ASSERT_TRUE(window.sees("Create your Tavlo account") && window.goTo("Devices & household"));
  window.press("Up");
  const QRectF place = Focus::placeOf(window.focusedTile());
  window.openQml("Page {}");
  // The settings have to be really hidden before Back, or the comparison of the two places would
  // not cover what hiding does to the layout.
  ASSERT_TRUE(waitUntil([&] { return !settings->isVisible(); }));
  window.press("Back");
  EXPECT_EQ(Focus::placeOf(window.focusedTile()), place);
}

TEST_F(SettingsScreen, EveryLineCanBeReachedAndStartsWithAnOfferedValue) {
  watchAs({.id = "k", .name = "Theo", .kids = true});
  window.open("settings");
  for (const SettingsCategory& category : settingsTable()) {
    // The focus has to follow the order of settingsTable(): Right enters the lines, and "Left
    // Down" returns to the column and moves on to the next category.
    ASSERT_EQ(window.focused(), category.text);
    window.press("Right");
    for (const Setting& line : category.lines()) {
      EXPECT_NE(line.row.value, "Custom") << line.row.key;
      // Lines without an action are left out, as the focus isn't expected to reach them.
      if (line.activate) EXPECT_TRUE(window.goTo(line.row.text)) << line.row.key;
    }
    window.press("Left Down");
  }
}

TEST_F(SettingsScreen, ALineShowsWhatAnUnreadableValueDoes) {
  // Stored before the page opens, so the line has to cope with a text where a number such as 1.15
  // belongs.
  store.settings().set("text_scale", "huge");
  window.open("settings");
  window.press("Down");
  EXPECT_TRUE(window.sees("Text size"));
  EXPECT_FALSE(window.sees("Custom"));
}

TEST_F(SettingsScreen, ChangesAreStoredAndShownWithoutMovingTheFocus) {
  window.open("settings");
  window.press("Down Right Right OK");
  EXPECT_EQ(store.display().look().palette, "aurore");
  ASSERT_TRUE(window.choose("Text size"));
  // The choices open at the current value: one Down reaches "Large", and OK stores 1.15 and
  // returns the focus to the line.
  EXPECT_EQ(window.walk("Down OK"), "Large > Text size");
  EXPECT_EQ(store.settings().get(setting::textScale), 1.15);
  EXPECT_TRUE(window.sees("Large"));
  ASSERT_TRUE(window.choose("Comfort mode"));
  window.press("OK Down OK");
  EXPECT_TRUE(store.settings().get(setting::comfortMode));
  EXPECT_EQ(window.focused(), "Comfort mode");
}

TEST_F(SettingsScreen, AColourOfOnesOwnIsPickedAndFoundAgain) {
  window.open("settings");
  window.press("Down Right");
  ASSERT_TRUE(window.choose("Custom colour"));
  // A colour's tile is named by its value, so the focused text can be compared with the stored
  // setting and, at the end, with where the reopened picker starts.
  const QString colour = window.press("Right*4 Down");
  EXPECT_EQ(window.press("OK"), "Custom colour");
  EXPECT_EQ(store.settings().get(setting::customAccent), colour);
  EXPECT_EQ(store.display().look().accent, QColor(colour));
  EXPECT_EQ(window.press("OK"), colour);
}

TEST_F(SettingsScreen, AChildNeedsAnAdultsPin) {
  watchAs({.id = "a", .pin = Profile::hashPin("1111")});
  watchAs({.id = "k", .kids = true, .pin = Profile::hashPin("2222")});
  window.open("settings");
  // The child's own PIN is refused although it is a valid one. The entry stays usable, and the
  // adult's then opens the settings at the fourth digit, without OK.
  window.press("2 2 2 2 OK");
  EXPECT_FALSE(window.sees("Parental controls"));
  window.press("1 1 1 1");
  EXPECT_EQ(window.focused(), "Profile & language");
}

TEST_F(SettingsScreen, AChildsCloseWhenTheFirstPinComesFromAnotherDevice) {
  watchAs({.id = "a"});
  watchAs({.id = "k", .kids = true});
  window.open("settings");
  window.press("Right OK");
  // Makes sure that another page covers the settings, since the new PIN has to close that page as
  // well as lock the settings.
  ASSERT_NE(Pages::get().top()->name(), "settings");
  ASSERT_TRUE(wait(store.profiles().update({.id = "a", .pin = Profile::hashPin("1111")})));
  EXPECT_TRUE(waitUntil([] { return Pages::get().top()->name() == u"settings"; }));
  EXPECT_FALSE(window.sees("Parental controls"));
  window.press("1 1 1 1");
  EXPECT_TRUE(window.waitFor("Parental controls"));
}

TEST_F(SettingsScreen, WhoeverHasALimitNeedsAnAdultForWhatCouldLiftIt) {
  watchAs({.id = "a", .name = "Anna", .pin = Profile::hashPin("1111")});
  watchAs({.id = "m", .name = "Leo", .pin = Profile::hashPin("4444")});
  // Leo isn't a child profile, but the limit alone makes his own 4444 insufficient for the two
  // lines below.
  store.parental().setAgeLimit("m", 14);
  store.sources().add({.id = "s"});
  const QString asks = "Ask who's watching at start", imports = "Import a backup";
  window.open("settings");
  for (const auto& [category, line] :
       {std::pair("Profile & language", asks), {"Privacy & backup", imports}}) {
    ASSERT_TRUE(window.choose(category) && window.choose(line));
    window.press("4 4 4 4 OK");
    EXPECT_TRUE(window.sees("Wrong PIN.")) << line.toStdString();
    window.press("Back Left");
  }
  // The refused PIN left the setting on, which the last check relies on: there one press without a
  // PIN turns it off.
  EXPECT_TRUE(store.settings().get(setting::askProfile));

  // Once in the settings is enough.
  ASSERT_TRUE(window.choose("Parental controls"));
  window.press("OK 1 1 1 1 Left");
  ASSERT_TRUE(window.choose("Profile & language") && window.choose(asks));
  EXPECT_FALSE(store.settings().get(setting::askProfile));
}

TEST_F(SettingsScreen, OneAdultsPinGuardsTheParentalControlsInAnothersProfile) {
  // Only the first profile has a PIN. Marco, who is watching, has none and is still asked for it.
  watchAs({.id = "a", .pin = Profile::hashPin("1111")});
  watchAs({.id = "b", .name = "Marco"});
  window.open("settings");
  window.press("Right");
  ASSERT_TRUE(window.choose("Edit profile")); // where one could give oneself a PIN
  EXPECT_EQ(Pages::get().top()->name(), "pin_entry");
  window.press("Back Left");

  ASSERT_TRUE(window.choose("Parental controls"));
  EXPECT_FALSE(window.sees("Bedtime"));
  window.press("OK 1 1 1 1");
  EXPECT_TRUE(window.waitForFocus("Bedtime"));
  EXPECT_TRUE(window.sees("“Marco” has no PIN"));
}

TEST_F(SettingsScreen, AParentOpensAndClosesCategoriesForOneChild) {
  Peers peers;
  const auto login = peers.panel();
  store.sources().add({.id = "s", .url = login.url, .user = login.user, .pass = login.password});
  watchAs({.id = "k", .name = "Theo", .kids = true});
  window.open("settings");
  // The settings open on the first category, so six Downs reach the seventh; a category added
  // before it shifts this count.
  window.press("Down*6 Right");
  ASSERT_TRUE(window.choose("Allowed categories"));
  ASSERT_TRUE(waitUntil([] { return Pages::get().find("sheet"); }));
  window.frame();

  // Asks the store anew on each call, so every check sees the state after the latest press.
  const auto filter = [this] { return store.parental().filter(); };
  // The channel category is whichever one the sheet focuses first. It has to start closed, or the
  // OK below wouldn't open it.
  const QString ofChannels = window.focused(), ofFilms = "Comédies";
  ASSERT_FALSE(filter().allowedCategory(ofChannels));
  window.press("OK");
  EXPECT_EQ(window.focused(), ofChannels);
  EXPECT_TRUE(filter().allowedCategory(ofChannels));

  // A child finds its titles, so the first press closes it.
  ASSERT_FALSE(filter().forbidsTitlesOf(ofFilms));
  // A film category goes through three states: untouched, its titles aren't forbidden; the first
  // press forbids them; the second allows the category outright.
  ASSERT_TRUE(window.choose(ofFilms));
  EXPECT_TRUE(filter().forbidsTitlesOf(ofFilms));
  window.press("OK");
  EXPECT_TRUE(filter().allowedCategory(ofFilms));

  ASSERT_TRUE(window.choose("Back to the automatic choice"));
  // Neither may remain allowed, so the reset has to drop the choices for channels and films alike.
  EXPECT_FALSE(filter().allowedCategory(ofChannels) || filter().allowedCategory(ofFilms));
}

} // namespace
