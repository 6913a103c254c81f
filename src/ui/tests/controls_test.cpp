/*
 * Drives tiles, text fields and scrolling areas through real key and mouse events, and checks what
 * they report. Each test writes a small QML page on the spot whose handlers add letters to a `log`
 * or expose a property, then compares that with the expected trace. Where holding, debouncing or
 * reading speed matters, `Clock` is frozen, so time passes only when the test or its remote
 * control advances it.
 */
#include <QAccessible>
#include <QTest>

#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/pages/dialogs.h"
#include "ui/testing/test_window.h"
#include "ui/theme/perf.h"
#include "ui/theme/platform_hints.h"

namespace {

/// Opens a page with one tile, and tells what it has done: t(apped), r(epeated), m(enu).
class Tile : public testing::Test {
protected:
  // `members` lands inside the braces of the tile. A test can close the tile with a `}` of its own
  // and begin a sibling, whose last brace is then the one added here.
  void open(const QString& members) {
    _page = window.openQml(R"(Page { property string log
      TFocus { label: "tile"; width: 200; height: 50; onTapped: log += "t"; )" +
                           members + "} }");
  }
  QString log() const { return _page->property("log").toString(); }

  void SetUp() override { Clock::freeze(); }

  TestWindow window;

private:
  Page* _page = nullptr;
};

// With a menu, OK held for 300 ms still taps on release, while 2 s open the menu and don't tap.
// With `allowRepeat`, 100 ms bring a press and two repeats, hence "ttt", or "trr" where
// `onRepeated` takes the repeats.
TEST_F(Tile, TellsShortPressHoldRepeatAndMenuKeyApart) {
  const QString withMenu = R"(onMenu: log += "m")";
  const struct {
    QString members;
    const char* key;
    Millis held;
    const char* wanted;
  } cases[] = {
      {"", "OK", 600ms, "t"},
      {"", "Space", 0ms, "t"},
      {"", "GamepadA", 0ms, "t"},
      {"", "Ctrl+Return", 0ms, ""},
      {"inert: true", "OK", 0ms, ""},
      {withMenu, "OK", 300ms, "t"},
      {withMenu, "OK", 2s, "m"},
      {withMenu, "Menu", 600ms, "m"},
      {withMenu + "; menuOnHeldOk: false", "OK", 600ms, "t"},
      {withMenu + "; menuEnabled: false", "OK", 600ms, "t"},
      {"allowRepeat: true", "OK", 100ms, "ttt"},
      {R"(allowRepeat: true; onRepeated: log += "r")", "OK", 100ms, "trr"},
  };
  for (const auto& one : cases) {
    open(one.members);
    window.hold(one.key, one.held);
    EXPECT_EQ(log(), one.wanted) << one.members << ", " << one.key;
  }
}

// The presses come at 0, 200 and 400 ms. The second is dropped; the third counts because it is
// measured from the first and not from the dropped one. hold() is used because tap() would move
// the clock past the debounce time.
TEST_F(Tile, TakesABouncingKeyForOnePress) {
  open("");
  for (const auto pause : {200ms, 200ms, 0ms}) {
    window.hold("OK", 0ms);
    Clock::advance(pause);
  }
  EXPECT_EQ(log(), "tt");
}

TEST_F(Tile, AHoldEndsWhenTheFocusLeaves) {
  open(R"(onMenu: log += "m" } TButton { y: 100; text: "other"; onTapped: log += "o")");
  window.keyDown("OK");
  // The focus moves on while OK is down. Neither the tile that was pressed nor the button that now
  // gets the release may act, and the menu must not open later.
  window.press("Down");
  Clock::advance(1s);
  window.keyUp("OK");
  EXPECT_EQ(log(), "");
}

TEST_F(Tile, TheRestOfAHeldOkNeverReachesWhatItOpened) {
  // The menu handler shows a second tile and gives it the focus in the middle of the hold. As that
  // tile accepts repeats, any of the remaining ones would leave an "s".
  open(R"(onMenu: { stepper.visible = true; stepper.take() } }
          TFocus { id: stepper; visible: false; y: 100; width: 50; height: 50; allowRepeat: true
                   onTapped: log += "s")");
  window.hold("OK", 2s);
  EXPECT_EQ(log(), "");
  window.press("OK");
  EXPECT_EQ(log(), "s");
}

TEST_F(Tile, RepeatsThatX11SendsAsNewPressesStayRepeats) {
  open(R"(onMenu: log += "m")");
  const auto send = [&](QEvent::Type type, quint64 time) {
    QKeyEvent event(type, Qt::Key_Return, Qt::NoModifier);
    event.setTimestamp(time);
    QCoreApplication::sendEvent(&window.window(), &event);
  };
  send(QEvent::KeyPress, 1000);
  // A release and a press with the same time are a repeat, although neither is flagged as one. The
  // release at 1260 has no such partner and ends the press; its tap may come a little later, so it
  // is awaited.
  send(QEvent::KeyRelease, 1250);
  send(QEvent::KeyPress, 1250);
  EXPECT_EQ(log(), "");
  send(QEvent::KeyRelease, 1260);
  EXPECT_TRUE(waitUntil([&] { return log() == "t"; }));
}

TEST_F(Tile, TheMouseTapsAndOpensTheMenuButNotThroughADialog) {
  open(R"(onMenu: log += "m")");
  ASSERT_TRUE(window.click("tile"));
  ASSERT_TRUE(window.click("tile", Qt::RightButton));
  Clock::advance(1s);
  const BusyDialog busy({.dismissible = false});
  // The point lies on the tile, which covers 200 by 50 from the corner, so only the dialog keeps
  // these clicks from it.
  QTest::mouseClick(&window.window(), Qt::LeftButton, {}, {20, 20});
  QTest::mouseClick(&window.window(), Qt::RightButton, {}, {20, 20});
  EXPECT_EQ(log(), "tm");
}

TEST_F(Tile, ThePointerTakesTheHighlightAndTheNextKeyActsThere) {
  open(R"(} TFocus { objectName: "below"; y: 100; width: 200; height: 50; tooltip: "A name"
          HoverTilt { anchors.fill: parent })");
  ASSERT_TRUE(waitUntil([] { return Pages::get().top()->presence() == 1; }));
  const auto* below = Pages::get().top()->findChild<FocusTile*>("below");
  QTest::mouseMove(&window.window(), {20, 120});
  window.frame();
  EXPECT_TRUE(below->isHighlighted());
  // Hovering moves the highlight but leaves the focus on the first tile. The next key brings the
  // focus to the highlighted one and hides the tooltip.
  EXPECT_FALSE(window.focusedTile()->isHighlighted());
  Clock::advance(500ms);
  EXPECT_TRUE(window.sees("A name"));
  window.press("Left");
  EXPECT_FALSE(window.sees("A name"));
  EXPECT_TRUE(window.focusedTile() == below && below->isHighlighted());
}

TEST(FocusMarquee, RunsOnlyWhileItsTileHasTheFocusAndTheTextIsTooLong) {
  TestWindow window;
  const auto* page = window.openQml(R"(Page { property bool running: fits.running || tooLong.running
    Column {
      TFocus { width: 200; height: 40
        FocusMarquee { id: fits; width: 200; text: "Short"; active: parent.activeFocus } }
      TFocus { width: 200; height: 40
        FocusMarquee { id: tooLong; width: 200; text: "Long ".repeat(20); active: parent.activeFocus } } } })");
  // The empty script presses nothing and checks the state at the start, with the focus on the
  // short text.
  for (const auto& [keys, runs] : {std::pair{"", false}, {"Down", true}, {"Up", false}}) {
    window.press(keys);
    EXPECT_EQ(page->property("running"), runs) << keys;
  }
}

// The log gets "[text]" for each edit of the first field and "<" for each Back that reaches the
// page, which stays open. Only the first field takes `value` and `revision`.
const char* const formPage = R"(Page { id: page; closesOnBack: false; onBack: log += "<"
  property string log; property string value; property int revision
  Column {
    TvInput { hint: "Name"; value: page.value; revision: page.revision
              onEdited: text => log += "[" + text + "]" }
    TvInput { hint: "PIN"; obscure: true; digitsOnly: true; maxLength: 4 } } })";

TEST(TvInput, TakesKeysOnlyWhileItIsEdited) {
  TestWindow window;
  const auto* page = window.openQml(formPage);
  // At rest the letters are not typed: the first entry in the log comes from the `c` further down.
  EXPECT_EQ(window.walk("a GamepadA b Right Down Up"), "Name > Name > Name > Name > PIN > Name");
  window.hold("OK");
  // After "c " the cursor stands at the end, so `Right` stays in the field. `Left*3` reaches the
  // start, where `d` makes "dc ". Back only ends the editing; the page hears the later one.
  EXPECT_EQ(window.press("c Space Right Left*3 d Back"), "Name");
  EXPECT_EQ(window.walk("Right OK Back"), "Clear > Name > Name");
  EXPECT_EQ(page->property("log").toString(), "[c][c ][dc ][]<");

  window.press("Down");
  // The `x` is no digit and the length ends at 4, so "1234" remains, drawn as four dots.
  window.fill("12x3456");
  EXPECT_TRUE(window.texts().contains("••••"));
  EXPECT_FALSE(window.sees("1234"));
}

TEST(TvInput, IsEditedAsSoonAsTabHasLedThere) {
  TestWindow window;
  window.openQml(formPage);
  EXPECT_EQ(window.press("OK a Tab 1 2 3"), "PIN");
  EXPECT_TRUE(window.texts().contains("a") && window.texts().contains("•••"));
  window.press("Back Backtab b Back");
  // contains() compares whole texts, so "ab" would not pass.
  EXPECT_TRUE(window.texts().contains("b"))
      << "also from a field at rest, and in place of its text";
}

TEST(TvInput, TellsAScreenReaderItsNameAtRestAndWhileItIsEdited) {
  TestWindow window;
  window.openQml(formPage);
  for (const char* key : {"Down", "OK"}) {
    window.press(key);
    auto* focused = QAccessible::queryAccessibleInterface(QGuiApplication::focusObject());
    ASSERT_TRUE(focused) << key;
    EXPECT_EQ(focused->text(QAccessible::Name), "PIN") << key;
  }
}

TEST(TvInput, TheCallersValueOverwritesTypingOnlyWithANewRevision) {
  TestWindow window;
  auto* page = window.openQml(formPage, {{"value", "a"}});
  window.press("OK b");
  // Without a new revision the typed "ab" stays. With one, "new" replaces it and typing goes on at
  // its end; the log shows that only typed changes are reported, not the caller's.
  page->setProperty("value", "old");
  window.frame();
  EXPECT_TRUE(window.texts().contains("ab"));

  page->setProperty("revision", 1);
  page->setProperty("value", "new");
  window.frame();
  window.press("s");
  EXPECT_TRUE(window.texts().contains("news"));
  EXPECT_EQ(page->property("log").toString(), "[ab][news]");
}

TEST(TvInput, TypingGoesOnAtItsPlaceAfterAVisitToAnotherWindow) {
  TestWindow window;
  window.openQml(formPage, {{"value", "ac"}});
  window.press("OK Left");
  QWindow other;
  other.show();
  for (QWindow* visited : {&other, static_cast<QWindow*>(&window.window())}) {
    visited->requestActivate();
    ASSERT_TRUE(waitUntil([&] { return visited->isActive(); }));
  }
  // The cursor was left between the two letters. Had it been lost, the result would be "acb" or
  // still "ac".
  window.press("b");
  EXPECT_TRUE(window.texts().contains("abc"));
}

TEST(DpadScroll, MovesTheFocusFirstAndScrollsWhenThereIsNoTile) {
  Perf::setComfort(true);
  TestWindow window({400, 400});
  // The view rests at a contentY of -12, so `offset` is 0 at the top. `unused` counts the Down
  // keys that nothing inside the page took.
  const auto* page = window.openQml(R"(Page { id: page
    property real offset: scroll.view.contentY + 12; property int unused
    Keys.onDownPressed: event => { ++unused; event.accepted = false }
    TButton { text: "bar" }
    DpadScroll { id: scroll; anchors { fill: parent; topMargin: 60 } Column {
      TButton { text: "one"; autofocus: true } TButton { text: "two" } Item { width: 1; height: 600 } } } })");
  const auto offset = [&] { return page->property("offset").toInt(); };
  EXPECT_EQ(window.press("Down"), "two");
  EXPECT_EQ(offset(), 0);
  window.press("Down");
  EXPECT_EQ(offset(), 220);
  // The first of these still scrolls, the second finds the end and is passed on.
  EXPECT_EQ(window.press("Down Down"), "two") << "not the bar above the scrolled page";
  EXPECT_EQ(page->property("unused").toInt(), 1) << "at the end the key travels on";
  EXPECT_EQ(window.press("Up"), "one");
  EXPECT_EQ(offset(), 0);
}

TEST(AutoScrollingText, ReadsOnlyAfterSevenSecondsInSight) {
  Clock::freeze();
  Perf::applyMode("low", false, false, false);
  ASSERT_TRUE(Perf::low());
  TestWindow window;
  const auto* page = window.openQml(R"(Page { property real offset: words.offset
    AutoScrollingText { id: words; width: 200; maxLines: 2; text: "word ".repeat(400) } })");
  const auto offsetAfter = [&](Millis span) {
    window.frame();
    Clock::advance(span);
    return qRound(page->property("offset").toReal());
  };
  // Nothing moves for 7 s, then the eighth second adds 14. Under the dialog the text stands still,
  // and when it closes the 7 s begin anew, so 8 s add only another 14.
  EXPECT_EQ(offsetAfter(7s), 0);
  EXPECT_EQ(offsetAfter(1s), 14);
  window.open("confirm");
  EXPECT_EQ(offsetAfter(20s), 14);
  window.press("Back");
  EXPECT_EQ(offsetAfter(8s), 28);
  window.press("Down");
  EXPECT_EQ(offsetAfter(7s), 138);
  // From here on the text no longer moves by itself, however long it is in sight.
  PlatformHints::apply({.reducedMotion = true});
  EXPECT_EQ(offsetAfter(20s), 138);
}

} // namespace
