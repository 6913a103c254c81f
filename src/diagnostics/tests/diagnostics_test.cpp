/*
 * Drives consent, telemetry, the watchdog and the frame counts through their public calls, and
 * checks what reaches a test backend or stands in the journal. The fixture points the program at
 * that backend and opens the store. Tests that expect records answer the consent question first,
 * and the answer itself raises an event, which the expected counts include. The clock is frozen
 * where passing time would disturb a result.
 */
#include "backend/backend.h"
#include "base/app_log.h"
#include "base/endpoints.h"
#include "base/files.h"
#include "diagnostics/diag_consent.h"
#include "diagnostics/freeze_watchdog.h"
#include "diagnostics/jank.h"
#include "diagnostics/slow_machine.h"
#include "diagnostics/telemetry.h"
#include "diagnostics/usage_metrics.h"
#include "peers/peers.h"
#include "store/store.h"
#include "support/testing.h"

#include <QFile>
#include <QThread>

using testing::HasSubstr;

namespace {

struct Diagnostics : testing::Test {
  Diagnostics() {
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
    wait(Store::get().init());
    Telemetry::setDevice("device");
  }
  /// What has reached `path`. A request that is made last, and answered, has waited for the others
  /// to leave; `count` of them are then awaited.
  std::vector<Json> sent(const QString& path, int count) {
    EXPECT_TRUE(wait(Http::send(Backend::request("/health", 30s))));
    EXPECT_TRUE(waitUntil([&] { return peers.count(path) >= count; }, 90s)) << path;
    std::vector<Json> records;
    for (const auto& request : peers.requests(path)) records.push_back(*json::parse(request.body));
    EXPECT_EQ(records.size(), count) << path;
    // Fills up with nulls after a failed check, so that a test which indexes the result does not
    // read past its end.
    records.resize(count);
    return records;
  }
  // Built before the constructor's body runs, which needs its address.
  Peers peers;
};

} // namespace

TEST_F(Diagnostics, NothingLeavesUntilTheUserAgrees) {
  Clock::freeze(); // on a busy machine the last of so many requests would time out
  Telemetry::event("before_boot");
  DiagConsent::applyAtBoot();
  UsageMetrics::start("1+1", "device");
  // Ten events for each of 35 names stay below the cap per name, so only the outbox's limit of 300
  // acts.
  for (int i = 0; i < 350; ++i) Telemetry::event(u"held_%1"_qs.arg(i % 35));
  sent("/event", 0);
  sent("/metrics/usage", 0);

  DiagConsent::answer(true);
  // The 300 held and the "diag_consent_yes" after them; "before_boot" met a closed outbox and was
  // dropped.
  sent("/event", 301);
  EXPECT_EQ(sent("/metrics/usage", 1)[0]["start"], true);
}

TEST_F(Diagnostics, ARefusalDropsWhatWaitedAndHoldsAtTheNextStart) {
  DiagConsent::applyAtBoot();
  Telemetry::event("held");
  DiagConsent::choose(false);
  // Comes when the question is already settled, so the refusal must stand.
  DiagConsent::choose(true);
  DiagConsent::applyAtBoot();
  Telemetry::crash("boom", {}, "zone");
  EXPECT_FALSE(Telemetry::report("freeze", "long"));
  EXPECT_FALSE(DiagConsent::pending());
  // The one request is the health check that `sent` makes itself.
  sent("/backend/", 1);
}

TEST_F(Diagnostics, RecordsCarryNoCredentials) {
  DiagConsent::answer(true);
  const QString address = "http://h/live/anna/s3cret/1.ts";
  Telemetry::crumb(address);
  Telemetry::event("play_fail", {{"err", address}});
  // A cut at 2000 falls after 25 characters of the address, right behind "s3cret". Cutting before
  // masking would thus leave the name and the password in an incomplete address.
  Telemetry::crash(QString(1975, u'x') + address, address, "zone");
  Telemetry::report("play_fail", address, {{"nested", {address}}});
  sent("/event", 2);
  sent("/crash", 2);
  for (const auto& request : peers.requests()) EXPECT_FALSE(request.body.contains("anna"));
}

TEST_F(Diagnostics, RepeatsAndFloodsAreCapped) {
  DiagConsent::answer(true);
  for (int i = 0; i < 125; ++i) Telemetry::event("app_open");
  // 120 of the 125, and the consent event, which is counted under its own name.
  sent("/event", 121);

  // The second "boom" is a repeat and the third error is network noise, so one crash remains.
  for (const char* error : {"boom", "boom", "Connection refused"})
    Telemetry::crash(error, {}, "zone");
  EXPECT_TRUE(Telemetry::report("play_fail", "same"));
  EXPECT_FALSE(Telemetry::report("play_fail", "same"));
  // "same" was the first report; 2 to 8 fill the limit of eight, and 9 is refused.
  for (int i = 2; i <= 9; ++i)
    EXPECT_EQ(Telemetry::report("play_fail", QString::number(i)), i <= 8);
  sent("/crash", 9);
}

TEST_F(Diagnostics, TheJournalIsSentOnceOnRequest) {
  // Both events get this reply, yet only one journal may follow.
  peers.setFault("/event", {.body = R"({"send_log":true})"});
  DiagConsent::answer(true);
  Telemetry::event("second");
  EXPECT_THAT(sent("/crash", 1)[0]["journal"].dump(), HasSubstr("diag_consent_yes"));
}

TEST_F(Diagnostics, ADeathInTheForegroundIsReportedAtTheNextStart) {
  Store::get().preferences().setText("tavlo_watchdog_v1",
                                     R"({"alive":true,"sid":"dead","crumbs":["a","b"]})");
  ASSERT_TRUE(Files::writeAtomic(Paths::data("logs/freeze_marker.json"),
                                 R"({"since":1000,"seen":8000,"screen":"live"})"));
  DiagConsent::answer(true);
  // This crumb already overwrites the marker; the report must still carry the trail of the dead
  // run.
  Telemetry::crumb("before the check");
  Telemetry::watchdogStart();

  Json report = sent("/crash", 1)[0];
  EXPECT_EQ(report["session"], "dead");
  EXPECT_EQ(report["stack"], "breadcrumbs: a → b");
  // The marker has no "ts", hence the "?", and 8000 less 1000 ms are the 7 s.
  EXPECT_THAT(report["message"].get<std::string>(),
              HasSubstr(R"(? min before this launch. UI was FROZEN for ~7s on "live")"));
  EXPECT_EQ(Store::get().preferences().json("tavlo_watchdog_v1")["alive"], true);
  Telemetry::cleanExit();
  // Coming to the foreground after the exit must not mark the run as alive again.
  Telemetry::lifecycle(true);
  EXPECT_EQ(Store::get().preferences().json("tavlo_watchdog_v1")["alive"], false);
}

TEST_F(Diagnostics, TheWatchdogReportsABlockedInterfaceThread) {
  DiagConsent::answer(true);
  FreezeWatchdog::start();
  Telemetry::setScreen("live");

  // This thread takes no event for six seconds of the clock; the watchdog's own goes on.
  Clock::skip(6s);
  const QString marker = Paths::data("logs/freeze_marker.json");
  // Sleeps without serving events, since a tick of this thread would have the marker deleted
  // before it is seen.
  for (int tries = 0; !QFile::exists(marker) && tries < 3000; ++tries) QThread::msleep(10);
  EXPECT_THAT(Files::read(marker).valueOr({}).toStdString(), HasSubstr(R"("screen":"live")"));

  // Waiting here lets the late tick run. It finds a gap of at least 6 s, which less one beat is
  // above the 4 s that a report needs.
  EXPECT_EQ(sent("/crash", 1)[0]["kind"], "freeze");
  EXPECT_TRUE(waitUntil([&] { return !QFile::exists(marker); }));
}

TEST_F(Diagnostics, SlowFramesAreCountedByScreenAndSentWhenThePlayerCloses) {
  Telemetry::setScreen("live");
  // One frame short of the 60 that a flush asks for, so "live" is missing from the event.
  for (int i = 0; i < 59; ++i) Jank::count({200ms, 0ms, 0ms});
  const auto pop = Telemetry::pushScreen("player");
  // Exactly on the limits, which still counts as quick; only the next two frames add to the slow
  // counts.
  for (int i = 0; i < 58; ++i) Jank::count({32ms, 16ms, 16ms});
  Jank::count({33ms, 17ms, 0ms});
  Jank::count({101ms, 0ms, 17ms});
  // Frames are counted before the answer too; consent matters only when they are flushed.
  DiagConsent::answer(true);
  pop();
  EXPECT_EQ(Telemetry::screen(), "live");
  EXPECT_THAT(AppLog::dump(1).toStdString(), HasSubstr(R"({"player":[60,2,1,1,1]})"));
}

TEST_F(Diagnostics, TheSectionIsTheScreenAgainInWhateverOrderThoseAboveItClose) {
  Telemetry::setScreen("live");
  const auto closePlayer = Telemetry::pushScreen("player");
  const auto closeFilm = Telemetry::pushScreen("fiche_vod");
  closePlayer();
  EXPECT_EQ(Telemetry::screen(), "fiche_vod");
  closeFilm();
  EXPECT_EQ(Telemetry::screen(), "live");
}

TEST(SlowMachine, ProvesItselfInThreeMinutesOfUse) {
  Clock::freeze();
  SlowMachine machine;
  const auto uses = [&](Millis slowest) { // a minute in which every third frame is quick
    bool isTooSlow = false;
    // The first frame starts the minute and the last, 60 s later, ends it. 80 of the 121 frames
    // are slow at 150 ms, which is more than half.
    for (int i = 0; i <= 120; ++i) {
      Clock::advance(500ms);
      isTooSlow |= machine.count(i % 3 == 0 ? 16ms : slowest);
    }
    return isTooSlow;
  };
  // Each call returns false, so all five minutes run. The quick third one breaks the row, and two
  // slow ones stand at the end.
  EXPECT_FALSE(uses(150ms) || uses(150ms) || uses(40ms) || uses(150ms) || uses(150ms));
  // An hour without frames neither adds to the row nor breaks it, so the next slow minute is the
  // third.
  Clock::advance(1h); // nobody is there
  EXPECT_TRUE(uses(150ms));
}

TEST_F(Diagnostics, UsageIsCountedInWholeSecondsWhileAllowed) {
  Clock::freeze();
  DiagConsent::answer(true);
  sent("/metrics/usage", 1);
  Clock::advance(2500ms);
  UsageMetrics::tick();
  // Only half a second is left over for this call, and no further record is expected.
  UsageMetrics::tick();
  EXPECT_EQ(sent("/metrics/usage", 2)[1]["session_s"], 2);
  DiagConsent::answer(false);
  Clock::advance(10min);
  sent("/metrics/usage", 2);
}

TEST_F(Diagnostics, FirstPlayAndScreenOpensAreToldOnce) {
  Clock::freeze();
  SetupFunnel::markSetup();
  Clock::advance(90'500ms);
  SetupFunnel::playbackStarted("live");
  // Must add no line, as the check reads the last one; 90.5 s are told as 90.
  SetupFunnel::playbackStarted("vod");
  EXPECT_THAT(AppLog::dump(1).toStdString(), HasSubstr("first_play {kind: live, s: 90}"));

  EXPECT_TRUE(ScreenOpens::record("player", "live"));
  EXPECT_FALSE(ScreenOpens::record("player", "live"));
  // After ten minutes the same opening counts again.
  Clock::advance(10min);
  EXPECT_TRUE(ScreenOpens::record("player", "live"));
}
