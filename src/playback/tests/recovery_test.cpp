#include "playback/recovery/line_contest.h"
#include "playback/recovery/live_stream_recovery.h"
#include "playback/recovery/vod_buffer_recovery.h"
#include "support/testing.h"

using testing::ElementsAre;

namespace {

template <class T> QCoro::Task<T> answer(T value) { co_return value; }

/// Notes what a recovery asks for, and at which second.
struct RecoveryTest : testing::Test {
  RecoveryTest() {
    Clock::freeze();
    began = Clock::steady();
  }

  void note(const QString& what) {
    asked << u"%1 at %2"_qs.arg(what).arg(double((Clock::steady() - began).count()) / 1000);
  }

  QStringList asked;
  Millis began{};
};

struct LiveRecoveryTest : RecoveryTest {
  void endAndWait() {
    live.streamEnded();
    Clock::advance(10s);
  }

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

TEST_F(LiveRecoveryTest, WaitsLongerEachTimeAndGivesUpAtTheFourthEnd) {
  for (int end = 0; end < 4; ++end) {
    endAndWait();
    live.cancel(); // as every reopen does
    live.progress(0);
    live.progress(29);
  }
  EXPECT_THAT(asked, ElementsAre("reconnect 1 at 1", "reconnect 2 at 12", "reconnect 3 at 24",
                                 "exhausted at 30"));
}

TEST_F(LiveRecoveryTest, ForgetsAfterThirtyGoodSecondsOfAClockThatRestarted) {
  endAndWait();
  for (const double position : {500, 2, 32}) live.progress(position);
  endAndWait();
  EXPECT_THAT(asked, ElementsAre("reconnect 1 at 1", "reconnect 1 at 11"));
}

TEST_F(LiveRecoveryTest, LiftsTheEnginesPauseOnceBeforeItReconnects) {
  live.stoppedUnexpectedly();
  Clock::advance(10s);
  live.stoppedUnexpectedly();
  Clock::advance(10s);
  EXPECT_THAT(asked, ElementsAre("resume at 0.6", "reconnect 1 at 2.6", "reconnect 2 at 12"));
}

TEST_F(LiveRecoveryTest, LeavesAnEngineAloneThatWaitsForItsCacheOrPlaysAgain) {
  isPaused = false;
  live.stoppedUnexpectedly();
  Clock::advance(10s);
  live.stoppedUnexpectedly();
  standsStill = false;
  Clock::advance(10s);
  EXPECT_THAT(asked, ElementsAre("resume at 0.6"));
}

TEST_F(RecoveryTest, AStreamThatIsCutAgainSoonIsTakenUpTwiceAtMost) {
  LineContest contest;
  const auto cutAfter = [&](Millis span) {
    Clock::advance(span);
    return contest.takeUp();
  };
  EXPECT_EQ(cutAfter(1h), 0ms);
  EXPECT_EQ(cutAfter(1min), 0ms) << "a hiccup now and then";
  EXPECT_EQ(cutAfter(1s), 2s);
  EXPECT_EQ(cutAfter(3s), std::nullopt);
  EXPECT_EQ(cutAfter(1h), std::nullopt) << "lost until the viewer asks";
  contest.reset();
  EXPECT_EQ(cutAfter(1s), 0ms);
}

struct VodRecoveryTest : RecoveryTest {
  void bufferFor(Millis span) {
    vod.buffering(42);
    Clock::advance(span);
  }

  double cached = 0;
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

TEST_F(VodRecoveryTest, ATrickleCountsAsStuckAndTheThirdTimeIsTheLast) {
  growthPerCheck = 0.1;
  for (int stall = 0; stall < 3; ++stall) {
    cached = 0;
    bufferFor(20s);
  }
  EXPECT_THAT(asked, ElementsAre("reconnect 1 from 42 at 18", "reconnect 2 from 42 at 38",
                                 "exhausted at 58"));
}

TEST_F(VodRecoveryTest, AGrowingCacheIsReleasedOnceAndGetsTwoMinutes) {
  growthPerCheck = 4;
  bufferFor(130s);
  EXPECT_THAT(asked, ElementsAre("release 12 at 18", "reconnect 1 from 42 at 120"));
}

TEST_F(VodRecoveryTest, PlaybackEndsTheWatchAndAMinuteOfItForgets) {
  bufferFor(18s);
  bufferFor(12s);
  vod.progress();
  Clock::advance(60s);
  bufferFor(18s);
  EXPECT_THAT(asked, ElementsAre("reconnect 1 from 42 at 18", "reconnect 1 from 42 at 108"));
}

} // namespace
