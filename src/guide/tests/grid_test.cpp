/*
 * Checks the programme grid: its time window, the placing of blocks, and how cursor, view, loading
 * and clock act together. Grid::answer() takes the place of the real guide; it notes each question
 * and holds the reply at a gate, so a test decides when rows fill. Tests with a page use show() or
 * showLoaded() and then press keys, while others size and move the grid directly. The clock is
 * frozen at 14:40 and moves only when told to. Playback and replay wishes are collected as text.
 */
#include "guide/channel_guide.h"
#include "guide/grid/epg_grid.h"
#include "guide/tests/fixture.h"
#include "ui/testing/test_window.h"
#include "ui/theme/perf.h"

#include <QTest>
#include <random>

using testing::ElementsAre;

namespace {

/// Programmes of one length from noon until the night after next. Those of even hours have a
/// replay.
QList<EpgProgram> every(int minutes, const QString& title) {
  QList<EpgProgram> programs;
  // Each programme starts where the last one ended, so there are no gaps, and the last may run
  // past the limit.
  for (QDateTime start = march(12); start < march(6, 0, 2); start = programs.last().end)
    programs << EpgProgram{.title = title,
                           .start = start,
                           .end = start.addSecs(60 * minutes),
                           .archive = start.time().hour() % 2 == 0};
  return programs;
}

/// The grid under a button. Its channels show, in turn: hours, half hours, nothing, and a programme
/// that is wider than the window.
struct Grid : GuideTest {
  Grid() {
    add(peers.playlist());
    QObject::connect(&grid, &EpgGrid::playRequested,
                     [this](const MediaItem& channel) { wishes << "play " + channel.name; });
    QObject::connect(&grid, &EpgGrid::timeshiftRequested,
                     [this](const MediaItem&, const EpgProgram& program) {
                       wishes << "replay " + program.timeLabel();
                     });
    for (int number = 1; number <= 40; ++number)
      channels << MediaItem{.id = QString::number(number), .name = u"Ch%1"_qs.arg(number)};
    Clock::freeze();
    Clock::set(march(14, 40));
  }

  // The place among the six is held until the coroutine ends, so a closed gate also keeps further
  // questions out.
  QCoro::Task<Result<QList<EpgProgram>>> answer(QString id, std::function<bool()> wanted) {
    const auto place = co_await requests.enter(wanted);
    if (!place) co_return Failure(Failure::Cancelled);
    asked << id;
    // Copied before the gate: a change to the lists reaches only questions asked later. Channels
    // 1, 5, 9 and so on get the first list.
    const QList<EpgProgram> programs = lists[(id.toInt() - 1) % 4];
    co_await Pending<>(gate);
    // Looked at after the gate, so a question already under way can still fail.
    if (isAway) co_return Failure(Failure::Unreachable);
    co_return ChannelGuide::shifted(id, programs);
  }
  void show() {
    open("first");
    page = window.openQml(R"(import Tavlo.Guide
      Page {
          id: page
          property EpgGrid grid
          TButton { text: "Above"; x: 48; y: 40; autofocus: true }
          EpgGridView { grid: page.grid; x: 48; y: 144; width: 1184; height: 576 }
      })",
                          {{"grid", QVariant::fromValue(&grid)}});
  }
  void open(const QString& key) {
    grid.open(key);
    grid.setChannels(channels);
  }
  // The gate stays open from here on, until a test puts a new one in its place.
  void load() {
    gate.resolve();
    settle();
    Clock::advance(150ms);
    window.frame();
  }
  // A failed assertion leaves only this function; the test itself goes on.
  void showLoaded() {
    show();
    load();
    ASSERT_EQ(window.press("Down"), "Ch1");
  }
  void pressOk() {
    // Keeps one OK a second apart from whatever was pressed before it.
    Clock::advance(1s);
    window.press("OK");
  }
  /// The time at the view's left edge.
  QDateTime leftEdge() const { return grid.window().start.addSecs(grid.scroll().x() * 10); }
  /// Of the rows in view, those that have this flag.
  static int countOf(RowsModelBase* model, const char* flag) {
    const auto has = [model](int row, const char* role) {
      return model->index(row).data(model->roleNames().key(role)).toBool();
    };
    int count = 0;
    // Spare rows are in the model but do not count as shown.
    for (int row = 0; row < model->count(); ++row) count += has(row, flag) && !has(row, "spare");
    return count;
  }

  bool isAway = false;
  QList<EpgProgram> lists[4] = {every(60, "Hour"), every(30, "Half"), {}, every(240, "Long")};
  QList<MediaItem> channels;
  Pending<> gate;
  QStringList asked;
  QStringList wishes;
  Limiter requests{6};
  EpgGrid grid{nullptr, std::bind_front(&Grid::answer, this)};
  // Declared after the grid, so the window that shows it is destroyed first.
  TestWindow window;
  Page* page = nullptr;
};

} // namespace

// At 9:15 the window opens at 8:00, an hour back and on the full hour, and lasts until 2:00. Late
// in the evening or before dawn it lasts 13 hours instead: 21:00 to 10:00, and 3:00 to 16:00.
TEST(GuideWindow, OpensAnHourBackAndLastsThroughTheEvening) {
  const std::pair<QDateTime, GuideWindow> cases[] = {{march(9, 15), {march(8), march(2, 0, 1)}},
                                                     {march(22, 10), {march(21), march(10, 0, 1)}},
                                                     {march(4, 30), {march(3), march(16)}}};
  for (const auto& [now, window] : cases) EXPECT_EQ(GuideWindow::opening(now), window);
  // Comfort cuts the same window from 18 hours to 6.
  Perf::setComfort(true);
  EXPECT_EQ(GuideWindow::opening(march(9, 15)), (GuideWindow{march(8), march(14)}));
}

// A pixel is ten seconds, so an hour is 360 and the window 2160 wide. 18:00 to 20:00 is cut to
// 1800 to 2160. What ends at 13:00, lasts 59 seconds or has no end gets no block. 12:00 to 14:00
// and 13:00 to 14:00 would cover the same pixels and give one block.
TEST(GuideLanes, CutsAtTheWindowAndLeavesOutWhatCannotBeDrawn) {
  const GuideWindow window{march(13), march(19)};
  const QList<EpgProgram> programs{{.start = march(18), .end = march(20)},
                                   {.start = march(12), .end = march(13)},
                                   {.start = march(12), .end = march(14)},
                                   {.start = march(13), .end = march(14)},
                                   {.start = march(15), .end = march(15).addSecs(59)},
                                   {.start = march(16)}};
  std::vector<std::pair<int, int>> spans;
  for (const auto& block : GuideLanes::place(programs, window))
    spans.emplace_back(block.left, block.right);
  EXPECT_THAT(spans, ElementsAre(std::pair(0, 360), std::pair(1800, 2160)));
  // Five minutes are 30 pixels, wide enough for all twelve an hour.
  EXPECT_EQ(GuideLanes::place(every(5, "Short"), window).size(), 6u * 12);
}

// The window begins at 13:00, where three programmes are cut off. Of these "Hidden" would end at
// 13:20, under "News" until 13:30, and is no stop for the cursor. "Morning" is longer and can be
// reached, and the film listed twice is one stop.
TEST_F(Grid, ProgrammesThatOverlapAtTheEdgeCanAllBeReached) {
  const auto from = [](const char* title, const QDateTime& start, const QDateTime& end) {
    return EpgProgram{.title = title, .start = start, .end = end};
  };
  lists[0] = {from("Morning", march(10), march(15)), from("Hidden", march(12, 30), march(13, 20)),
              from("News", march(12, 50), march(13, 30)), from("Film", march(14, 50), march(16)),
              from("Film", march(14, 50), march(16))};
  showLoaded();
  EXPECT_EQ(window.walk("Right Right Right Left Left Left"),
            "10:00 Morning > 12:50 News > 14:50 Film > 12:50 News > 10:00 Morning > Ch1");
}

TEST_F(Grid, TheCursorKeepsItsTimeFromRowToRow) {
  showLoaded();
  // A quarter of an hour before the present. The window starts at 13:00, so 85 minutes are
  // scrolled away, or 510 pixels.
  EXPECT_EQ(leftEdge(), march(14, 25));
  // The cursor keeps 14:40, not the start of the block: from the 14:00 hour it goes down to the
  // 14:30 half hour. The empty third row shows its channel name and the time outlasts it.
  EXPECT_EQ(window.walk("Right Down Down Down Up Up"),
            "14:00 Hour > 14:30 Half > Ch3 > 12:00 Long > Ch3 > 14:30 Half");
  EXPECT_EQ(leftEdge(), march(14, 25));
  // Having been on 15:30, the cursor returns there from the hour that starts at 15:00.
  EXPECT_EQ(window.walk("Right Right Up Down"),
            "15:00 Half > 15:30 Half > 15:00 Hour > 15:30 Half");
  // 13:00 is the first block of the window, so the next step left is the channel name, where the
  // way ends.
  EXPECT_EQ(window.walk("Up Left Left Left Left"),
            "15:00 Hour > 14:00 Hour > 13:00 Hour > Ch1 > Ch1");
  EXPECT_EQ(window.walk("Up Right Up"), "Now > Tonight 9pm > Above");
}

TEST_F(Grid, OkPlaysReplaysOrOffersAReminder) {
  showLoaded();
  // OK on the channel name and on what is running both play the channel. The 14:00 half hour has a
  // replay, the 13:30 one starts in an odd hour and has none.
  for (const char* keys : {"Down", "Right", "Left", "Left"}) {
    window.press(keys);
    pressOk();
  }
  EXPECT_THAT(wishes, ElementsAre("play Ch2", "play Ch2", "replay 14:00"));
  EXPECT_TRUE(window.sees("Replay not available for this program."));

  window.press("Right*3");
  // The first OK opens the offer, the second accepts it and gives the focus back to the block. The
  // second round takes the reminder away again.
  for (const auto& [offer, bells] : {std::pair{"Remind me", 1}, {"Remove the reminder", 0}}) {
    pressOk();
    EXPECT_TRUE(window.sees("15:00 · Half"));
    EXPECT_EQ(window.focused(), offer);
    EXPECT_EQ(window.press("OK"), "15:00 Half");
    EXPECT_EQ(countOf(grid.blocks(), "reminder"), bells);
  }
}

TEST_F(Grid, WhatHasJustEndedCanBeReplayedOnceThePanelSaysSo) {
  channels[0].hasArchive = true;
  // Moves the clock and marks as archived what has ended by then, as a panel would. The grid
  // learns of it only by asking again.
  const auto passTo = [&](const QDateTime& time) {
    Clock::set(time);
    for (EpgProgram& program : lists[0]) program.archive = program.end <= time;
  };
  passTo(march(14, 59));
  showLoaded();
  EXPECT_EQ(window.press("Right"), "14:00 Hour");
  passTo(march(15));
  // At 15:00 the cursor has moved on with the present, so one step left is the programme that just
  // ended.
  EXPECT_EQ(window.press("Left"), "14:00 Hour");
  pressOk();
  settle();
  EXPECT_THAT(wishes, ElementsAre("replay 14:00"));
  // The old answer had no mark for 14:00, so the channel was asked a second time before the
  // replay.
  EXPECT_EQ(asked.count("1"), 2);

  isAway = true;
  passTo(march(15, 50));
  window.press("Down Up");
  passTo(march(16));
  // The question that follows the end of the 15:00 programme fails. The row keeps its blocks, and
  // 20 seconds later the next try brings one more replay.
  Clock::advance(20s);
  settle();
  EXPECT_EQ(window.focused(), "14:00 Hour") << "a failure takes nothing along";
  const int replays = countOf(grid.blocks(), "replay");
  isAway = false;
  Clock::advance(20s);
  load();
  EXPECT_EQ(countOf(grid.blocks(), "replay"), replays + 1);
}

// An empty row is asked for again after a minute, and its new programmes can then be reached.
TEST_F(Grid, AnEmptyAnswerIsNotTheLast) {
  showLoaded();
  lists[2] = every(60, "Late");
  Clock::advance(60s);
  load();
  EXPECT_EQ(asked.count("3"), 2);
  EXPECT_EQ(window.walk("Right Down Down"), "14:00 Hour > 14:30 Half > 14:00 Late");
}

TEST_F(Grid, AReplayIsTriedWhenThePanelDoesntSayWhetherItIsThere) {
  channels[0].hasArchive = true;
  for (EpgProgram& program : lists[0]) program.archive = program.end <= march(14);
  showLoaded();
  window.press("Right");
  // A new, closed gate: the question about the ended programme gets no answer.
  gate = Pending<>();
  Clock::set(march(15));
  window.press("Left");
  pressOk();
  EXPECT_TRUE(wishes.isEmpty());
  // After three seconds without an answer the replay is tried anyway.
  Clock::advance(3s);
  settle();
  EXPECT_THAT(wishes, ElementsAre("replay 14:00"));
  // Lets the held question finish before the fixture goes.
  gate.resolve();
}

TEST_F(Grid, FollowsTheMouse) {
  showLoaded();
  QTest::mouseClick(&window.window(), Qt::LeftButton, {}, {100, 270});
  // Just right of the channel names, where a left edge at 14:25 still shows the 14:00 half hour.
  // The click at 100 is on the name itself.
  QTest::mouseClick(&window.window(), Qt::LeftButton, {}, {250, 270});
  EXPECT_THAT(wishes, ElementsAre("play Ch2", "replay 14:00"));

  QString menuOf;
  QObject::connect(&grid, &EpgGrid::menuRequested,
                   [&](const MediaItem& channel) { menuOf = channel.name; });
  QTest::mouseMove(&window.window(), {250, 330});
  QTest::mouseClick(&window.window(), Qt::RightButton, {}, {250, 330});
  EXPECT_EQ(menuOf, "Ch3");

  const QPointF place(600, 400);
  // An angle of -360 is three notches of a usual wheel, downwards.
  QWheelEvent wheel(place, window.window().mapToGlobal(place), {}, {0, -360}, {}, {},
                    Qt::NoScrollPhase, false);
  wheel.setTimestamp(1'000'000);
  QCoreApplication::sendEvent(&window.window(), &wheel);
  EXPECT_TRUE(waitUntil([&] { return grid.scroll().y() > 64; }));
}

TEST_F(Grid, ChipsJumpInTimeAndTheCursorFollows) {
  showLoaded();
  window.press("Right Up Right OK");
  // The view may glide there, hence the wait. 20:45 is a quarter of an hour before the goal.
  ASSERT_TRUE(waitUntil([&] { return leftEdge() == march(20, 45); }));
  // The evening lies in the opening window, so that one stays and only the view moves.
  EXPECT_EQ(grid.window().start, march(13));
  EXPECT_EQ(window.press("Down"), "21:00 Hour");

  window.press("Up Right OK");
  // Tomorrow needs a window of its own, from 19:00. 270 pixels are 45 minutes, so the view starts
  // at 19:45, and the present lies outside, which nowX() reports as -1.
  EXPECT_EQ(grid.window(), (GuideWindow{march(19, 0, 1), march(8, 0, 2)}));
  EXPECT_EQ(grid.scroll().x(), 270);
  EXPECT_TRUE(window.sees("Tomorrow 20:00"));
  EXPECT_EQ(grid.nowX(), -1);

  EXPECT_EQ(window.press("Left Left OK Down"), "14:00 Hour");
  EXPECT_EQ(grid.window(), GuideWindow::opening(Clock::now()));
}

TEST_F(Grid, LoadsOnlyTheRowsInViewAndEachOnce) {
  show();
  // The gate is closed, so the limit of six stops the rest of the rows in view.
  EXPECT_THAT(asked, ElementsAre("1", "2", "3", "4", "5", "6"));
  // The last row has no programmes yet, so the cursor shows its name. The step to the right is
  // remembered and takes effect once they load.
  EXPECT_EQ(window.press("Down Right Down*39"), "Ch40");
  load();
  EXPECT_EQ(window.focused(), "12:00 Long");
  // Nine more for the rows now in view; the many passed on the way were not asked for.
  EXPECT_EQ(asked.size(), 6 + 9);

  window.press("Up*39");
  load();
  EXPECT_EQ(asked.size(), 40);
  // A shift asks for its own channel again and for no other, so 40 becomes 41. The 14:00 hour now
  // starts at 14:30.
  ChannelGuide::get().setShift({.kind = MediaKind::live, .id = "1"}, 30);
  load();
  EXPECT_EQ(window.focused(), "14:30 Hour");
  EXPECT_EQ(asked.size(), 41);
}

TEST_F(Grid, ComesBackToItsPlaceWhileThatIsFresh) {
  showLoaded();
  window.press("Down*12 Right");
  load();
  window.press("Right*4");
  const QPoint place = grid.scroll();

  open("second");
  EXPECT_EQ(grid.scroll().y(), 0);
  open("first");
  EXPECT_EQ(grid.scroll(), place);
  EXPECT_EQ(grid.cursorLabel(), "Ch13");

  grid.setChannels(channels.mid(0, 12) + channels.mid(13));
  EXPECT_EQ(grid.cursorLabel(), "Ch14") << "the next takes a hidden one's place";
  // The cursor holds on to the channel and not to the row: Ch14 is now second of two.
  grid.setChannels({channels[2], channels[13]});
  EXPECT_EQ(grid.cursorLabel(), "Ch14");
  grid.setChannels({});
  EXPECT_EQ(window.press("Down"), "Above");
  EXPECT_TRUE(window.sees("No channels"));

  // At the start of the window, 13:00, so that by 19:00 all in view has ended and the grid opens
  // at the present instead.
  grid.setScroll({0, 0});
  open("second");
  Clock::set(march(19));
  open("first");
  EXPECT_EQ(leftEdge(), march(18, 45)) << "what was in view is over";
  Clock::set(march(8, 30, 1));
  open("first");
  EXPECT_EQ(leftEdge(), march(8, 15, 1));
}

TEST_F(Grid, ComesBackToThePresentIfItWasLeftThere) {
  gate.resolve();
  grid.setViewSize({990, 540});
  // Takes the view's size away and gives it back later, as when the page is left and reopened. No
  // window is needed for this.
  const auto comesBackAt = [&](const QDateTime& time) {
    grid.setViewSize({});
    Clock::set(time);
    grid.setViewSize({990, 540});
    return leftEdge();
  };
  open("first");
  grid.move(Qt::Key_Down);
  // 990 pixels are 165 minutes, so a view from 14:25 still holds 15:30 and stays. At 19:10 it does
  // not, and the view moves to a quarter of an hour before.
  EXPECT_EQ(comesBackAt(march(15, 30)), march(14, 25));
  EXPECT_EQ(comesBackAt(march(19, 10)), march(18, 55));
  EXPECT_EQ(grid.cursorLabel(), "Ch2");
  Clock::set(march(20, 30));
  // Scrolled back by hand to 18:00, the start of the window that opened at 19:10. The view is kept
  // at 23:00, but no longer at 2:10.
  grid.setScroll({0, 0});
  EXPECT_EQ(comesBackAt(march(23)), march(18)) << "whoever replays a film looks for the next";
  EXPECT_EQ(comesBackAt(march(2, 10, 1)), march(1, 55, 1));
  grid.jump(EpgGrid::TomorrowNight);
  // A view of a coming evening is kept while that lies ahead, and follows the present once it has
  // come.
  EXPECT_EQ(comesBackAt(march(8, 0, 1)), march(19, 45, 2));
  EXPECT_EQ(comesBackAt(march(22, 0, 2)), march(21, 45, 2));
  settle();
}

TEST_F(Grid, IsNotLeftInThePastWhileNobodyTouchesIt) {
  showLoaded();
  EXPECT_EQ(window.press("Right"), "14:00 Hour");
  Clock::advance(21min);
  EXPECT_EQ(window.focused(), "15:00 Hour") << "the cursor stays on what is on";
  EXPECT_EQ(leftEdge(), march(14, 25));
  Clock::advance(9h);
  // After hours untouched, the present is at most 90 minutes from the left edge.
  EXPECT_GE(leftEdge().addSecs(90 * 60), Clock::now());

  Clock::set(march(9, 30, 1)); // the device has slept
  // This key only brings the grid back to the present. The cursor stays in the first row, or it
  // would be on a half hour.
  EXPECT_EQ(window.press("Down"), "09:00 Hour");
  EXPECT_EQ(leftEdge(), march(9, 15, 1));
}

TEST_F(Grid, TheCursorIsAlwaysInView) {
  grid.setViewSize({990, 540});
  open("first");
  Perf::setComfort(true);
  // A fixed seed, so that a failing step comes up again in the next run.
  std::mt19937 dice(8);
  // Right is there twice, so the cursor drifts into later hours.
  const int keys[] = {Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right, Qt::Key_Right};
  gate.resolve();
  for (int step = 0; step < 3000; ++step) {
    if (dice() % 60 == 0) grid.jump(EpgGrid::Jump(dice() % 3));
    // One to twenty channels, never none, as an empty grid has nothing to select.
    if (dice() % 60 == 0) grid.setChannels(channels.mid(dice() % 20, 1 + dice() % 20));
    grid.move(keys[dice() % std::size(keys)]);
    // Only now and then, so the check also meets the grid before its delayed work is done.
    if (dice() % 4 == 0) Clock::advance(150ms);
    // Over blocks and channel names together exactly one is selected and not spare, whatever was
    // just loaded, jumped to or removed.
    ASSERT_EQ(countOf(grid.blocks(), "selected") + countOf(grid.channelRows(), "selected"), 1)
        << step;
  }
}
