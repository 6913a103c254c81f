/*
 * Checks the sums behind reading ahead: which spans to preload, how much lead avoids a pause, and
 * what the disk may give. Most cases are plain calls with fixed numbers; the one about remembered
 * speeds needs the store and moves the clock.
 */
#include "relay/no_pause.h"
#include "relay/preload_plan.h"
#include "relay/read_ahead.h"
#include "store/store.h"
#include "support/testing.h"

using testing::ElementsAre;

namespace {

TEST(PreloadPlan, AResumedTitleNeedsItsHeadItsTailAndTheStretchAroundItsPosition) {
  constexpr qint64 total = 1000 * MiB;
  constexpr ByteSpan tail{992 * MiB, total};
  const PreloadTarget resumed{.posSec = 500, .durSec = 1000};
  // Halfway through 1000 MiB is byte 500 MiB: 96 MiB from there on, and 48 MiB before it. The
  // order of the spans is checked too.
  EXPECT_THAT(PreloadPlan::spans(resumed, 96 * MiB, total),
              ElementsAre(ByteSpan{0, 2 * MiB}, tail, ByteSpan{500 * MiB, 596 * MiB},
                          ByteSpan{452 * MiB, 500 * MiB}));
  // Without the file's length a position in seconds has no byte, so only the head is left.
  EXPECT_THAT(PreloadPlan::spans(resumed, 96 * MiB, {}), ElementsAre(ByteSpan{0, 2 * MiB}));
  EXPECT_THAT(PreloadPlan::spans({.posSec = 15, .durSec = 1000}, 96 * MiB, total),
              ElementsAre(ByteSpan{0, 96 * MiB}, tail));
}

TEST(PreloadPlan, OnlyAProvidersFilesAreFetched) {
  // A `.ts` passes under `/movie/` but not at the root, as the next list shows.
  for (const char* file : {"HTTP://tv.example/movie/u/p/1.ts", "https://tv.example/a.mkv?b.ts"})
    EXPECT_TRUE(PreloadPlan::isFile(file)) << file;
  for (const char* other : {"http://tv.example/a.ts", "http://tv.example/movie/u/p/1.m3u8",
                            "http://tv.example/live/u/p/1", "http://localhost/a.mkv", "/a.mkv"})
    EXPECT_FALSE(PreloadPlan::isFile(other)) << other;
}

TEST(NoPause, TheLeadCoversWhatTheSourceFallsBehind) {
  // Equals 3000 * (1 - 0.9 / 1.1). The same sum gives 11 for 60 s and 1818 for 10'000 s, where 20
  // and 900 are expected as bounds.
  EXPECT_NEAR(NoPause::lead(1e6, 9e5, 3000), 545.5, 0.1);
  EXPECT_EQ(NoPause::lead(1e6, 9e5, 60), 20);
  EXPECT_EQ(NoPause::lead(1e6, 9e5, 10'000), 900);
  EXPECT_EQ(NoPause::lead(1e6, 1.2e6, 3000), 0);
  EXPECT_EQ(NoPause::leadBytes(1e6, 3000, 1.2e6), 300'000'000);
  EXPECT_EQ(NoPause::leadBytes(1e6, 3000, 1.4e6), 0);
  EXPECT_EQ(NoPause::stopWait(10, 1e6, 545.5, 9e5), 18);
  EXPECT_EQ(NoPause::stopWait(10, 1e6, 8, 9e5), 10);
}

TEST(NoPause, SpeedsAgeAndTheOldestSeriesIsForgotten) {
  wait(Store::get().init());
  NoPauseMemory memory;
  memory.setSpeed("ours", 880'000);
  for (int series = 0; series < 300; ++series)
    memory.setSeries("ours", QString::number(series), {1e6, 2400});
  // Set again, 0 is no longer the oldest, so 1 is the one that is gone after `new` has come.
  memory.setSeries("ours", "0", {1e6, 2400});
  memory.setSeries("ours", "new", {2e6, 1200});
  memory.store();

  EXPECT_EQ(NoPauseMemory::stored().seriesOf("ours", "1").rate, 0);
  // 480 s of lead at 1e6 bytes per second: 2400 * (1 - 0.88 / 1.1).
  EXPECT_EQ(PreloadPlan::leadBytes({.seriesId = "0"}, "ours", {}), 480'000'000);
  Store::get().titleIds().learn("ours", MediaKind::series, {{"new", "0"}});
  EXPECT_EQ(NoPauseMemory::stored().seriesOf("ours", "0").rate, 2e6) << "it has another id today";
  Clock::advance(3h + 1min);
  EXPECT_EQ(NoPauseMemory::stored().speedOf("ours"), 0);
}

TEST(ReadAhead, BudgetsLeaveTheSystemItsReserve) {
  // Leaves 4148 of the 10240 MiB free.
  EXPECT_EQ(ReadAhead::titleBudget(10 * GiB) / MiB, 6092);
  EXPECT_EQ(ReadAhead::titleBudget(20 * GiB), 8 * GiB);
  EXPECT_EQ(ReadAhead::titleBudget(GiB), 0);
  EXPECT_EQ(ReadAhead::guessBudget(2 * GiB), 256 * MiB);
  EXPECT_EQ(ReadAhead::guessBudget(GiB), 0);
}

} // namespace
