/*
 * Drives the shell by remote control and checks where each key leads. The layout test runs once
 * for each bar in the table at the end: it visits the sections, remembers the way, and takes it
 * back with BACK. The other tests cover the colour keys, the focus after the bar was exchanged,
 * and the change of profile with the exit that follows. The screen is read from Telemetry and the
 * focus from the label of the focused item.
 */
#include "diagnostics/telemetry.h"
#include "journeys/harness/journey.h"
#include "shell/sections.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/pages/pages.h"

namespace {

// The settings are written before the start, because the bar and the first section are chosen from
// them.
void startWith(Journey& tv, const Json& settings, QSize size = {1280, 720}) {
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}, .settings = settings});
  tv.start(Journey::Splash::Skip, size);
  ASSERT_TRUE(tv.waitForPage("shell"));
  tv.frame();
}

struct Layout {
  // Also names the test case and the pictures, so it has to be unique and made of letters, digits
  // or underscores.
  const char* name;
  const char* style;
  QSize size;
  const char* toBar; ///< the key that leads from a section to the bar
  // In the order of the visit. BACK has to retrace exactly this order.
  std::vector<SectionId> sections;
};

class ShellLayout : public testing::TestWithParam<Layout> {};

TEST_P(ShellLayout, LeadsToEverySectionOfItsBarAndBackRetracesTheWay) {
  const Layout& layout = GetParam();
  Journey tv;
  startWith(tv, {{"nav_style", layout.style}, {"start_screen", "home"}}, layout.size);
  // Starts with "home" because start_screen opens it; the last entry is the section that is
  // showing now.
  QStringList way{"home"};
  for (const SectionId section : layout.sections) {
    // Goes from the content to the bar until its item for the current section has the focus, in 40
    // presses at most. If the focus is there already, no key is pressed.
    for (int tries = 0; tries < 40 && tv.focused() != labelOf(sectionFromName(way.last())); ++tries)
      tv.press(layout.toBar);
    ASSERT_TRUE(tv.choose(labelOf(section))) << nameOf(section) << ", on " << tv.focused();
    // Some sections open a menu of categories first, and it has to be passed before the section
    // itself counts as reached.
    if (Pages::get().find("category_menu")) {
      ASSERT_TRUE(tv.waitForFocus("All"));
      tv.press("OK Back"); // into the wall, and from there to the rows
    }
    ASSERT_EQ(Telemetry::screen(), nameOf(section));
    tv.picture(u"shell-%1-%2"_qs.arg(layout.name, nameOf(section)));
    way << nameOf(section);
  }
  // With home, search and films on the way, the first BACK must show search and the second home.
  // The loop ends there, since one more BACK on home would be the first step to the exit.
  while (way.size() > 1) {
    way.removeLast();
    // press returns the label that has the focus afterwards; an empty one would mean that the
    // focus got lost on the way back.
    EXPECT_NE(tv.press("Back"), "");
    ASSERT_EQ(Telemetry::screen(), way.last());
  }
}

using enum SectionId;
// Phone and capsule share a style but differ in size, and with it in the key that leads to the
// bar: Down instead of Up.
INSTANTIATE_TEST_SUITE_P(
    Shell, ShellLayout,
    testing::Values(
        Layout{"capsule", "capsule", {1280, 720}, "Up", {search, films, series, live, favoris}},
        Layout{"classic",
               "sidebar",
               {1280, 720},
               "Left",
               {search, live, films, series, suggestions, favoris, multiscreen, sports}},
        Layout{"phone", "capsule", {480, 700}, "Down", {search, live, films, series, favoris}}),
    [](const auto& info) { return info.param.name; });

TEST(Shell, ColourKeysSwitchSectionsAndTheLastOneIsRemembered) {
  Journey tv;
  // Two settings work together: "last" makes the shell open whatever last_section names.
  startWith(tv, {{"start_screen", "last"}, {"last_section", "series"}});
  EXPECT_EQ(Telemetry::screen(), "series");
  const std::pair<QString, QString> keys[] = {
      {"Red", "favoris"}, {"Green", "search"}, {"Yellow", "suggestions"}, {"Blue", "live"}};
  for (const auto& [key, section] : keys) {
    tv.press(key);
    EXPECT_EQ(Telemetry::screen(), section);
    // Checked after each key, so the section is remembered at once and not only when the program
    // closes.
    EXPECT_EQ(Store::get().settings().get(setting::lastSection), section);
  }
}

TEST(Shell, TheFocusIsBackAfterSettingsAndAfterAChangeOfLayout) {
  Journey tv;
  startWith(tv, {{"start_screen", "films"}});
  ASSERT_TRUE(tv.choose("Settings"));
  ASSERT_TRUE(tv.waitForPage("settings"));
  EXPECT_EQ(tv.press("Back"), "Settings");

  tv.press("OK");
  // Changed while the settings page covers the shell, so the item that BACK should return to
  // disappears meanwhile. The focus then has to fall to the item of the current section.
  Store::get().settings().set("nav_style", "sidebar");
  tv.frame();
  EXPECT_EQ(tv.press("Back"), "Films") << "the item that had the focus is gone with its bar";
  EXPECT_EQ(Telemetry::screen(), "films");
}

TEST(Shell, AnotherProfileGetsANewShellAndBackTwiceAtHomeClosesTheWindow) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Anna"), profileNamed("Ben")},
             .settings = {{"start_screen", "home"}}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  // A QPointer becomes null when its object is deleted, so it shows below that the old shell is
  // really gone and not just hidden.
  const QPointer first = Pages::get().root();
  tv.frame();
  ASSERT_TRUE(tv.choose("Switch profile"));
  ASSERT_TRUE(tv.waitForPage("profile_select"));
  ASSERT_TRUE(tv.choose("Ben"));
  ASSERT_TRUE(tv.waitForPage("shell"));
  EXPECT_TRUE(first.isNull());

  // With the clock standing still, the wait for the message can't use up the time allowed between
  // the two presses.
  Clock::freeze(); // the second one has to come soon
  tv.press("Back");
  EXPECT_TRUE(tv.waitFor("Press BACK again to exit"));
  EXPECT_TRUE(tv.window().isVisible());
  tv.press("Back");
  EXPECT_TRUE(waitUntil([&] { return !tv.window().isVisible(); }));
}

} // namespace
