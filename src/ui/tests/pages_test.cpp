/*
 * Drives a stack of pages with keys, clicks and wheel turns, and checks what lies covered, which
 * tile has the focus and what a closed page answers. Most cases start from one root page whose two
 * buttons carry its title, so a result such as "film 2" names both page and button. Dialogs,
 * sheets and menus hand back an answer when they are opened; the keys or clicks that close them
 * come next, and waiting for the answer comes last. The wheel cases at the end build their own
 * windows, as does the case that outlives its window.
 */
#include <QTest>

#include "base/files.h"
#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"
#include "ui/lists/wheel_steps.h"
#include "ui/pages/choose_file.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/menu.h"
#include "ui/testing/test_window.h"

namespace {

using testing::ElementsAre;

class Stack : public testing::Test {
protected:
  // The root counts each Back that reaches it in `backs`, which shows that the key arrived even
  // though the page stays open.
  Stack()
      : root(window.openQml(R"(Page { property string title: "root"; property int backs
      onBack: ++backs
      Column { TButton { text: title + " 1" } TButton { text: title + " 2" } } })")) {}

  Page* openScreen(const QString& title) { return window.open("page", {{"title", title}}); }

  // Must stay declared before `root`: members are initialised in order of declaration, and the
  // constructor gets the root by opening it in this window.
  TestWindow window;
  Page* root;
  Pages& pages = Pages::get();
};

TEST_F(Stack, TellsPagesWhatCoversThemAndGivesTheFocusBack) {
  QStringList counted;
  QObject::connect(&pages, &Pages::screenOpened, root,
                   [&](const QString& name) { counted << name; });
  // Moves the focus off the first button, so that its return to "root 2" later proves it was
  // remembered and not merely set anew.
  window.press("Down");
  showToast("hello");
  EXPECT_FALSE(root->isCovered());
  // A dialog covers the root without counting as a screen, while the toast before it covers
  // nothing at all.
  window.open("confirm");
  EXPECT_TRUE(root->isCovered() && !root->isCoveredByScreen());
  openScreen("film");
  EXPECT_TRUE(root->isCoveredByScreen());
  // The covered root stays visible for a while after the screen opens, hence the wait.
  EXPECT_TRUE(waitUntil([&] { return !root->isVisible(); }));

  // Down moves within the film page. The first Back uncovers the dialog with its OK button, the
  // second the root with its old focus, and the third reaches the root, which counts it and stays.
  EXPECT_EQ(window.walk("Down Back Back Back"), "film 2 > OK > root 2 > root 2");
  EXPECT_FALSE(root->isCovered());
  EXPECT_EQ(root->property("backs"), 1) << "the root stays";
  EXPECT_THAT(counted, ElementsAre("page")) << "only screens are counted";
}

TEST_F(Stack, AHeldBackClosesOnePage) {
  openScreen("a");
  openScreen("b");
  // Were the held key taken as several presses, "a" would close too and the focus would land on
  // "root 1".
  EXPECT_EQ(window.press("hold:Back"), "a 1");
}

TEST_F(Stack, APageClosesFromBelowAndAnswersOnce) {
  auto answer = pages.open("page", {{"title", "lower"}});
  // Turns null once the page object is deleted, which the last line of this case waits for.
  const QPointer lower = pages.top();
  openScreen("upper");
  lower->close(1);
  // The second close comes too late: the answer stays 1, and the page above is left as it was.
  lower->close(2);
  EXPECT_EQ(wait(std::move(answer)), 1);
  // One Back leads from the upper page straight to the root, because the lower page has already
  // left the stack.
  EXPECT_EQ(window.walk("Down Back"), "upper 2 > root 1");
  EXPECT_TRUE(waitUntil([&] { return !lower; }));
}

TEST_F(Stack, TheWayHomeUncoversNoPageInBetween) {
  const Page* between = openScreen("between");
  openScreen("upper");
  openScreen("top");
  int changes = 0;
  // Closing the pages one by one from the top would uncover this one for a moment, and the signal
  // would give that away.
  QObject::connect(between, &Page::coveredChanged, [&] { ++changes; });
  pages.closeAbove();
  EXPECT_EQ(changes, 0);
  EXPECT_EQ(pages.names().size(), 1);
  EXPECT_EQ(window.press("Down"), "root 2");
}

TEST_F(Stack, ReplacingNeverUncoversWhatLiesBelow) {
  auto* first = openScreen("first");
  int changes = 0;
  // Closing the first page before opening the second would uncover the root and cover it again,
  // which makes two signals. A replacement must cause none.
  QObject::connect(root, &Page::coveredChanged, [&] { ++changes; });
  pages.replace(first, "page", {{"title", "second"}});
  EXPECT_EQ(changes, 0);

  // Exchanges the page at the bottom while "second" lies on it; the first Back then finds the new
  // root, and the next one can't close it.
  pages.setRoot("page", {{"title", "new root"}});
  EXPECT_EQ(window.walk("Down Back Back"), "second 2 > new root 1 > new root 1");
}

TEST_F(Stack, TheMenuKeyIsReportedWhenNothingHasAMenu) {
  int unused = 0;
  QObject::connect(&pages, &Pages::menuKeyUnused, root, [&] { ++unused; });
  window.hold("Menu");
  EXPECT_EQ(unused, 1);
}

TEST_F(Stack, DialogsAnswerAndBackMeansNo) {
  // Opens the question, presses the keys and waits for the answer, in this order, since the wait
  // would otherwise have nothing to end it.
  const auto confirmed = [&](bool danger, const QString& keys) {
    auto answer = confirm({.title = "Sure?", .danger = danger});
    window.press(keys);
    return wait(std::move(answer));
  };
  EXPECT_TRUE(confirmed(false, "OK"));
  EXPECT_FALSE(confirmed(false, "Back"));
  // The same OK that agrees to a plain question declines a dangerous one, so a hasty press does no
  // harm.
  EXPECT_FALSE(confirmed(true, "OK"));

  const auto prompted = [&](const QString& keys) {
    auto answer = promptText({.title = "Name", .value = "a"});
    window.frame();
    window.press(keys);
    return wait(std::move(answer));
  };
  // The first letter typed replaces the given "a", while moving Right beforehand keeps it and
  // gives "ab".
  EXPECT_EQ(prompted("b OK OK"), "b");
  EXPECT_EQ(prompted("Right b Down OK"), "ab");
  // An emptied field still answers with an empty string, which differs from the nullopt of a
  // prompt left by Back.
  EXPECT_EQ(prompted("Backspace OK OK"), "");
  EXPECT_EQ(prompted("b Back Back"), std::nullopt);
}

TEST_F(Stack, ASheetStartsOnItsMarkedRowAndPassesOverInformation) {
  Sheet sheet{.title = "Channels"};
  // The marked row lies far down the list and is followed directly by a row of information, so one
  // Down from the start has to skip number 41.
  for (int number = 0; number < 60; ++number)
    sheet.rows.push_back({.code = u"c%1"_qs.arg(number),
                          .text = u"Row %1"_qs.arg(number),
                          .marked = number == 40,
                          .info = number == 41});
  auto answer = openSheet(sheet)->answer();
  window.frame();
  EXPECT_EQ(window.focused(), "Row 40");
  EXPECT_TRUE(window.sees("Row 40"));
  // Focus goes from 40 to 42, OK answers with that row's code and closes the sheet, and the root
  // has its focus back.
  EXPECT_EQ(window.walk("Down OK"), "Row 42 > root 1");
  EXPECT_EQ(wait(std::move(answer)), "c42");
}

TEST_F(Stack, ASheetThatOpensUnderTheMouseTakesTheRowThatIsHighlighted) {
  // The mouse rests here before the sheet exists, so a row comes to lie under it without any
  // movement of the mouse.
  QTest::mouseMove(&window.window(), {640, 600});
  const Sheet sheet{.rows = {{.code = "a", .text = "A"},
                             {.code = "b", .text = "B"},
                             {.code = "c", .text = "C"},
                             {.code = "d", .text = "D"}}};
  auto answer = openSheet(sheet)->answer();
  ASSERT_TRUE(waitUntil([&] { return Pages::get().top()->presence() == 1; }));
  window.frame();
  const QString highlighted = FocusTile::pointedAt() ? FocusTile::pointedAt()->label() : QString();
  // If the highlighted row were also the focused one, OK could not show which of the two it
  // follows.
  ASSERT_TRUE(!highlighted.isEmpty() && highlighted != window.focused());
  window.press("OK");
  // Each code is its row's text in lower case, so the label under the mouse is enough to tell the
  // expected answer.
  EXPECT_EQ(wait(std::move(answer)), highlighted.toLower());
}

TEST_F(Stack, ADoubleClickPressesNothingThatItsFirstClickHasOpened) {
  // A sheet of rows as high as the window, and one whose veil lies under the mouse.
  for (const int rows : {20, 1}) {
    // The button fills the whole page, so a click anywhere opens the sheet. The handler turns the
    // answer into text, which makes any answer differ from "none".
    auto* page = window.openQml(uR"(Page {
      property string answer: "none"
      TButton { text: "Open"; width: parent.width; height: parent.height
        onTapped: Pages.show("sheet", {sheet: {rows: Array.from({length: %1}, (_, i) =>
                                        ({code: "row " + i, text: "Row " + i}))}},
                             chosen => answer = String(chosen)) } })"_qs.arg(rows));
    QTest::mouseMove(&window.window(), {640, 300});
    window.frame();
    // The first click opens the sheet and the second falls on whatever it has brought under the
    // mouse; the sheet must still be on top afterwards.
    QTest::mouseDClick(&window.window(), Qt::LeftButton, {}, {640, 300});
    window.frame();
    EXPECT_EQ(pages.top()->name(), "sheet");
    // On its way up the sheet's edge, which takes no click, passes under the mouse.
    ASSERT_TRUE(waitUntil([&] { return pages.top()->presence() == 1; }));
    // A separate click later does count: it takes a row of the tall sheet or hits the veil of the
    // short one, and either gives an answer.
    QTest::mouseClick(&window.window(), Qt::LeftButton, {}, {640, 300});
    EXPECT_TRUE(waitUntil([&] { return page->property("answer") != "none"; }));
    page->close();
  }
}

TEST_F(Stack, QuickClicksGoBackAsManyPages) {
  for (const auto button : {Qt::LeftButton, Qt::BackButton}) {
    for (const char* title : {"'a'", "'b'", "'c'"})
      window.openQml(uR"(TitledPage { title: %1; backTakesFocus: true })"_qs.arg(title));
    ASSERT_EQ(window.focused(), "Back");
    // The three pages are built alike, so their Back tiles share one place and the mouse needn't
    // move between clicks.
    const QPoint place = Focus::placeOf(window.focusedTile()).center().toPoint();
    QTest::mouseMove(&window.window(), place);
    for (int click = 0; click < 3; ++click) {
      window.frame();
      QTest::mouseClick(&window.window(), button, {}, place);
      // QTest moves its timestamp on by the double-click interval after a click, to keep clicks
      // apart. Taking back all but 100 ms makes the next click follow fast enough to pass for a
      // double click, yet each must close a page.
      QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval - 100;
    }
    EXPECT_THAT(pages.names(), ElementsAre("page")) << button;
  }
}

TEST_F(Stack, ASheetThatStaysOpenKeepsItsFocusThroughNewRows) {
  // A row that `stays` reports its choice through the chosen signal and leaves the sheet open, so
  // the answer is still pending after OK.
  const SheetRow clock{.code = "clock", .text = "Clock", .isSwitch = true, .stays = true};
  auto* panel = openSheet({.rows = {{.code = "a", .text = "A"}, clock}});
  QObject::connect(panel, &SheetPanel::chosen, [&](const QString& code) {
    // Gives the open sheet new rows: A, which lay above the clock, now lies below it, and a row of
    // information comes first.
    panel->show(
        {.rows = {{.text = "Chose " + code, .info = true}, clock, {.code = "a", .text = "A"}}});
  });
  auto answer = panel->answer();
  // The focus holds on to the clock when the rows change, and the next Down finds A in its new
  // place.
  EXPECT_EQ(window.walk("Down OK Down"), "Clock > Clock > A");
  EXPECT_TRUE(window.sees("Chose clock"));
  window.press("Back");
  // The clock chosen earlier doesn't count as the answer; Back gives an empty code.
  EXPECT_EQ(wait(std::move(answer)), "");
}

TEST_F(Stack, AFileIsChosenInOneSheetWhateverFoldersLieOnTheWay) {
  const QString home = Paths::data("home");
  qputenv("HOME", home.toUtf8());
  for (const char* name : {"/Photos/me.png", "/Photos/notes.txt"})
    ASSERT_TRUE(Files::writeAtomic(home + name, "x"));
  auto choice = chooseFile({.title = "Picture", .icon = "person", .patterns = {"*.png"}});
  // Kept to compare with the top page at every folder: one sheet has to show them all, not a new
  // one for each.
  const QPointer sheet = pages.top();
  // The first visit enters the folder and leaves it by the row above the picture; the second
  // enters again and stays on the picture for the final OK.
  for (int visit = 0; visit < 2; ++visit) {
    ASSERT_TRUE(window.waitForFocus("Photos"));
    window.press("OK");
    ASSERT_TRUE(window.waitForFocus("me.png"));
    EXPECT_EQ(pages.top(), sheet);
    if (visit == 0) window.press("Up OK");
  }
  EXPECT_FALSE(window.sees("notes.txt"));
  window.press("OK");
  EXPECT_EQ(wait(std::move(choice)), home + "/Photos/me.png");
}

TEST_F(Stack, AMenuShowsWhatItsSubMenuDidAndActsOnlyWhileItIsWanted) {
  int volume = 1;
  bool wanted = true;
  const auto louder = [&] { return openMenu({.rows = {{{.text = "Louder"}, [&] { ++volume; }}}}); };
  // The rows come from a function, so the menu can build them anew, with the current volume in the
  // text, after the sub-menu has acted.
  auto menu = openMenu(
      [&] {
        return Menu{.rows = {{{.text = u"Volume %1"_qs.arg(volume), .stays = true}, louder},
                             {{.text = "Mute"}, [&] { volume = 0; }}}};
      },
      [&] { return wanted; });
  // Louder raises the volume from 1 to 2 in the sub-menu, and the outer menu, which stayed open,
  // then has to read "Volume 2".
  ASSERT_TRUE(window.choose("Volume 1") && window.choose("Louder"));
  EXPECT_TRUE(window.waitForFocus("Volume 2"));
  // From here the second function says no, so Mute can still be chosen but its action must not
  // run; otherwise the volume would end at 0.
  wanted = false;
  ASSERT_TRUE(window.choose("Mute"));
  wait(std::move(menu));
  EXPECT_EQ(volume, 2);
}

TEST_F(Stack, ASheetOfInformationScrollsByKeys) {
  Sheet sheet;
  for (int number = 0; number < 20; ++number)
    sheet.rows.push_back({.text = u"Fact %1"_qs.arg(number), .info = true});
  openSheet(sheet);
  window.frame();
  // The last row has to start out of sight, or seeing it after the keys would prove no scrolling.
  EXPECT_FALSE(window.sees("Fact 19"));
  window.press("Down*4");
  EXPECT_TRUE(window.waitFor("Fact 19"));
}

TEST_F(Stack, ALongDialogStartsAtItsTopWithItsButtonsInSight) {
  // The item 900 high pushes "End" out of the window, while the buttons are given apart from the
  // content and stay in sight.
  const auto* page = window.openQml(R"(DialogPage { title: "Top"
    Item { width: 1; height: 900 } TText { text: "End" } buttons: TButton { text: "Close" } })");
  ASSERT_TRUE(waitUntil([&] { return page->presence() == 1; }));
  EXPECT_THAT(window.texts(), testing::IsSupersetOf({"Top", "Close"}));
  EXPECT_FALSE(window.sees("End"));
  // The focus stays on the one button, and the same two presses scroll the text to its end.
  EXPECT_EQ(window.press("Down*2"), "Close");
  EXPECT_TRUE(window.waitFor("End"));
}

TEST_F(Stack, TheSpinnerDropsTheValueOnlyWhenDismissedAndClosesOnlyItself) {
  for (const bool dismissible : {true, false}) {
    const Pending<int> work;
    auto running = runWithSpinner(asTask(work), {.dismissible = dismissible});
    // Back ends the dismissible spinner at once, so the 5 that comes later is dropped. The other
    // spinner ignores Back and hands the 5 on.
    window.press("Back");
    // Opened above the spinner that is still running in the second round; the spinner's end must
    // not close this page in its place.
    openScreen("later");
    work.resolve(5);
    const auto result = wait(std::move(running));
    EXPECT_EQ(result.cancelled, dismissible);
    EXPECT_EQ(result.value, dismissible ? std::nullopt : std::optional(5));
    EXPECT_THAT(pages.names(), ElementsAre("page", "page"));
    pages.closeAbove();
  }
}

TEST_F(Stack, AToastReplacesTheOneBeforeAndGoesByItself) {
  // With the clock frozen a toast can't run out during the key presses, and the advance by exactly
  // 2s ends the second one.
  Clock::freeze();
  showToast("first");
  showToast("second", 2s);
  EXPECT_EQ(window.press("Down Down"), "root 2");
  EXPECT_TRUE(window.sees("second") && !window.sees("first"));
  Clock::advance(2s);
  EXPECT_FALSE(window.sees("second"));
}

TEST_F(Stack, AHeldArrowNeitherEntersNorLeavesAToast) {
  showToast({.text = "Deleted", .duration = 1h, .action = "Undo"});
  // The first press goes from "root 1" to "root 2", and its repeat stops short of the toast. A
  // fresh press enters it, and that one's repeat must not leave again.
  for (const auto* rest : {"root 2", "Undo"}) {
    window.keyDown("Down");
    window.keyRepeat("Down");
    EXPECT_EQ(window.focused(), rest);
    window.keyUp("Down");
  }
}

/// Turns the wheel by one notch.
void turnWheel(QQuickWindow& window, QPointF place, QPoint angle = {0, -120}) {
  // An angle of 120 is one notch in Qt's units. The pixel delta stays empty, as with a plain mouse
  // wheel.
  QWheelEvent turn(place, place, {}, angle, {}, {}, Qt::NoScrollPhase, false);
  static quint64 time = 0;
  // The time is static and grows by 15 ms with each event, so turns sent in a loop look like one
  // quick spin, however long the code takes.
  turn.setTimestamp(time += 15);
  QCoreApplication::sendEvent(&window, &turn);
}

TEST(Lists, MoveByThreeNotchesThreeTimesAsFarAsByOne) {
  const std::tuple<QString, QString, QPoint> cases[] = {
      {"TList", "model: 99; delegate: TText { height: 50; text: index }", {0, -120}},
      {"TGrid", "model: 999; cellHeight: 90; delegate: TText { text: index }", {0, -120}},
      {"TScroll",
       "Column { Repeater { model: 99; TText { height: 50; text: index } } }",
       {0, -120}},
      {"TList",
       "orientation: ListView.Horizontal; model: 99; delegate: TText { width: 90 }",
       {-120, 0}}};
  for (const auto& [list, content, notch] : cases) {
    TestWindow window;
    // Adding both offsets lets one property measure the upright lists and the horizontal one
    // alike.
    const auto* page = window.openQml(
        u"Page { property real place: list.contentX + list.contentY; %1 { id: list; anchors.fill: parent; %2 } }"_qs
            .arg(list, content));
    const auto* wheel = page->findChild<WheelSteps*>();
    const auto moved = [&](int notches) {
      const qreal before = page->property("place").toReal();
      while (notches-- > 0) turnWheel(window.window(), {600, 300}, notch);
      EXPECT_TRUE(waitUntil([&] { return !wheel->isRunning(); }));
      return page->property("place").toReal() - before;
    };
    const qreal one = moved(1);
    EXPECT_GT(one, 40) << list;
    // Each notch has to add to the goal of the one before. Starting again from wherever the list
    // has got to would fall short of three full steps.
    EXPECT_EQ(moved(3), 3 * one) << list;
  }
}

TEST(PageWithLists, IsScrolledByTheWheelBesideThem) {
  TestWindow window;
  const auto* page = window.openQml(R"(Page {
      property alias side: menu.contentY
      property alias rows: main.contentY
      TList { id: menu; width: 300; height: 720; model: 50; delegate: TText { height: 50; text: index } }
      TList { id: main; x: 300; y: 300; width: 900; height: 420; model: 50
              delegate: TText { height: 50; text: index } } })");
  const auto hasMoved = [&](const char* list) { return page->property(list).toDouble() > 0; };
  turnWheel(window.window(), {100, 100});
  EXPECT_TRUE(waitUntil([&] { return hasMoved("side"); }));
  EXPECT_FALSE(hasMoved("rows"));
  // This point lies right of the side list and above the main one, which begins at 300, so no list
  // is under the mouse, and the main one still scrolls.
  turnWheel(window.window(), {700, 100});
  EXPECT_TRUE(waitUntil([&] { return hasMoved("rows"); })) << "over the header";
}

TEST(Pages, AnswersAsBackDoesWhenTheWindowIsGone) {
  // Held in an optional so that the window can be destroyed in the middle of the case, with the
  // prompt still open.
  std::optional<TestWindow> window(std::in_place);
  window->openQml("Page {}");
  auto answer = promptText({});
  window.reset();
  EXPECT_EQ(wait(std::move(answer)), std::nullopt);
  // With no window left there is nothing to open a sheet in, and the caller gets a null panel that
  // it has to check for.
  EXPECT_FALSE(openSheet({}));
}

} // namespace
