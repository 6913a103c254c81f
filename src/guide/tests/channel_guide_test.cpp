/*
 * Checks what ChannelGuide remembers, shifts and asks of a panel, how NowAndNext picks from a
 * list, and how a ChannelPrograms row repeats an empty question. The tests count the requests that
 * reach the peers, as that tells an answer from memory from a new one. Time is moved through
 * Clock, and the tests of NowAndNext need no requests of their own.
 */
#include "guide/channel_programs.h"
#include "guide/search/epg_search.h"
#include "guide/tests/fixture.h"

namespace {

struct ChannelGuideTest : GuideTest {
  // Dereferences the result, so it may only be used where the guide answers.
  QList<EpgProgram> upcoming(int count) {
    return *wait(guide.upcoming(source, channel(0).id, count));
  }
  int requests() const { return peers.count("get_short_epg"); }

  ChannelGuide& guide = ChannelGuide::get();
  // Added while members are set up, when the base fixture has already made the store ready.
  const Source source = add(peers.panel());
};

} // namespace

// Asking for one and then for three takes two requests, as the first answer is too short. Two are
// then cut from the three without a request. A minute and a second later the first programme is
// over and the list starts with the second.
TEST_F(ChannelGuideTest, RemembersAnAnswerUntilItsFirstProgrammeEnds) {
  Clock::set(upcoming(1).first().end.addSecs(-60));
  const auto three = upcoming(3);
  EXPECT_EQ(upcoming(2), three.mid(0, 2));
  EXPECT_EQ(requests(), 2);

  Clock::advance(61s);
  EXPECT_EQ(upcoming(3).first().title, three[1].title);
}

TEST_F(ChannelGuideTest, ShiftsFirstAndThenFindsWhatIsOn) {
  const auto three = upcoming(3);
  for (const int minutes : {120, -120}) {
    // One second into the first programme as it is after the shift. If the guide chose what is on
    // before shifting, it would choose by times two hours off. The search has to arrive at the
    // same start.
    Clock::set(three.first().start.addSecs(minutes * 60 + 1));
    guide.setShift(channel(0), minutes);
    EXPECT_EQ(titlesOf(upcoming(3)), titlesOf(three));
    EXPECT_EQ(upcoming(3).first().start, three.first().shifted(minutes).start);
    const auto hits = wait(EpgSearch::search(source.id, three.first().title,
                                             {.shifts = store.channels().epgShifts()}));
    EXPECT_EQ(hits.value(0).program.start, upcoming(3).first().start);
  }
}

// Six requests hang and six questions wait behind them. When only place 11 is still wanted, the
// six under way finish and one more is sent: seven answers, seven requests.
TEST_F(ChannelGuideTest, LetsSixRequestsThroughAndSavesThoseThatNobodyWaitsFor) {
  peers.setFault("get_short_epg", {.silent = true});
  bool wanted = true;
  std::vector<QCoro::Task<ChannelGuide::Programs>> answers;
  for (int place = 0; place < 12; ++place)
    answers.push_back(
        guide.upcoming(source, channel(place).id, 2, [&, place] { return wanted || place == 11; }));
  ASSERT_TRUE(waitUntil([&] { return requests() == 6; }));

  // Set before the faults are cleared, so that the waiting questions find it when their turn
  // comes.
  wanted = false;
  peers.clearFaults();
  int answered = 0;
  for (auto& answer : answers) answered += wait(std::move(answer)).ok();
  EXPECT_EQ(answered, 7);
  EXPECT_EQ(requests(), 7);
}

TEST_F(ChannelGuideTest, NothingIsOnInAGapOfTheGuide) {
  const EpgProgram three{.title = "three", .start = march(15), .end = march(16)};
  const EpgProgram four{.title = "four", .start = march(16), .end = march(17)};
  const auto inTheGap = NowAndNext::of({three, four});
  EXPECT_FALSE(inTheGap.now);
  EXPECT_EQ(inTheGap.next, three);
  // The start belongs to the programme: at 15:00 sharp it is on.
  Clock::set(march(15));
  EXPECT_EQ(NowAndNext::of({three, four}).now, three);
}

// News interrupts the magazine at 10:00, and at 10:10, the very end of the news, the magazine is
// on again. At 11:57 the film has begun last, though the magazine runs until 12:00. Next is what
// starts later, so after the film there is nothing.
TEST_F(ChannelGuideTest, OfProgrammesThatOverlapTheOneThatBeganLastIsOn) {
  const EpgProgram magazine{.title = "magazine", .start = march(9), .end = march(12)};
  const EpgProgram news{.title = "news", .start = march(10), .end = march(10, 10)};
  const EpgProgram film{.title = "film", .start = march(11, 55), .end = march(13)};
  const std::tuple<QDateTime, EpgProgram, std::optional<EpgProgram>> cases[] = {
      {march(9, 59), magazine, news},
      {march(10), news, film},
      {march(10, 10), magazine, film},
      {march(11, 57), film, {}}};
  for (const auto& [time, now, next] : cases) {
    const auto shown = NowAndNext::of({magazine, news, film}, time);
    EXPECT_EQ(shown.now, now) << time.toString();
    EXPECT_EQ(shown.next, next) << time.toString();
  }
}

TEST_F(ChannelGuideTest, AnEmptyAnswerIsAskedAgainButLessAndLessOften) {
  peers.setFault("get_short_epg", {.body = R"({"epg_listings":[]})"});
  ChannelPrograms row(3, 0ms);
  row.setChannelId(channel(0).id);
  const auto isEmpty = [&] { return !row.isPending() && !row.hasNow(); };
  ASSERT_TRUE(waitUntil(isEmpty));
  // From here on only advance() moves the time, so the 60 and 120 seconds can be met exactly.
  Clock::freeze();
  Clock::advance(60s);
  ASSERT_TRUE(waitUntil([&] { return requests() == 2; }));
  // Its answer shows that the row's second, empty one has arrived too, so the longer pause of 120
  // seconds has begun. It is also the third request counted below.
  std::ignore = wait(guide.upcoming(source, channel(1).id, 1)); // asked later, so answered later
  settle();
  Clock::advance(119s);
  settle();
  EXPECT_EQ(requests(), 3);
  peers.clearFaults();
  Clock::advance(1s);
  EXPECT_TRUE(waitUntil([&] { return row.hasNow(); }));
}

// It is 14:20, so "noon" and "one" are over and "two" is on, with nothing after it. Without "two"
// all are over, and the list is taken as it stands, with "one" as next.
TEST_F(ChannelGuideTest, NowAndNextSkipWhatHasEndedUnlessAllHas) {
  const EpgProgram noon{.title = "noon", .end = march(13)}, one{.title = "one", .end = march(14)},
      two{.title = "two", .end = march(15)};
  EXPECT_EQ(NowAndNext::of({noon, one, two}).now, two);
  EXPECT_FALSE(NowAndNext::of({noon, one, two}).next);
  EXPECT_EQ(NowAndNext::of({noon, one}).next, one);
}
