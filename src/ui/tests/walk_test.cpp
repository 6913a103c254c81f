#include <random>

#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/geometry.h"
#include "ui/focus/navigator.h"
#include "ui/testing/showroom/showroom.h"

namespace {

testing::AssertionResult isWhollySeen(const FocusTile* tile) {
  if (!tile) return testing::AssertionFailure() << "no tile has the focus";
  const QRectF seen = Focus::visiblePartOf(tile);
  const QRectF whole = Focus::placeOf(tile);
  if (seen.width() > whole.width() - 1 && seen.height() > whole.height() - 1)
    return testing::AssertionSuccess();
  return testing::AssertionFailure()
         << tile->label() << " lies at " << whole.x() << ", " << whole.y();
}

TEST(Walk, ThroughRowsOfPostersKeepsTheColumnAndBuildsWhatLiesAhead) {
  Showroom room(Showroom::Rows);
  auto& remote = room.window;
  EXPECT_EQ(remote.walk("Down Left Right*4 Down Down"),
            "Row 0/Film 0 > Row 0/Film 0 > Row 0/Film 4 > Row 1/Film 2 > Row 2/Film 4");
  EXPECT_EQ(remote.press("Right*30"), "Row 2/Film 34");
  EXPECT_TRUE(isWhollySeen(remote.focusedTile()));
  EXPECT_TRUE(remote.press("Down*8").startsWith("Row 10/"));
  EXPECT_TRUE(remote.sees("Row 10")) << "a row is revealed with its title";
  EXPECT_EQ(remote.press("Up*11"), "Home") << "the bar is entered at its entry";
}

TEST(Walk, ThroughAListKeepsToTheButtonsOfItsRows) {
  Showroom room(Showroom::List);
  EXPECT_EQ(room.window.walk("Down Right Down*40 Right Left Up"),
            "Channel 0 > Like 0 > Like 40 > Like 40 > Channel 40 > Channel 39");
  room.channels.show(numberedSamples("Channel", 41));
  EXPECT_EQ(room.window.walk("Down Down"), "Channel 40 > Channel 40");
}

TEST(Walk, ThroughAGridStopsAtTheEndsOfARowAndFindsAShortLastOne) {
  Showroom room(Showroom::Wall);
  room.titles.show(numberedSamples("Film", 30)); // seven columns
  EXPECT_EQ(room.window.walk("Down Right*9 Down*3 Down Down Left Left Up"),
            "Film 1 > Film 6 > Film 27 > Film 29 > Film 29 > Film 28 > Film 28 > Film 21");
}

TEST(Walk, ThroughAFormAndItsDialogs) {
  Showroom room(Showroom::Form);
  auto& remote = room.window;
  EXPECT_EQ(
      remote.walk("Down Down Down OK Down OK Down OK"),
      "Username > Password > Appearance > Dark > Light > Appearance > Show clock > Show clock");
  EXPECT_TRUE(remote.sees("Light"));
  EXPECT_EQ(remote.press("Down*8"), "Rename") << "the synopsis lets go at its end";
  EXPECT_EQ(remote.walk("OK"), "") << "the prompt's field has no name";
  remote.type("anna");
  EXPECT_EQ(remote.walk("OK OK Right OK Right OK"),
            "OK > Rename > Delete > Cancel > Delete > Delete");
  EXPECT_FALSE(remote.sees("anna"));
  EXPECT_EQ(remote.walk("Down Up Down OK"), "Undo > Delete > Undo > Delete");
  EXPECT_TRUE(remote.sees("anna"));
}

TEST(Walk, SkipsWhatCannotBeSeenAndMissesNoLine) {
  TestWindow window;
  window.openQml(R"(Page { Column {
    TButton { text: "first"; width: 100 }
    TButton { text: "hidden"; visible: false }
    Item { width: 100; height: 40; enabled: false; TButton { text: "disabled" } }
    Item { width: 100; height: 40; TButton { text: "flat"; width: 0 } }
    TButton { text: "aside"; x: 400 }
    TButton { text: "last"; width: 100 } } })");
  EXPECT_EQ(window.walk("Down Down Up Up Up"), "aside > last > aside > first > first");
}

TEST(Walk, FindsWhatHasJustAppearedInItsPlace) {
  TestWindow window;
  auto* page = window.openQml(R"(Page { property bool found; Row {
    TButton { text: "Try again" }
    TButton { text: "Play on Salon"; visible: found }
    TButton { text: "Back" } } })");
  page->setProperty("found", true);
  window.keyDown("Right"); // before a frame could lay out the row
  EXPECT_EQ(window.focused(), "Play on Salon");
}

TEST(Focus, StaysOnItsRowWhileTheListChangesAndTakesTheNextWhenItGoes) {
  Showroom room(Showroom::List);
  auto& remote = room.window;
  remote.press("Down Down*5");
  const QPointer tile = remote.focusedTile();

  auto rows = room.channels.rows();
  std::ranges::reverse(rows);
  room.channels.show(rows);
  EXPECT_TRUE(waitUntil([&] { return bool(isWhollySeen(tile)); }));
  EXPECT_EQ(remote.focusedTile(), tile.data());
  EXPECT_EQ(remote.press("Down"), "Channel 4");

  remote.open("confirm");
  std::erase_if(rows, [](const Sample& row) { return row.number == 4; });
  room.channels.show(rows);
  EXPECT_EQ(remote.press("Back"), "Channel 3");

  room.channels.show({});
  EXPECT_TRUE(remote.waitForFocus("Live"));
}

TEST(Focus, IsInEveryFrameWhileRowsComeAboveIt) {
  int framesWithout = 0;
  Showroom room(Showroom::List);
  auto& remote = room.window;
  remote.press("Down Down*5");
  QObject::connect(&remote.window(), &QQuickWindow::afterAnimating, &remote.window(),
                   [&] { framesWithout += remote.focusedTile() == nullptr; });
  for (int number = 100; number < 110; ++number) {
    auto rows = room.channels.rows();
    rows.insert(rows.begin(), {number, u"Late %1"_qs.arg(number)});
    room.channels.show(rows);
    remote.frame();
  }
  EXPECT_EQ(remote.focused(), "Channel 5");
  EXPECT_EQ(framesWithout, 0);
}

TEST(Focus, AMakeshiftGivesWayUntilTheUserPressesAKey) {
  TestWindow window;
  auto* page = window.openQml(R"(Page { property bool testing; property bool loaded; Column {
    TButton { text: "back" }
    TButton { text: "test"; enabled: !testing }
    TButton { text: "late"; visible: loaded; autofocus: true } } })");
  const auto set = [&](const char* name, bool on) {
    page->setProperty(name, on);
    window.frame();
    return window.focused();
  };
  EXPECT_EQ(window.focused(), "back");
  EXPECT_EQ(set("loaded", true), "late");
  EXPECT_EQ(set("loaded", false), "test");
  window.press("Up Down");
  EXPECT_EQ(set("testing", true), "back");
  EXPECT_EQ(set("testing", false), "test") << "it returns to the tile that it stood in for";
  EXPECT_EQ(set("loaded", true), "test") << "the user's own choice stays";
}

class RandomWalk : public testing::TestWithParam<Showroom::Tab> {};

TEST_P(RandomWalk, NeverLosesTheFocusOrItsSight) {
  Showroom room(GetParam(), {900, 500});
  auto& remote = room.window;
  std::mt19937 random(7 + GetParam());
  const auto below = [&](size_t end) { return int(random() % std::max<size_t>(end, 1)); };
  int nextNumber = 1000;
  const auto change = [&](Samples& model) {
    auto rows = model.rows();
    const auto near = std::clamp(model.current() + below(5) - 2, 0, int(rows.size()));
    const auto place = rows.begin() + near;
    switch (below(9)) {
    case 0: std::ranges::shuffle(rows, random); break;
    case 1: rows = numberedSamples("New", below(4) ? 40 : 0); break;
    case 2: std::rotate(rows.begin(), place, rows.end()); break;
    case 3:
    case 4:
    case 5: rows.erase(place, place + std::min(1 + below(2), int(rows.size()) - near)); break;
    default: rows.insert(place, {++nextNumber, u"Added %1"_qs.arg(nextNumber)});
    }
    model.show(rows);
  };
  room.titles.show(numberedSamples("Film", 60));
  room.channels.show(numberedSamples("Channel", 60));

  const QStringList arrows{"Down", "Down", "Down", "Up", "Up", "Left", "Right", "Right"};
  const int steps = qEnvironmentVariableIntValue("TAVLO_WALK_STEPS");
  for (int step = 0; step < (steps ? steps : 400); ++step) {
    if (below(4) > 0) {
      const QString arrow = arrows[below(arrows.size())];
      remote.keyDown(arrow);
      remote.keyUp(arrow);
      ASSERT_TRUE(isWhollySeen(remote.focusedTile())) << "at once after step " << step;
      continue;
    }
    change(GetParam() == Showroom::List                    ? room.channels
           : GetParam() == Showroom::Rows && below(2) == 0 ? room.shelves
                                                           : room.titles);
    if (below(3) == 0) continue; // the next key comes before the next frame
    remote.frame();
    ASSERT_TRUE(waitUntil([&] { return bool(isWhollySeen(remote.focusedTile())); }, 10s))
        << "after step " << step << " on " << remote.focused();
  }
}

INSTANTIATE_TEST_SUITE_P(Pages, RandomWalk,
                         testing::Values(Showroom::Rows, Showroom::List, Showroom::Wall));

TEST(Reveal, KeepsAMarginAndSnapsToTheTop) {
  const struct {
    const char* name;
    qreal offset;
    Focus::Span target, tile;
    bool snapToTop;
    qreal wanted;
  } cases[] = {
      {"in sight", 300, {400, 500}, {400, 500}, false, 300},
      {"below", 0, {600, 800}, {640, 800}, false, 312},
      {"above", 900, {600, 800}, {640, 800}, false, 588},
      {"near the top", 900, {90, 200}, {90, 200}, false, 0},
      {"a region taller than the view", 0, {600, 1500}, {1300, 1400}, false, 912},
      {"at the end", 0, {2400, 2500}, {2400, 2500}, false, 2000},
      {"snapping, seen from the top", 200, {0, 2000}, {300, 400}, true, 0},
      {"snapping, further down", 0, {0, 2000}, {700, 800}, true, 312},
  };
  for (const auto& one : cases) {
    const Focus::Viewport view{.offset = one.offset, .length = 500, .limits = {0, 2000}};
    EXPECT_EQ(Focus::offsetRevealing(view, one.target, one.tile, one.snapToTop), one.wanted)
        << one.name;
  }
}

TEST(Handoff, WaitsForItsTargetUnlessTheUserActsOrItTakesTooLong) {
  Clock::freeze();
  TestWindow window;
  const struct {
    const char* keys;
    Millis wait;
    const char* wanted;
  } cases[] = {{"", 14s, "poster"}, {"Left", 1s, "bar"}, {"", 16s, "bar"}};
  for (const auto& one : cases) {
    auto* page = window.openQml(R"(Page { id: page; property bool loaded
      FocusHandoff { id: handoff }
      Component.onCompleted: handoff.request(() => loaded ? poster : null)
      Column {
        TButton { text: "bar" }
        TButton { text: "other"; visible: loaded }
        TButton { id: poster; text: "poster"; visible: loaded } } })");
    window.press(one.keys);
    Clock::advance(one.wait);
    page->setProperty("loaded", true);
    Clock::advance(100ms);
    EXPECT_EQ(window.focused(), one.wanted) << one.keys << one.wait.count();
  }
}

TEST(Handoff, OutlivesTheRestOfTheHeldOkThatAskedForIt) {
  Clock::freeze();
  TestWindow window;
  auto* page = window.openQml(R"(Page { id: page; property bool loaded
    FocusHandoff { id: handoff }
    Column {
      TButton { text: "category"; visible: !page.opened; onTapped: {
        page.opened = true; handoff.request(() => page.loaded ? channel : null) } }
      TButton { text: "back"; visible: page.opened }
      TButton { id: channel; text: "channel"; visible: page.loaded } }
    property bool opened })");
  window.press("hold:OK");
  page->setProperty("loaded", true);
  Clock::advance(100ms);
  EXPECT_EQ(window.focused(), "channel");
}

} // namespace
