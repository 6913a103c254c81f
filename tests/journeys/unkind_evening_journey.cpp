/*
 * Watches live channels on accounts that allow a single stream, and makes that line fail in
 * several ways: a dead channel, a cut, another viewer, a recording that wants it too. SetUp stops
 * the clock once the shell is there and picks a group, after which rows of the channel list stand
 * for channels. previews, shows and failsWith tell what has become of the stream. The tests run
 * once with a panel and once with a portal, whose refusals read differently.
 */
#include "base/app_log.h"
#include "downloads/downloads.h"
#include "downloads/rec_scheduler.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/moving_picture.h"
#include "live/live_tv.h"
#include "player/testing/watching.h"
#include "support/secret_search.h"
#include "support/testing.h"

namespace {

/// An evening of live television on an account with one line, whose links work once.
struct UnkindEvening : testing::TestWithParam<Account> {
  void SetUp() override {
    const auto typed = isPortal() ? tv.peers.portal() : tv.peers.panel(GetParam());
    tv.moveIn({.sources = {sourceOf(typed)}, .settings = {{"start_screen", "live"}}});
    tv.start();
    ASSERT_TRUE(tv.waitForPage("shell"));
    Clock::freeze();
    ASSERT_TRUE(listsChannels() && tv.choose("Généralistes") && listsChannels());
  }
  void TearDown() override {
    if (HasFailure()) std::cerr << AppLog::dump(80) << '\n';
  }

  static bool isPortal() { return GetParam() == Account::Portal; }
  static LiveTv& live() { return *Pages::get().root()->findChild<LiveTv*>(); }
  static MediaItem channel(int row) { return live().channels()->visible().at(row); }

  // With the clock stopped, what the list puts off happens when time is moved by hand. The frame
  // then brings it to the window.
  bool listsChannels() {
    const bool lists = runUntil([] { return !live().channels()->isLoading(); });
    Clock::advance(400ms);
    tv.frame();
    return lists;
  }
  static bool previews() {
    return runUntil([] { return live().preview()->showsVideo(); });
  }
  // The name alone could stand over a frozen picture, and a moving picture could be the channel
  // before, so both are checked.
  bool shows(int row) {
    return runUntil(openedPlayer) && startsPlaying(channel(row).name) && pictureMoves(tv.window());
  }
  bool failsWith(const QString& title) {
    return runUntil([] { return openedPlayer() && onScreen().hasFailed(); }) && tv.waitFor(title) &&
           tv.waitForFocus("Try again");
  }

  Journey tv{{.size = {.films = 1, .series = 1}}};
};

TEST_P(UnkindEvening, PreviewsZapsPastADeadChannelAndComesBackFromACut) {
  // Rows count from 0 and the viewer's numbers from 1: the dead channel is row 3, met by zapping
  // down from row 2 and again by typing 4.
  tv.peers.setFault(u"/%1."_qs.arg(tv.peers.household().channels[3].id), {.status = 404});
  ASSERT_TRUE(previews());
  tv.press("Down");
  ASSERT_TRUE(previews());
  tv.press("OK");
  ASSERT_TRUE(shows(1));
  tv.press("Down");
  ASSERT_TRUE(shows(2));

  tv.press("Down");
  ASSERT_TRUE(failsWith("This channel is off the air"));
  tv.picture("unkind-dead-channel");
  tv.press("Down");
  ASSERT_TRUE(shows(4));
  tv.press("4 OK");
  ASSERT_TRUE(failsWith("This channel is off the air"));
  tv.press("1 OK");
  ASSERT_TRUE(shows(0));

  tv.peers.cutLiveStreams();
  ASSERT_TRUE(tv.waitFor("Reconnecting…"));
  ASSERT_TRUE(runUntil([] { return !onScreen().isReconnecting(); }) && shows(0));
  tv.press("K");
  ASSERT_TRUE(waitUntil([] { return !onScreen().engine()->isPlaying(); }));
  EXPECT_FALSE(pictureMoves(tv.window(), 1500ms));

  tv.press("Back");
  ASSERT_TRUE(previews());
  // Some refusals are accepted, as the old stream may still hold the line when the next one asks.
  // The limit catches a program that retries without pause.
  EXPECT_LE(tv.peers.refusedStreams(GetParam()), 8) << "it is hammered";
  EXPECT_THAT(findSecrets({Login::of(Account::OneConnection).password, tv.peers.portal().mac}),
              testing::IsEmpty());
}

TEST_P(UnkindEvening, AnotherTelevisionOnTheLineIsNamedAsTheCause) {
  tv.peers.occupyLine(GetParam());
  ASSERT_TRUE(runUntil([] { return live().preview()->hasFailed(); }));
  tv.press("OK");
  ASSERT_TRUE(
      failsWith(isPortal() ? "Your provider refused access" : "Subscription already in use"));
  tv.peers.freeLines(GetParam());
  // failsWith has made sure that Try again has the focus, so OK repeats the attempt on the freed
  // line.
  tv.press("OK");
  EXPECT_TRUE(shows(0));
}

/// Its message goes as soon as it is no longer true, and no preview takes the line first.
TEST_P(UnkindEvening, ARecordingThatWaitsBeginsWhenTheViewerLeaves) {
  tv.press("OK");
  ASSERT_TRUE(shows(0));
  // Another channel than the one playing, so the recording needs the line for itself and has to
  // wait.
  RecScheduler::instance().recordNow(currentCatalog().source().id, channel(1), 30);
  const auto waits = [&] { return tv.sees("the recording starts as soon as it stops"); };
  ASSERT_TRUE(runUntil(waits));
  tv.press("Back");
  const auto isRecording = [] { return Downloads::get().items().first()->received > 0; };
  // Waits for whichever gets the line first, recording or preview. The expectation after it fails
  // if the preview was quicker, where a plain wait for the recording could hide that.
  ASSERT_TRUE(runUntil([&] { return isRecording() || live().preview()->showsVideo(); }));
  EXPECT_TRUE(isRecording());
  EXPECT_TRUE(runUntil([&] { return !waits(); }));
}

INSTANTIATE_TEST_SUITE_P(On, UnkindEvening,
                         testing::Values(Account::OneConnection, Account::Portal),
                         [](const auto& info) { return info.index == 0 ? "panel" : "portal"; });

} // namespace
