/*
 * Follows downloads and recordings from the order on screen to the playback of the finished file,
 * with peers standing in for the provider. A journey moves a household in, starts the program and
 * then steers it by keys, while faults and connection limits set on the peers shape what the
 * provider does. Checks combine what the screen shows with the shared download list and the files
 * on disk. The simulated clock is frozen once the shell is up, so planned times come about only
 * when a journey moves it. The last journey also runs this test program a second time, as a
 * process that can be killed.
 */
#include "base/files.h"
#include "cards/open_title.h"
#include "downloads/downloads.h"
#include "downloads/rec_scheduler.h"
#include "guide/grid/program_sheet.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/moving_picture.h"
#include "media/episode_item.h"
#include "player/testing/watching.h"
#include "support/testing.h"

#include <QDir>
#include <QProcess>

namespace {

/// The program with one source.
struct Evening : Journey {
  Evening() : Journey({.size = {.films = 40, .series = 6}}) {}

  void begin(const Peers::Source& source) {
    moveIn({.sources = {sourceOf(source)}, .settings = {{"start_screen", "home"}}});
    start();
    EXPECT_TRUE(waitForPage("shell"));
    Clock::freeze(); // toasts and controls stay until the journey lets time run
  }
  // Returns before the title's page is up, because the opening is detached; callers wait for a
  // focus next. The catalog must hold at least one card of this kind.
  static void openFirst(MediaKind kind) {
    const FastClock running(50ms); // a portal's client pauses between its tries
    detach(openTitle(TitleRequest::of(wait(currentCatalog().catalogGroups(kind))->first())));
  }
  // One Back may only put the controls away, so up to three are tried. Without an open player it
  // presses nothing and returns true.
  [[nodiscard]] bool leavesPlayer() {
    for (int press = 0; press < 3 && openedPlayer(); ++press) this->press("Back");
    return !openedPlayer();
  }
  // Needs an open player. The controls are woken and a frame is drawn first, so that the button is
  // there to be chosen.
  bool usesControl(const QString& name) {
    openedPlayer()->session()->controls()->wake();
    frame();
    return choose(name);
  }
  bool records(const QString& limit) { return usesControl("Record") && choose(limit); }
};

// The front of the list, which must not be empty. After a season was ordered, that is its first
// episode.
const Download& newest() { return *Downloads::get().items().first(); }
// Asks the disk at each call and gives 0 while the file does not exist, so it can be polled from
// the start of a recording.
qint64 newestSize() { return QFileInfo(newest().filePath).size(); }
// True for an empty list as well, so callers first make sure that something was ordered.
bool allAreDone() {
  return std::ranges::all_of(Downloads::get().items(),
                             [](const Download* one) { return one->status == DlStatus::done; });
}

TEST(Downloads, AFilmIsDownloadedAndResumedWithTheProviderOff) {
  Evening tv;
  tv.begin(tv.peers.panel());
  tv.openFirst(MediaKind::vod);
  ASSERT_TRUE(tv.waitForFocus("Watch") && tv.choose("More") && tv.choose("Download"));
  ASSERT_TRUE(tv.waitFor("After install"));
  tv.picture("download-question");
  // Set before the OK that orders the film, so that the transfer hangs midway and the percentage
  // below can be seen.
  tv.peers.setFault("/movie/", {.stallAfter = 300'000});
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("View"));
  tv.picture("download-toast");
  EXPECT_TRUE(tv.press("Back").endsWith('%'));
  tv.peers.clearFaults();
  ASSERT_TRUE(tv.waitForFocus("Downloaded"));
  tv.press("Back");

  // Set only once the film is complete, as the playback below must do without the provider.
  tv.peers.setFault("", {.status = 503});
  ASSERT_TRUE(tv.choose("Watch") && runUntil(openedPlayer) && startsPlaying());
  EXPECT_GE(engineValue("track-list/count").toInt(), 5);
  onScreen().engine()->seek(70, true);
  ASSERT_TRUE(runUntil([] { return onScreen().position() >= 70; }) && tv.leavesPlayer());
  Pages::get().closeAbove();

  ASSERT_TRUE(tv.choose("Settings") && tv.choose("Downloads"));
  tv.picture("download-settings");
  ASSERT_TRUE(tv.choose("View my downloads") && tv.waitForFocus(newest().title));
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("player") && startsPlaying());
  // The film was left at 70 or later; 60 allows for a resume somewhat before that point, but not
  // for a start from zero.
  EXPECT_GE(onScreen().second(), 60);
}

TEST(Downloads, APortalsSeasonIsOrderedAndPlaysOnWithTheProviderOff) {
  Evening tv;
  tv.begin(tv.peers.portal());
  tv.openFirst(MediaKind::series);
  ASSERT_TRUE(tv.waitForFocus("Play S1E1"));
  ASSERT_TRUE(tv.choose("Episodes"));
  ASSERT_TRUE(tv.choose(tv.texts().filter("Download season").value(0)));
  ASSERT_TRUE(tv.waitForFocus("View"));
  tv.picture("download-season");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("downloads"));
  // Both names are read before the move, since newest() means another episode once this one has
  // left the front.
  const QString first = newest().title, shown = EpisodeItem::prettyTitle(first);
  ASSERT_TRUE(tv.waitFor("Offline"));
  tv.picture("download-list");
  EXPECT_EQ(tv.walk("Right Right"), "Delete > Move");
  // OK takes hold of the row, two Downs carry it from index 0 to 2, and the second OK puts it
  // down.
  tv.press("OK Down Down OK");
  EXPECT_EQ(Downloads::get().items().at(2)->title, first);
  ASSERT_TRUE(runUntil(allAreDone, 4));

  tv.peers.setFault("", {.silent = true});
  EXPECT_EQ(tv.press("Left Left"), shown);
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("player") && startsPlaying());
  // The next episode is asked for while the provider is silent, so S1E2 can only come from the
  // downloads.
  openedPlayer()->session()->ending().playNext(true);
  ASSERT_TRUE(runUntil([] { return onScreen().request().title.contains("S1E2"); }));
  ASSERT_TRUE(startsPlaying() && tv.leavesPlayer());
  EXPECT_TRUE(tv.waitForFocus(shown)) << tv.focused();
  // From index 2, two Ups pass the rows above and the third reaches the button over the list.
  ASSERT_EQ(tv.press("Right*2 Up*3"), "Delete finished downloads");
  tv.press("OK");
  tv.picture("download-empty");
  EXPECT_TRUE(tv.waitFor("No downloads"));
  EXPECT_EQ(tv.focused(), "Back");
}

TEST(Downloads, APlannedRecordingRunsWhileAnotherChannelIsWatched) {
  Evening tv;
  // One line for the viewer and one for the recording; set before the program starts.
  tv.peers.setConnectionLimit(Account::Good, 2);
  tv.begin(tv.peers.panel());
  const auto channels = firstCategory(MediaKind::live);
  const QDateTime start = Clock::now().addSecs(120);
  detach(futureProgramSheet(
      channels[0], {.title = "Pier Street", .start = start, .end = start.addSecs(120)}, {}));
  ASSERT_TRUE(tv.waitForFocus("Remind me"));
  tv.picture("recording-plan");
  ASSERT_TRUE(tv.choose("Record this program") && tv.waitFor("Recording scheduled"));
  // 20 of the 120 seconds are left, in which the other channel starts before the recording does.
  Clock::advance(100s);
  detach(openPlayer(requestToPlay(channels[1])));
  ASSERT_TRUE(tv.waitForPage("player") && startsPlaying());

  Clock::set(start);
  // The list stays empty until the recording begins, and newestSize() may not be called before
  // that.
  ASSERT_TRUE(runUntil([] { return !Downloads::get().items().isEmpty() && newestSize() > 0; }, 3));
  EXPECT_EQ(tv.peers.openStreams(), 2);
  Clock::set(start.addSecs(120));
  // The recording has given its line back, and the one stream left is the viewer's.
  ASSERT_TRUE(runUntil([&] { return allAreDone() && tv.peers.openStreams() == 1; }, 3));
  EXPECT_TRUE(pictureMoves(tv.window()));
  EXPECT_EQ(tv.peers.refusedStreams(Account::Good), 0);

  tv.peers.setConnectionLimit(Account::Good, 0); // the closed line counts for a real second yet
  ASSERT_TRUE(tv.records("1 hour") && tv.waitFor("auto-stops in 1h."));
  ASSERT_TRUE(runUntil([] { return newestSize() > 0; }));
  Clock::advance(5s);
  tv.picture("recording-badge");
  EXPECT_TRUE(tv.waitFor("REC · 1h"));
  ASSERT_TRUE(tv.usesControl("Stop") && tv.waitFor("Recording stopped"));
}

TEST(Downloads, OnOneLineTheViewerAndTheRecordingAreEachToldWhoHasIt) {
  Evening tv;
  tv.begin(tv.peers.panel(Account::OneConnection));
  // The account's details are fetched before anything plays.
  wait(currentCatalog().accountInfo());
  const auto channels = firstCategory(MediaKind::live);
  detach(openPlayer(requestToPlay(channels[0])));
  ASSERT_TRUE(tv.waitForPage("player") && startsPlaying());
  // The viewer holds the only line, so the recording is accepted but has to wait.
  ASSERT_TRUE(tv.records("30 minutes") && tv.waitFor("starts as soon as it stops"));
  tv.picture("recording-waits");
  ASSERT_TRUE(tv.leavesPlayer() && runUntil([] { return newestSize() > 0; }));

  detach(openPlayer(requestToPlay(channels[1])));
  ASSERT_TRUE(runUntil([&] { return tv.sees("“" + newest().title + "” is using"); }));
  // The viewer's attempt must not have cut off the recording that was there first.
  EXPECT_EQ(newest().status, DlStatus::downloading);
  tv.picture("recording-blocks");
  ASSERT_TRUE(tv.choose("Stop the recording") && startsPlaying());
  EXPECT_EQ(newest().status, DlStatus::done);
}

/// The earlier run of the journey below, which kills it.
TEST(Downloads, DISABLED_TheProcessThatRecords) {
  // The folder comes from the parent's environment and has to be set before the store is opened.
  Paths::redirect(qEnvironmentVariable("RECORDING_DATA"));
  wait(Store::get().init());
  Downloads::get().init();
  RecScheduler::instance().recordNow("xtream", firstCategory(MediaKind::live).first(), 0);
  // The process will be killed without warning, so what the store holds is written now.
  ASSERT_TRUE(wait(Store::get().flush()));
  // The condition never holds; it keeps the recording running. 280 seconds outlast the parent's
  // waits of 150, 60 and 60, which make 270.
  std::ignore = waitUntil([] { return false; }, 280s);
}

TEST(Downloads, ARecordingSurvivesTheProvidersRestartAndTheProgramsOwn) {
  Evening tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  QProcess earlier;
  // Set before the process starts, because it inherits the environment as it is at that moment.
  qputenv("RECORDING_DATA", Paths::data().toUtf8());
  qputenv("TMPDIR", Paths::cache().toUtf8()); // a killed process tidies nothing
  earlier.start(QCoreApplication::applicationFilePath(),
                {"--gtest_also_run_disabled_tests", "--gtest_filter=*TheProcessThatRecords"});
  // Gives 0 while the folder has no file, since value(0) then yields an empty entry.
  const auto size = [] {
    return QDir(downloadsFolder()).entryInfoList(QDir::Files).value(0).size();
  };
  const auto hasEnded = [&] { return earlier.state() == QProcess::NotRunning; };
  // The wait also ends when the process dies, and the second check turns that into a failure at
  // once.
  ASSERT_TRUE(waitUntil([&] { return size() > 200'000 || hasEnded(); }, 150s) && !hasEnded());

  // Requests are forgotten and the fault is set before the cut, so the two counted below are new
  // tries that met the 502.
  tv.peers.clearRequests();
  tv.peers.setFault("/live/", {.status = 502});
  tv.peers.cutLiveStreams(LiveEnd::Broken);
  ASSERT_TRUE(waitUntil([&] { return tv.peers.count("/live/") >= 2; }, 60s));
  // Measured while the provider still refuses, so growth beyond it proves that the recording went
  // on after the gap.
  const qint64 beforeTheGap = size();
  tv.peers.clearFaults();
  ASSERT_TRUE(waitUntil([&] { return size() > beforeTheGap + 200'000; }, 60s));
  earlier.kill();
  // Both processes use the same data folder, so the first must be gone before the program starts
  // here.
  ASSERT_TRUE(waitUntil(hasEnded));

  tv.peers.setFault("/live/", {.status = 502});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  Clock::freeze();
  Pages::get().push("downloads");
  ASSERT_TRUE(tv.waitFor("Incomplete · "));
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("player"));
  bool hasFinished = false;
  QObject::connect(&onScreen(), &Playback::finished, [&] { hasFinished = true; });
  ASSERT_TRUE(runUntil([&] { return onScreen().isOpened(); }));
  EXPECT_GT(engineValue("file-size").toLongLong(), beforeTheGap + 200'000);
  // A player that closes early ends the wait too, but only reaching the end of the file passes.
  EXPECT_TRUE(runUntil([&] { return hasFinished || !openedPlayer(); }));
  EXPECT_TRUE(hasFinished);
}

} // namespace
