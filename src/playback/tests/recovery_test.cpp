/*
 * Runs the rules that decide what happens when a stream ends, stalls or never begins, against a
 * frozen clock that the tests push forward by hand. The fixtures for live streams and films hand
 * the recovery object callbacks that write each request down with its second, and a test compares
 * that list with the expected one. The judge is fed a series of reports instead, and its verdict
 * on each says why the stream ended and how long to rest, which the helpers then let pass on the
 * clock. Since accounts, journal and source store are reached through shared objects, tests give
 * their accounts distinct keys and call the store's init before they add a source.
 */
#include "base/app_log.h"
#include "peers/peers.h"
#include "playback/recovery/live_stream_recovery.h"
#include "playback/recovery/network_wait.h"
#include "playback/recovery/stream_judge.h"
#include "playback/recovery/vod_buffer_recovery.h"
#include "sources/lines/provider_lines.h"
#include "store/store.h"
#include "support/testing.h"

using testing::ElementsAre;

namespace {

// Gives the callbacks a ready result where a coroutine is expected. The value is taken by copy, so
// it lives in the coroutine itself and not with the caller.
template <class T> QCoro::Task<T> answer(T value) { co_return value; }

/// Notes what a recovery asks for, and at which second.
struct RecoveryTest : testing::Test {
  // The freeze has to come before the reading. From then on the seconds in the notes depend on
  // what the tests advance, so they can be compared exactly.
  RecoveryTest() {
    Clock::freeze();
    began = Clock::steady();
  }

  // Milliseconds are divided as a double, so 600 ms reads "0.6" and 1000 ms reads "1" in the
  // expected lists.
  void note(const QString& what) {
    asked << u"%1 at %2"_qs.arg(what).arg(double((Clock::steady() - began).count()) / 1000);
  }

  QStringList asked;
  Millis began{};
};

struct LiveRecoveryTest : RecoveryTest {
  // Ten seconds outlast the longest wait expected here, which is 4 s, so a reconnect that is due
  // has been noted before the next end.
  void endAndWait() {
    live.streamEnded();
    Clock::advance(10s);
  }

  // The callbacks read both flags at the moment they are called, so a test can change them between
  // two stops. They are declared before the recovery and thus outlive it.
  bool standsStill = true;
  bool isPaused = true;
  LiveStreamRecovery live{{
      .canRecover = [] { return true; },
      .onReconnect = [this](int attempt) { note(u"reconnect %1"_qs.arg(attempt)); },
      .onExhausted = [this] { note("exhausted"); },
      .canResumePause = [this] { return standsStill; },
      .resumePause =
          [this] {
            note("resume");
            return answer(isPaused);
          },
  }};
};

// The ends come at 0, 10, 20 and 30 s. The waits of 1, 2 and 4 s give 1, 12 and 24, while the
// fourth end is answered at once, at 30. Neither cancel nor the start of new playback may reset
// the count.
TEST_F(LiveRecoveryTest, WaitsLongerEachTimeAndGivesUpAtTheFourthEnd) {
  for (int end = 0; end < 4; ++end) {
    endAndWait();
    live.cancel(); // as every reopen does
    // Positions 0 to 29 make 29 good seconds, one short of the thirty that would make the recovery
    // forget its attempts.
    live.progress(0);
    live.progress(29);
  }
  EXPECT_THAT(asked, ElementsAre("reconnect 1 at 1", "reconnect 2 at 12", "reconnect 3 at 24",
                                 "exhausted at 30"));
}

TEST_F(LiveRecoveryTest, ForgetsAfterThirtyGoodSecondsOfAClockThatRestarted) {
  endAndWait();
  // The position falls from 500 to 2, so the good seconds are counted from 2 and reach thirty at
  // 32. The end at 10 s is therefore attempt 1 again, after the short wait of 1 s.
  for (const double position : {500, 2, 32}) live.progress(position);
  endAndWait();
  EXPECT_THAT(asked, ElementsAre("reconnect 1 at 1", "reconnect 1 at 11"));
}

// The first stop gets a resume at 0.6 and, as the engine still reports a pause, a reconnect 2 s
// later. The stop at 10 s gets no second resume and goes straight to attempt 2, due at 12.
TEST_F(LiveRecoveryTest, LiftsTheEnginesPauseOnceBeforeItReconnects) {
  live.stoppedUnexpectedly();
  Clock::advance(10s);
  live.stoppedUnexpectedly();
  Clock::advance(10s);
  EXPECT_THAT(asked, ElementsAre("resume at 0.6", "reconnect 1 at 2.6", "reconnect 2 at 12"));
}

TEST_F(LiveRecoveryTest, LeavesAnEngineAloneThatWaitsForItsCacheOrPlaysAgain) {
  // With this answer the resume at 0.6 is followed by no reconnect. At the second stop the engine
  // no longer stands still, so not even a resume is asked for.
  isPaused = false;
  live.stoppedUnexpectedly();
  Clock::advance(10s);
  live.stoppedUnexpectedly();
  standsStill = false;
  Clock::advance(10s);
  EXPECT_THAT(asked, ElementsAre("resume at 0.6"));
}

struct JudgeTest : RecoveryTest {
  /// The stream begins, brings what it brings, and is taken up as the verdict says.
  static StreamJudge::Verdict tell(StreamJudge& judge, const StreamReport& report) {
    // The stream's life has to pass on the clock before its end is judged, because the judge is
    // told of the end and not of the beginning.
    Clock::advance(report.lasted);
    const auto verdict = wait(judge.judge(report));
    // After a Rival verdict the clock stays where it is, so a test that wants that rest to pass
    // must advance it itself.
    if (verdict.why != StreamEnd::Rival) Clock::advance(verdict.rest);
    return verdict;
  }
  // Earlier verdicts are dropped, but their reports still count, since the judge remembers them.
  static StreamEnd lastOf(StreamJudge& judge, const std::vector<StreamReport>& reports) {
    StreamEnd why{};
    for (const StreamReport& report : reports) why = tell(judge, report).why;
    return why;
  }
  /// `panel` answers for the account.
  static LineAccount subscribe(const Peers& peers, Account to) {
    const auto panel = peers.panel(to);
    const Source source{
        .id = panel.user, .url = panel.url, .user = panel.user, .pass = panel.password};
    Store::get().sources().add(source);
    return LineAccount::of(source);
  }
};

// For 180 known seconds the limit lies between 89 and 89.9, just under the half. For 5400 it lies
// between 119 and 121, far below the half of 2700, so long titles have a ceiling. With no known
// length it lies between 14 and 16.
TEST(StreamJudge, AClipIsLessThanHalfAsLongAsItsTitleSoFarAsThatIsKnown) {
  const struct {
    double seconds, known;
    bool isClip;
  } cases[] = {{14, 0, true},      {16, 0, false},  {16, 60, false}, // told in whole minutes
               {89.9, 180, false}, {89, 180, true}, {119, 5400, true}, {121, 5400, false}};
  for (const auto& [seconds, known, isClip] : cases)
    EXPECT_EQ(StreamJudge::isClip(seconds, known), isClip) << seconds << " of " << known;
}

TEST_F(JudgeTest, ARivalCutsAtOnceAndAServerAtItsOwnPace) {
  using enum StreamEnd;
  // Rows are best read in pairs that differ in one respect. Two ends with status 403 are a Rival
  // if the second comes after 9 s, but a Habit if it comes after a minute. Only the verdict on the
  // last report of a row is checked.
  const struct {
    const char* what;
    std::vector<StreamReport> ends;
    StreamEnd last;
    LineUse use = LineUse::Viewer;
  } cases[]{
      {"a hiccup", {{9 << 20, 1h}}, Hiccup},
      {"another screen", {{9 << 20, 1h}, {80'000, 100ms}, {700'000, 2s}}, Rival},
      {"one that was there before", {{80'000, 100ms}, {90'000, 1s}, {70'000, 1s}}, Rival},
      {"one that rests first", {{9 << 20, 1h}, {400'000, 2s}, {900'000, 3s}}, Rival},
      {"one that takes over a film", {{9 << 20, 1h}, {400'000, 1s}, {400'000, 1s}}, Rival},
      {"another screen beside a stream in pieces", {{1, 1min, 403}, {1, 9s, 403}}, Rival},
      {"links to pieces that hold for a while", {{1, 1min, 403}, {1, 1min, 403}}, Habit},
      {"hiccups of a minute", {{9 << 20, 1h}, {9 << 20, 1min}, {80'000, 1s}}, Hiccup},
      {"a server that closes every 12 s", {{5 << 20, 12s}, {6 << 20, 12s}, {5 << 20, 12s}}, Habit},
      {"a film by 5 to 8 s", {{5 << 20, 5s}, {9 << 20, 8s}, {6 << 20, 6s}, {5 << 20, 5s}}, Habit},
      {"a film by the megabyte", {{1 << 20, 80ms}, {1 << 20, 1s}, {1 << 20, 90ms}}, Habit},
      {"a channel that is off the air now",
       {{9 << 20, 1h, 0, true}, {600'000, 200ms, 0, true}, {600'000, 90ms, 0, true}},
       Habit},
      {"a preview beside another screen", {{9 << 20, 20s}, {80'000, 1s}}, Rival, LineUse::Preview},
      {"a download beside one", {{80'000, 300ms}, {900'000, 2s}}, Rival, LineUse::Download},
      {"two previews that end", {{80'000, 5s}, {80'000, 9s}}, Habit, LineUse::Preview}};
  for (const auto& [what, ends, last, use] : cases) {
    SCOPED_TRACE(what);
    // The row's title serves as the account key, so a line marked as taken by one row can't colour
    // the next.
    StreamJudge judge({.account = {what}, .use = use});
    EXPECT_EQ(lastOf(judge, ends), last);
    EXPECT_EQ(ProviderLines::get().isTaken({what}), last == Rival);
    // A reset drops the history: the same short end that completes a Rival series above is a mere
    // Hiccup again.
    judge.reset();
    EXPECT_EQ(tell(judge, {80'000, 1s}).why, Hiccup) << "the viewer wants it back";
  }
}

TEST_F(JudgeTest, WhoeverWatchesElsewhereOutlastsWhatNobodyWaitsFor) {
  // The two accounts have different keys, so the judges can't learn of each other here, just as
  // two devices could not.
  StreamJudge watching({.account = {"elsewhere"}});
  tell(watching, {9 << 20, 1h}); // a preview or a download has begun here
  for (const LineUse use : {LineUse::Preview, LineUse::Download}) {
    StreamJudge judge({.account = {"here"}, .use = use});
    // The watcher's next stream lasts exactly as long as this rest. It must be long enough for the
    // watcher's cut to still count as harmless, so that it returns at once with a rest of 0 ms,
    // while the second cut makes the preview or download give way.
    const Millis rest = tell(judge, {80'000, 300ms}).rest;
    EXPECT_EQ(tell(watching, {5 << 20, rest}).rest, 0ms);
    EXPECT_EQ(tell(judge, {80'000, 300ms}).why, StreamEnd::Rival);
  }
}

// The rests double up to a ceiling: 120 s for a recording, 30 min for a download, where 16 min is
// followed by 30 and not 32.
TEST_F(JudgeTest, WhetherAnotherScreenIsDoneIsLookedForEverMoreRarelyAndSoonestForARecording) {
  const std::pair<LineUse, std::vector<Millis>> cases[]{
      {LineUse::Recording, {15s, 30s, 60s, 120s, 120s}},
      {LineUse::Download, {2min, 4min, 8min, 16min, 30min, 30min}}};
  for (const auto& [use, rests] : cases) {
    StreamJudge judge({.account = {"looks"}, .use = use});
    // The second pass shows that five minutes of play are enough to start the ladder from its
    // first step again.
    for (const Millis played : {Millis(1h), Millis(5min)}) {
      tell(judge, {9 << 20, played});
      // A recording gets one more short end before the ladder is checked, whereas a download is
      // checked from its first.
      if (use == LineUse::Recording) tell(judge, {80'000, 1s});
      for (const Millis rest : rests) {
        EXPECT_EQ(tell(judge, {80'000 + rest.count(), 1s}).rest, rest);
        // Needed because the helper skips the rest of a Rival verdict.
        Clock::advance(rest);
      }
    }
  }
}

TEST_F(JudgeTest, ARecordingIsAskedForEveryFiveSecondsSinceItsProgrammeGoesOn) {
  const std::tuple<LineUse, int, Millis> cases[]{{LineUse::Recording, 0, 5s},
                                                 {LineUse::Recording, 503, 5s},
                                                 {LineUse::Recording, 403, 5s},
                                                 {LineUse::Download, 0, 30s}};
  for (const auto& [use, status, rest] : cases) {
    StreamJudge judge({.account = {"away"}, .use = use});
    StreamJudge::Verdict verdict;
    // Twenty refusals let the rest settle, and just the last verdict is compared. For a recording
    // even 403 stays a Refusal and is never given up as Gone here.
    for (int refusal = 0; refusal < 20; ++refusal) verdict = tell(judge, {.status = status});
    EXPECT_EQ(std::pair(verdict.why, verdict.rest), std::pair(StreamEnd::Refusal, rest)) << status;
  }
}

TEST_F(JudgeTest, TheFirstNoOfAProviderThatWasAwayIsNotFinal) {
  StreamJudge judge({.account = {"back"}, .use = LineUse::Download});
  // The time spent on these nine tries doesn't make the first 404 final. It takes a second one to
  // turn Refusal into Gone.
  for (int away = 0; away < 9; ++away) tell(judge, {});
  EXPECT_EQ(tell(judge, {.status = 404}).why, StreamEnd::Refusal);
  EXPECT_EQ(tell(judge, {.status = 404}).why, StreamEnd::Gone);
}

TEST_F(JudgeTest, TheJournalHasWhatWasDecidedAndNotEachTimeThatItStaysTheSame) {
  StreamJudge judge({.account = {"http://anna@host"}, .use = LineUse::Recording, .label = "News"});
  tell(judge, {9 << 20, 1h});
  for (int refusal = 0; refusal < 20; ++refusal) tell(judge, {.status = 503});
  // The pattern strips the first word of each line. Twenty-one reports leave three lines: a new
  // one appears when the verdict changes, as when the rest goes from 2000 to 5000 ms. Neither the
  // account key nor the label occurs in the expected text.
  EXPECT_THAT(AppLog::tail(600).replaceInStrings(QRegularExpression("^[^ ]+ "), ""),
              ElementsAre("[playback] recording: cut after 3600000 ms: hiccup, rest 0 ms",
                          "[playback] recording: no stream (status 503): refusal, rest 2000 ms",
                          "[playback] recording: no stream (status 503): refusal, rest 5000 ms"));
}

// Both accounts get the same three reports, which look like another screen. The account whose line
// is occupied is judged Rival, the other Habit, so the panel's answer outweighs the pattern.
TEST_F(JudgeTest, ThePanelRefutesAnotherScreen) {
  Peers peers;
  wait(Store::get().init());
  peers.occupyLine(Account::OneConnection);
  for (const auto& [to, last] : {std::pair{Account::Good, StreamEnd::Habit},
                                 std::pair{Account::OneConnection, StreamEnd::Rival}}) {
    StreamJudge judge({.account = subscribe(peers, to)});
    EXPECT_EQ(lastOf(judge, {{9 << 20, 1h}, {80'000, 1s}, {70'000, 1s}}), last);
  }
}

TEST_F(JudgeTest, AProviderThatHasJustGoneAwayIsNoOtherScreen) {
  wait(Store::get().init());
  // The temporary Peers is destroyed at the end of this statement, while the source it described
  // stays in the store. The judge thus has an account whose panel has gone.
  const LineAccount account = subscribe(Peers(), Account::Good);
  StreamJudge judge({.account = account, .use = LineUse::Download});
  EXPECT_EQ(lastOf(judge, {{500'000, 5s}, {80'000, 1s}}), StreamEnd::Refusal);
  EXPECT_FALSE(ProviderLines::get().isTaken(account));
}

TEST_F(JudgeTest, TwoOfOurStreamsAreInEachOthersWayOnlyIfTheyCutEachOtherInTurn) {
  const LineAccount account{"ours"};
  StreamJudge recording({.account = account, .use = LineUse::Recording});
  Clock::advance(1min);
  StreamJudge viewer({.account = account, .use = LineUse::Viewer});
  Millis viewerBegan = Clock::steady();
  Millis recordingBegan = viewerBegan - 1min;
  // Calls the judge directly, because the clock has already run while the other stream was being
  // handled; the usual helper would add the stream's life a second time. The life is measured
  // before the 200 ms of delay are added.
  const auto isCut = [&](StreamJudge& judge, Millis& began) {
    const Millis lasted = Clock::steady() - began;
    if (&judge == &viewer) Clock::advance(200ms); // who hears of it later than the other
    const auto verdict = wait(judge.judge({80'000, lasted}));
    Clock::advance(verdict.rest);
    began = Clock::steady(); // which cuts the other
    return verdict.why;
  };
  std::vector<StreamEnd> whys;
  // A braced list is evaluated from left to right, so the recording is cut before the viewer in
  // each round. The verdict Ours comes with the sixth cut, at the end of the third round.
  for (int round = 0; round < 3; ++round)
    whys.insert(whys.end(), {isCut(recording, recordingBegan), isCut(viewer, viewerBegan)});
  using enum StreamEnd;
  EXPECT_THAT(whys, ElementsAre(Hiccup, Hiccup, Hiccup, Hiccup, Hiccup, Ours));

  // Asks anew on each call, since the learnt limit of one stream lapses with time: after one
  // contest it is gone in 15 min, after a second it outlives the same span.
  const auto limit = [&] { return ProviderLines::get().limit(account); };
  EXPECT_EQ(limit(), (LineLimit{LineLimit::Learnt, 1}));
  Clock::advance(15min);
  EXPECT_EQ(limit(), LineLimit()) << "it may have been a bad evening of the server";
  ProviderLines::get().noteContest(account);
  Clock::advance(15min);
  EXPECT_EQ(limit().origin, LineLimit::Learnt) << "twice is no accident";
}

TEST_F(JudgeTest, NoRefusalIsFinalBeforeAMinuteOfTriesNorWhileTheLineIsTaken) {
  Peers peers;
  wait(Store::get().init());
  peers.occupyLine(Account::OneConnection);
  // Filling the table already calls the store and the panel, so init and the occupied line have to
  // come first. Of the plain accounts, 403 and 404 become Gone, while 0 and 503 stay open. A 404
  // on the occupied line stays open too.
  const struct {
    LineAccount account;
    int status;
    StreamEnd last;
  } cases[]{{{"playlist"}, 403, StreamEnd::Gone},
            {{"playlist"}, 404, StreamEnd::Gone},
            {{"playlist"}, 0, StreamEnd::Refusal},
            {{"playlist"}, 503, StreamEnd::Refusal},
            {subscribe(peers, Account::Good), 404, StreamEnd::Gone},
            {subscribe(peers, Account::OneConnection), 404, StreamEnd::Refusal}};
  for (const auto& [account, status, last] : cases) {
    SCOPED_TRACE(account.key.toStdString() + std::to_string(status));
    StreamJudge judge({.account = account, .use = LineUse::Download});
    const Millis began = Clock::steady();
    // The loop ends because each Refusal's rest moves the clock. Any other verdict within the
    // minute stops the test at once.
    while (Clock::steady() - began < 1min)
      ASSERT_EQ(tell(judge, {.status = status}).why, StreamEnd::Refusal);
    EXPECT_EQ(tell(judge, {.status = status}).why, last);
  }
}

TEST_F(RecoveryTest, AnAbsenceOfTheNetworkIsForgottenWithTheWaitForThePicture) {
  // The probe is shared by the whole program, so the former one is kept and put back at the end.
  // It is replaced before the absence is followed, so no real network is asked.
  const auto probe =
      std::exchange(NetworkWait::anyAnswers, [](const auto&) { return answer(false); });
  NetworkAbsence absence("http://h/", [] {});
  absence.follow(true);
  Clock::advance(5s);
  ASSERT_TRUE(waitUntil([&] { return absence.isNow(); }));
  // Ending the wait must clear what was found, or a later stall would be blamed on the old absence
  // before any new probe.
  absence.follow(false);
  absence.follow(true); // a stall long after
  EXPECT_FALSE(absence.isNow());

  Clock::advance(5s);
  ASSERT_TRUE(waitUntil([&] { return absence.isNow(); }));
  NetworkWait::anyAnswers = [](const auto&) { return answer(true); };
  // The return of the network is reported once; the second question already gets a no.
  EXPECT_TRUE(wait(absence.isOver()));
  EXPECT_FALSE(wait(absence.isOver())) << "what fails from now on has another cause";
  NetworkWait::anyAnswers = probe;
}

struct VodRecoveryTest : RecoveryTest {
  // The position 42 is what returns as "from 42" in the notes. Repeated calls without progress in
  // between belong to the same run of attempts.
  void bufferFor(Millis span) {
    vod.buffering(42);
    Clock::advance(span);
  }

  double cached = 0;
  // Added each time the recovery asks for the cached seconds, so the cache grows by check and not
  // by time.
  double growthPerCheck = 0;
  VodBufferRecovery vod{{
      .canRecover = [] { return true; },
      .cachedSeconds = [this] { return answer(std::optional(cached += growthPerCheck)); },
      .onReconnect =
          [this](int attempt, double from) {
            note(u"reconnect %1 from %2"_qs.arg(attempt).arg(from));
          },
      .onExhausted = [this] { note("exhausted"); },
      .onRelease = [this](double seconds) { note(u"release %1"_qs.arg(seconds)); },
      .releaseAt = [] { return 10.0; },
  }};
};

// At 0.1 per check the cache does grow, yet too little to count. Stalls at 0, 20 and 40 s are each
// answered 18 s later, the third with exhausted instead of a reconnect.
TEST_F(VodRecoveryTest, ATrickleCountsAsStuckAndTheThirdTimeIsTheLast) {
  growthPerCheck = 0.1;
  for (int stall = 0; stall < 3; ++stall) {
    cached = 0;
    bufferFor(20s);
  }
  EXPECT_THAT(asked, ElementsAre("reconnect 1 from 42 at 18", "reconnect 2 from 42 at 38",
                                 "exhausted at 58"));
}

// The cache reads 4, 8 and then 12, the first value past the release mark of 10, so it is released
// at 18 s. It goes on growing without a second release, and at 120 s the growth no longer prevents
// a reconnect.
TEST_F(VodRecoveryTest, AGrowingCacheIsReleasedOnceAndGetsTwoMinutes) {
  growthPerCheck = 4;
  bufferFor(130s);
  EXPECT_THAT(asked, ElementsAre("release 12 at 18", "reconnect 1 from 42 at 120"));
}

// The second stall starts at 18 s and would be due at 36, but progress at 30 ends the watch. After
// a minute the third starts at 90 and is due at 108, as attempt 1 again.
TEST_F(VodRecoveryTest, PlaybackEndsTheWatchAndAMinuteOfItForgets) {
  bufferFor(18s);
  bufferFor(12s);
  vod.progress();
  Clock::advance(60s);
  bufferFor(18s);
  EXPECT_THAT(asked, ElementsAre("reconnect 1 from 42 at 18", "reconnect 1 from 42 at 108"));
}

} // namespace
