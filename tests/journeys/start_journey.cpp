/*
 * Checks the edges of a run: the first start, a source that doesn't answer, a start after a kill,
 * the end of the program, and the return after hours away. The tests hold the clock still and move
 * it by hand, so limits of time can be met to the second. What happened is read from outside the
 * pages as well: from the requests that the peers received, the log, and a second store opened on
 * the same folder.
 */
#include "base/app_log.h"
#include "base/files.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/theme/palette.h"

#include <QFile>
#include <csignal>

TEST(Start, TheFirstOneAsksAboutDiagnosticsBeforeAnythingIsSent) {
  Journey tv;
  Clock::freeze(); // what the program asks its server later doesn't come before the answer
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Accept"));
  tv.picture("consent");
  // BACK leaves the focus on "Accept": the question can't be dismissed without an answer.
  EXPECT_EQ(tv.walk("Back Right Left"), "Accept > Decline > Accept");
  // Before the answer the backend may see only the question for the latest version, which tells
  // the platform and nothing else.
  for (const ServedRequest& request : tv.peers.requests("/backend"))
    EXPECT_EQ(request.target, "/backend/app/version?platform=windows");

  tv.press("OK");
  // The answer releases what was held back.
  EXPECT_TRUE(runUntil([&] { return tv.peers.count("/metrics/usage") == 1; }));
  EXPECT_TRUE(runUntil([&] { return tv.peers.count("/event") >= 2; }));
  EXPECT_NE(Pages::get().root()->name(), "consent");
}

TEST(Start, TheSplashWaitsForTheSourceButNotForEver) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  // The panel takes the request and never answers, so only the splash's own limit can end it.
  tv.peers.setFault("player_api", {.silent = true});
  Clock::freeze();
  tv.start(Journey::Splash::Watch);
  // The first frame has to be there before the clock moves, or the seconds below would pass before
  // the splash is shown.
  ASSERT_TRUE(waitUntil([&] { return AppLog::dump(50).contains("first frame"); }));
  settle();

  Clock::advance(7s);
  tv.picture("splash");
  EXPECT_TRUE(tv.showsSplash());
  // After 7 s the splash still stands, and the eighth second ends it. The clock was frozen before
  // the start, so no real time adds to this.
  Clock::advance(1s);
  EXPECT_TRUE(waitUntil([&] { return !tv.showsSplash(); }));
  EXPECT_TRUE(AppLog::dump(50).contains("ok: false, type: xtream"));
}

TEST(Start, AfterAKillItHasWhatWasSavedAndTellsOfTheDeath) {
  Journey tv;
  // Consent is given beforehand, so that the report of the death may be sent at all.
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .settings = {{"diag_consent", "yes"}, {"telemetry", true}}});
  // "saved" stands before "kill", so the new palette is on the disk when the earlier run dies
  // without a chance to clean up.
  ASSERT_TRUE(tv.earlierRun({"choose=Settings", "Down", "Right", "choose=ocean", "saved", "kill"}));
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  EXPECT_EQ(Store::get().display().look().palette, "ocean");
  // Exactly one report: a death is told once.
  ASSERT_TRUE(waitUntil([&] { return tv.peers.count("/crash") == 1; }));
  EXPECT_TRUE(tv.peers.requests("/crash")[0].body.contains("native-kill"));
}

TEST(Start, SourcesThatCannotBeOpenedAreNotPassedOverInSilence) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  ASSERT_TRUE(QFile::remove(Paths::data("vault/key")));
  // The backup goes too, so that the key can't come back from it. It may not exist, so the result
  // isn't checked, unlike that of the key itself.
  QFile::remove(Paths::data("vault/key.bak"));
  tv.start();
  ASSERT_TRUE(tv.waitForPage("first_source"));
  EXPECT_TRUE(tv.waitFor("Your saved sources can't be read: their file is damaged"));
  tv.picture("locked-sources");
}

TEST(Close, TheLastSecondsOfUseAreReported) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .settings = {{"diag_consent", "yes"}, {"telemetry", true}}});
  tv.start();
  Clock::freeze();
  Clock::advance(5s);
  ASSERT_TRUE(tv.close());
  // The last report is the one sent on closing; "start":false tells it from the one at the start.
  EXPECT_TRUE(tv.peers.requests("/metrics/usage").back().body.contains(R"("start":false)"));
}

TEST(Close, EverythingIsOnTheDiskWhenTheProcessEnds) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  Clock::freeze(); // no delayed save may help
  Store::get().settings().set("last_section", "sports");
  ASSERT_TRUE(tv.close());
  EXPECT_FALSE(tv.window().isVisible());

  // A second store reads the folder afresh. Asking Store::get() would only show what is in memory.
  Store next(Paths::data());
  wait(next.init());
  EXPECT_EQ(next.settings().get(setting::lastSection), "sports");
  // The mark must be taken back on a proper close; if it stayed true, the next start would take
  // this end for a death.
  EXPECT_EQ(next.preferences().json("tavlo_watchdog_v1")["alive"], false);
  EXPECT_TRUE(Files::read(Paths::data("logs/session.log"))->contains("clean exit"));
}

TEST(Close, TheEndOfTheSessionIsNoDeath) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  // Such a playlist has the login of a source in its address, so one left behind by a crash must
  // be gone after the next start.
  const QString leftByACrash = Paths::data("other_player.m3u8");
  ASSERT_TRUE(Files::writeAtomic(leftByACrash, "http://host/user/password/1.ts"));
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  EXPECT_FALSE(QFile::exists(leftByACrash));
  // Goes to the test's own process. Without a handler in the program it would end the whole test
  // here, so reaching the next line already proves something.
  std::raise(SIGTERM);
  EXPECT_TRUE(waitUntil([] { return AppLog::dump(20).contains("clean exit"); }));
}

TEST(ComingBack, AfterFourHoursAwayItAsksWhoIsWatchingAndFollowsTheHour) {
  Journey tv;
  // Noon is chosen for the light theme: 3 h 59 min later it is 15:59 and still light, and another
  // 4 h 2 min make it 20:01 and dark.
  Clock::set({Clock::now().date(), {12, 0}});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Anna"), profileNamed("Ben")},
             .asksWhoIsWatching = true,
             .settings = {{"ui_mode", "auto"}}});
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Anna") && tv.choose("Anna") && tv.waitForPage("shell"));
  ASSERT_TRUE(tv.choose("Settings"));
  // Minimises the window, moves the clock and restores it, so the program notices the time only on
  // its return.
  const auto awayFor = [&](Millis span) {
    tv.window().setWindowStates(Qt::WindowMinimized);
    Clock::set(Clock::now().addMSecs(span.count()));
    tv.window().setWindowStates(Qt::WindowNoState);
    settle();
  };

  // One minute short of four hours: the pages stay as they were, settings included.
  awayFor(3h + 59min);
  EXPECT_EQ(Pages::get().names().join(' '), "shell settings");
  EXPECT_TRUE(C::isLight());
  // The time away starts anew with each absence; this one alone is over four hours.
  awayFor(4h + 2min);
  EXPECT_EQ(Pages::get().names().join(' '), "profile_select");
  EXPECT_FALSE(C::isLight());
}
