/*
 * Checks the catch-up list and the replay of what has ended. The first test asks Catchup::rowsOf()
 * directly; the others use peers that stand for a panel or a portal, and all but the last open the
 * page with openCatchup() and work it with keys. What would be played ends up in the fixture's
 * list of requests. Answers come in their own time, so tests wait for a text, a request or a
 * playback before they go on.
 */
#include "guide/catchup/catchup.h"
#include "guide/guide_pages.h"
#include "guide/tests/fixture.h"
#include "guide/xmltv/guide_refresh.h"
#include "ui/testing/test_window.h"

using testing::ElementsAre;

namespace {

struct CatchupTest : GuideTest {
  CatchupTest() {
    addGuidePages(Pages::get());
    window.openQml("Page {}");
  }
  static EpgProgram hourFrom(const QDateTime& start, bool archive = false) {
    return {.start = start, .end = start.addSecs(3600), .archive = archive};
  }
  // Only the first row of a day names it. The others have an empty day, whose leading blank is
  // trimmed off.
  static QStringList listed(const QList<EpgProgram>& programs, int days) {
    QStringList lines;
    for (const CatchupRow& row : Catchup::rowsOf(programs, days))
      lines << (row.day + u' ' + row.times).trimmed();
    return lines;
  }

  TestWindow window;
};

} // namespace

// At 14:20, seven days back is 14:20 on 24 February. The start decides: 14:19 is a minute too
// early though it ended later, 15:00 is in. What is still running is left out, and so is what has
// no start.
TEST_F(CatchupTest, ListsWhatHasEndedWithinTheArchiveByDay) {
  QList programs{hourFrom(march(14, 19, -7)), hourFrom(march(15, 0, -7)),
                 hourFrom(march(23, 30, -1)), hourFrom(march(0, 30)),
                 hourFrom(march(9)),          hourFrom(march(14), true),
                 EpgProgram{.end = march(9)}};
  EXPECT_THAT(listed(programs, 0),
              ElementsAre("TODAY 09:00 – 10:00", "00:30 – 01:30", "YESTERDAY 23:30 – 00:30",
                          "TUE 24 FEB 15:00 – 16:00"));
  // Three days leave out 24 February.
  EXPECT_EQ(listed(programs, 3).size(), 3);
  // As soon as one ended programme is marked as archived, the marks are believed and unmarked ones
  // go. The mark on the running 14:00 programme did not have that effect.
  programs[3].archive = true;
  EXPECT_THAT(listed(programs, 3), ElementsAre("TODAY 00:30 – 01:30"));
}

TEST_F(CatchupTest, PlaysAPanelsProgrammeLikeAFilm) {
  add(peers.panel());
  detach(openCatchup(channel(0)));
  ASSERT_TRUE(window.waitFor("TODAY"));
  EXPECT_TRUE(window.sees("last 7 days"));
  EXPECT_EQ(window.focused(), "Back");

  // press() gives the label that has the focus afterwards, here the title of the programme that OK
  // then plays.
  const QString title = window.press("Down Down");
  window.press("OK");
  ASSERT_TRUE(waitUntil([&] { return played.size() == 1; }));
  EXPECT_EQ(played[0].title, "FR| Solenne HD · " + title);
  EXPECT_TRUE(played[0].url.contains("/timeshift/"));
  EXPECT_FALSE(played[0].item);
}

// The page is opened before the guide file exists and first says that there is nothing. It has to
// fill by itself when the refresh is done, without being opened again.
TEST_F(CatchupTest, AnExternalGuideServesAPanelThatHasNoneAsSoonAsItComes) {
  const Source panel = add(peers.panel());
  peers.setFault("get_simple_data_table", {.body = R"({"epg_listings":[]})"});
  ASSERT_TRUE(store.guideAddresses().set(panel.id, peers.guideUrl()));
  detach(openCatchup(channel(0)));
  ASSERT_TRUE(window.waitFor("No catch-up programs"));
  ASSERT_TRUE(wait(GuideRefresh::run(panel, {})));
  ASSERT_TRUE(window.waitFor("TODAY"));
  window.press("Down OK");
  EXPECT_TRUE(waitUntil([&] { return played.size() == 1; }));
}

TEST_F(CatchupTest, WaitsForAPortalAndSaysWhenItGivesNoAddress) {
  add(peers.portal());
  detach(openCatchup(channel(0)));
  ASSERT_TRUE(window.waitFor("TODAY"));
  peers.setFault("create_link", {.silent = true});
  // The second OK comes while the first request is still held back. It must not ask again, so one
  // request is counted after the link has come.
  window.press("Down OK Down OK");
  ASSERT_TRUE(waitUntil([&] { return peers.count("create_link") > 0; }));
  peers.clearFaults();
  ASSERT_TRUE(waitUntil([&] { return !played.empty(); }));
  EXPECT_EQ(peers.count("create_link"), 1);

  peers.setFault("create_link", {.status = 500});
  window.press("Down OK");
  EXPECT_TRUE(window.waitFor("No replay available for this program."));
  // Still the one from before: a failed link gives a message and no playback.
  EXPECT_EQ(played.size(), 1u);
}

TEST_F(CatchupTest, SaysThatThereIsNothingOnlyWhenTheSearchIsOver) {
  add(peers.panel());
  peers.setFault("get_simple_data_table", {.body = "{}", .delay = 10s});
  detach(openCatchup(channel(0)));
  // The request must have arrived first, or the missing text would only prove that the search had
  // not begun.
  ASSERT_TRUE(waitUntil([&] { return peers.count("get_simple_data_table") == 1; }));
  EXPECT_FALSE(window.sees("No catch-up programs"));
  Clock::advance(10s);
  EXPECT_TRUE(window.waitFor("No catch-up programs"));
}

TEST_F(CatchupTest, AReplayMakesRoomOnlyWhenThereIsSomethingToPlay) {
  add(peers.panel());
  Replay replay;
  int roomMade = 0;
  // Counts its calls and returns something to wait for, as play() awaits it.
  Replay::Options options{.makeRoom = [&] { return ++roomMade, delay(0ms); }};
  EpgProgram program = hourFrom(march(9));
  program.title = "News";

  EXPECT_FALSE(wait(replay.play(channel(2), program, options)));
  EXPECT_TRUE(window.waitFor("Replay is not available for this channel."));
  EXPECT_TRUE(wait(replay.play(channel(0), program, options)));
  // Nobody wants the replay any more, so it neither makes room nor plays. Only the call in between
  // did both, which is why both counts are one.
  options.wanted = [] { return false; };
  EXPECT_FALSE(wait(replay.play(channel(0), program, options)));

  EXPECT_EQ(roomMade, 1);
  ASSERT_EQ(played.size(), 1u);
  EXPECT_EQ(played[0].title, "Replay · News");
}
