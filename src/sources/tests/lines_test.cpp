/*
 * Checks how streams that share an account's lines take them over, wait for them and learn from
 * refusals. Holder is one stream: it requests a lease from ProviderLines and drops it when asked
 * to. Provider plays a server with one line on top of Holder, refusing until enough time has
 * passed since the last close. Streams report through their lease, noteAsked first, then what came
 * of it, and tryAgain after a refusal. The clock is frozen, so the tests move time themselves and
 * can check waits closely.
 */
#include "base/app_log.h"
#include "sources/lines/provider_lines.h"
#include "support/testing.h"

namespace {

using enum LineUse;

const LineAccount ours{"ours"};

/// Hangs up as soon as it is asked to.
struct Holder {
  // The callback captures this, so a Holder has to stay at the address where it was built. A test
  // that wants to end or replace one early builds it in place inside a std::optional.
  explicit Holder(LineUse use, const QString& stream = {}, const LineAccount& account = ours)
      : lease(ProviderLines::get().request({account, use, stream}, [this] { lease.reset(); })) {
    // No time passes here, so a lease that is held right after construction was granted without a
    // wait.
    Clock::advance(0ms);
  }
  void plays() {
    lease.noteAsked();
    lease.noteServed();
  }
  LineLease lease;
};

struct LinesTest : testing::Test {
  LinesTest() { Clock::freeze(); }
  static bool gets(const Holder& holder) {
    return waitUntil([&] { return holder.lease.isHeld(); });
  }
  ProviderLines& lines = ProviderLines::get();
  const LineAccount account = ours;
};

// One line, two uses, one row for each pair. Equal uses do not displace each other (Download,
// Download), Viewer and Recording leave each other alone, and a Cast keeps its line from a Viewer.
TEST_F(LinesTest, TheOnlyLineGoesByPrecedence) {
  lines.noteLimit(account, 1);
  const struct {
    LineUse holder, taker;
    bool takes;
  } cases[]{{Prefetch, Download, true}, {Download, Download, false}, {Download, Preview, true},
            {Preview, Prefetch, false}, {Preview, Recording, true},  {Cell, Cell, false},
            {Cell, Viewer, true},       {Viewer, Recording, false},  {Recording, Viewer, false},
            {Cast, Viewer, false}};
  for (const auto& [first, second, takes] : cases) {
    SCOPED_TRACE(testing::Message() << int(first) << " then " << int(second));
    Holder holder(first);
    // Asked before the taker exists: an empty list of blockers has to foretell that the request
    // below succeeds.
    EXPECT_EQ(lines.blockers(account, second).isEmpty(), takes);
    const Holder taker(second);
    if (!takes) {
      EXPECT_FALSE(taker.lease.isHeld());
      // Makes the first holder's callback run, which resets its lease. Both kinds of row therefore
      // end alike, with the line in the taker's hands.
      EXPECT_TRUE(lines.askToGiveWay(account, first));
    }
    EXPECT_TRUE(gets(taker));
    EXPECT_FALSE(holder.lease.isHeld());
  }
}

// A closed line is not passed on at once but after LineEcho::usual. The recording then gets it
// although the download asked earlier.
TEST_F(LinesTest, AFreedLineGoesToTheHighestThatWaitsOnceThePanelHasLetGo) {
  lines.noteLimit(account, 1);
  Holder viewer(Viewer, "a");
  viewer.lease.noteAsked(); // nothing has come back yet
  Holder download(Download, "b");
  const Holder recording(Recording, "c");
  viewer.lease.reset();
  Clock::advance(LineEcho::usual - 1ms);
  EXPECT_FALSE(recording.lease.isHeld());
  EXPECT_FALSE(lines.blockers(account, Preview).isEmpty()) << "it would wait for the recording";
  Clock::advance(1ms);
  EXPECT_TRUE(recording.lease.isHeld());

  // Fetched while the lease still exists. Whoever waits for a lease that is given up gets a false
  // answer instead of waiting on.
  const auto granted = download.lease.granted();
  download.lease.reset();
  EXPECT_FALSE(wait(asTask(granted)));
}

// With no limit noted, a first Cell displaces the Download, but neither a Prefetch nor a second
// Cell gets a line beside it until letCellTry() is called.
TEST_F(LinesTest, WhileTheLimitIsUnknownASecondCellNeedsSomebodysWord) {
  const Holder download(Download);
  const Holder first(Cell);
  ASSERT_TRUE(gets(first));
  EXPECT_FALSE(download.lease.isHeld());
  EXPECT_FALSE(Holder(Prefetch).lease.isHeld());
  EXPECT_FALSE(Holder(Cell).lease.isHeld());

  lines.letCellTry(account);
  // Each temporary Holder ends with its statement. This one reports a served stream, which lets
  // the next Cell in as well; that one leaves without being served, so the one after it is turned
  // away.
  Holder(Cell).plays();
  EXPECT_TRUE(Holder(Cell).lease.isHeld()) << "it worked before";
  EXPECT_FALSE(Holder(Cell).lease.isHeld()) << "the last one got no stream";
}

/// A provider with one line, which it frees so long after a close.
struct Provider {
  LineAccount account = ours;
  /// How long a new stream had to wait for its picture.
  Millis zap(const QString& stream) {
    const Millis began = Clock::steady();
    std::optional<Holder> next(std::in_place, Viewer, stream, account);
    // Goes on by single milliseconds until the lease is held and the provider would serve. After
    // 20 s the loop ends by itself, and the long wait it returns breaks the callers' limits.
    for (; Clock::steady() - began < 20s; Clock::advance(1ms)) {
      if (!next->lease.isHeld()) continue;
      next->lease.noteAsked();
      // Unless it counts connections, the provider knows the stream it served last and lets it
      // back in at once.
      const bool isOwn = !countsConnections && stream == last;
      if (isOwn || Clock::steady() - closedAt >= freedAfter) break;
      ++refusals;
      // A clip looks like a served stream at first and is told apart 8 s later. Those 8 s also
      // count towards freedAfter, so with 1500ms the next try succeeds.
      if (refusesByClip) {
        next->lease.noteServed();
        Clock::advance(8s);
        next->lease.noteClip();
      } else {
        next->lease.noteRefused();
      }
      // An hour stands for having given up and is beyond any wait the tests accept.
      if (!next->lease.tryAgain(status)) return 1h;
    }
    const Millis waited = Clock::steady() - began;
    next->lease.noteServed();
    // Closed as soon as it has its picture; the next zap's freedAfter counts from this moment.
    next.reset();
    closedAt = Clock::steady();
    last = stream;
    return waited;
  }

  Millis freedAfter;
  bool countsConnections = false;
  int status = 403;
  bool refusesByClip = false;
  // Lies far enough back that a first zap is not refused, unless a test sets it to the present.
  Millis closedAt = -1min;
  QString last;
  int refusals = 0;
};

// One account goes through all five values, so what was learnt at 3000ms has to be unlearnt at
// 0ms. Ten zaps are for learning; the next twenty may wait freedAfter + 250ms on average, 550ms
// for 300ms, with a refusal for at most every second one.
TEST_F(LinesTest, LearnsHowLongAProviderGoesOnCountingAndNeverGivesUpWithinThatTime) {
  for (const Millis freedAfter : {1000ms, 300ms, 3000ms, 0ms, 1500ms}) {
    SCOPED_TRACE(freedAfter.count());
    Provider provider{.freedAfter = freedAfter};
    for (int zap = 0; zap < 10; ++zap) EXPECT_LT(provider.zap(QString::number(zap)), 4s);
    // No noteLimit() is called here, so the 1 comes from refusals. At 0ms nothing is refused, and
    // it has to last from the rounds before.
    EXPECT_EQ(lines.limit(account), (LineLimit{LineLimit::Learnt, 1}));

    provider.refusals = 0;
    Millis waited{};
    for (int zap = 0; zap < 20; ++zap) waited += provider.zap(QString::number(zap));
    EXPECT_LE(waited / 20, freedAfter + 250ms);
    EXPECT_LE(provider.refusals, 10);
  }
}

TEST_F(LinesTest, OneClipIsEnoughToLearnFrom) {
  for (const Millis freedAfter : {300ms, 1500ms}) {
    // A fresh account for each value, so that nothing learnt in one round helps the next.
    const LineAccount account{QString::number(freedAfter.count())};
    Provider provider{.account = account, .freedAfter = freedAfter, .refusesByClip = true};
    for (int zap = 0; zap < 20; ++zap) provider.zap(QString::number(zap));
    EXPECT_EQ(provider.refusals, 1) << freedAfter.count();
    EXPECT_LT(provider.zap("next"), 2500ms);
  }
}

// The second stream ends without calling tryAgain(), yet noteClip() alone has to raise the echo.
TEST_F(LinesTest, AClipTeachesAlsoWhoGoesOnBeforeTheNextTry) {
  Holder(Viewer, "a").plays();
  std::optional<Holder> second(std::in_place, Viewer, "b");
  second->plays();
  second->lease.noteClip();
  second.reset();
  EXPECT_GE(lines.echo(account), 2 * LineEcho::usual);
}

// The second stream starts after the usual wait. Watched for 2000ms, it proves that wait long
// enough, and the third gets its line sooner; 200ms prove nothing, and the third is still waiting
// at usual - 1ms.
TEST_F(LinesTest, WhatIsLeftBeforeItIsToldFromAClipTeachesNothing) {
  for (const auto& [watched, isSooner] : {std::pair(200ms, false), {2000ms, true}}) {
    const LineAccount account{QString::number(watched.count())};
    lines.noteLimit(account, 1);
    Holder(Viewer, "a", account).plays();
    std::optional<Holder> second(std::in_place, Viewer, "b", account);
    Clock::advance(LineEcho::usual);
    second->plays();
    Clock::advance(watched);
    second.reset();
    const Holder third(Viewer, "c", account);
    Clock::advance(LineEcho::usual - 1ms);
    EXPECT_EQ(third.lease.isHeld(), isSooner) << watched.count();
  }
}

TEST_F(LinesTest, NotFoundIsARefusalUntilTheProviderHasRefusedOtherwise) {
  const auto mayBeEcho = [](const LineAccount& account) {
    Holder(Viewer, "a", account).plays();
    Holder next(Viewer, "b", account);
    next.lease.noteAsked();
    return next.lease.mayHearEcho(404);
  };
  const LineAccount honest{"honest"}, shy{"shy"}, roomy{"roomy"};
  EXPECT_TRUE(mayBeEcho(honest));
  // With closedAt set to now, asking within the first second is refused with the default 403. From
  // then on a 404 from this account means what it says, whereas the shy one refuses with 404
  // itself.
  Provider{.account = honest, .freedAfter = 1s, .closedAt = Clock::steady()}.zap("c");
  EXPECT_FALSE(mayBeEcho(honest));
  Provider{.account = shy, .freedAfter = 1s, .status = 404, .closedAt = Clock::steady()}.zap("c");
  EXPECT_TRUE(mayBeEcho(shy));
  // With three lines and one stream just closed there are lines to spare, so a 404 cannot come
  // from a line still counted.
  lines.noteLimit(roomy, 3);
  EXPECT_FALSE(mayBeEcho(roomy));
}

TEST_F(LinesTest, WhoCantTellOfARefusalWaitsUntilTheLineIsFree) {
  for (const LineUse use : {OtherPlayer, Cast}) {
    const LineAccount account{QString::number(int(use))};
    Holder viewer(Viewer, "a", account);
    viewer.plays();
    EXPECT_EQ(lines.blockers(account, use).size(), 1);
    // Asks for the very stream that was just closed, and still has to wait like any other.
    const Holder elsewhere(use, "a", account);
    viewer.lease.reset();
    Clock::advance(LineEcho::usual - 1ms);
    EXPECT_FALSE(elsewhere.lease.isHeld());
    Clock::advance(LineEcho::longest);
    EXPECT_TRUE(elsewhere.lease.isHeld());
  }
}

// The lenient provider takes the same stream back within 10ms. The strict one refuses it for 1s,
// so the first ten zaps learn that wait and the next ten have to keep to it, with at most five
// refusals.
TEST_F(LinesTest, AStreamGetsItsOwnLineBackAtOnceUnlessTheProviderCountsConnections) {
  lines.noteLimit(account, 1);
  Provider lenient{.freedAfter = 1s};
  lenient.zap("a");
  EXPECT_LT(lenient.zap("a"), 10ms);
  EXPECT_EQ(lenient.refusals, 0);

  Provider strict{.freedAfter = 1s, .countsConnections = true};
  Clock::advance(1min);
  for (int zap = 0; zap < 10; ++zap) EXPECT_LT(strict.zap("a"), 2s);
  strict.refusals = 0;
  for (int zap = 0; zap < 10; ++zap) EXPECT_LT(strict.zap("a"), 1300ms);
  EXPECT_LE(strict.refusals, 5);
}

// A refusal soon after a close is put down to the line just closed. Once LineEcho::longest has
// passed that no longer explains it, so tryAgain() fails, and after the viewer has left the lines
// do not seem full.
TEST_F(LinesTest, AfterOneRefusalTheLinesSeemFullUntilSomebodyElseHasThem) {
  const auto isRefusedButMayTryAgain = [](Holder& viewer) {
    viewer.lease.noteAsked();
    viewer.lease.noteRefused();
    return viewer.lease.tryAgain();
  };
  Holder(Viewer, "a").plays();
  EXPECT_FALSE(lines.isFull(account));
  std::optional<Holder> viewer(std::in_place, Viewer, "b");
  EXPECT_TRUE(isRefusedButMayTryAgain(*viewer));
  viewer.emplace(Viewer, "c"); // who went on before the next try
  EXPECT_TRUE(lines.isFull(account));

  Clock::advance(LineEcho::usual);
  EXPECT_TRUE(isRefusedButMayTryAgain(*viewer));
  Clock::advance(LineEcho::longest);
  EXPECT_FALSE(isRefusedButMayTryAgain(*viewer));
  viewer.reset();
  EXPECT_FALSE(lines.isFull(account));
}

TEST_F(LinesTest, TheJournalTellsWhatAStreamHasWaitedForAndNotOnWhichAccount) {
  Provider provider{.freedAfter = LineEcho::usual + 100ms};
  for (const char* const stream :
       {"http://anna@host/1", "http://anna@host/2", "http://anna@host/3"})
    provider.zap(stream);
  // Cuts the first word off each line and compares the rest. The first stream waited for nothing
  // and has no line; the third waits as long as the second but without a refusal, since the wait
  // was learnt.
  EXPECT_THAT(AppLog::tail(600).replaceInStrings(QRegularExpression("^[^ ]+ "), ""),
              testing::ElementsAre(
                  "[source] viewer: waited 1283 ms for its line, refused 2 times (status 403)",
                  "[source] lines of the account: 1, learnt for 10 min",
                  "[source] viewer: waited 1283 ms for its line"));
}

// The counterpart of the refusals that may be tried again: at LineEcho::longest after the close,
// the first one is final.
TEST_F(LinesTest, ARefusalLongAfterTheLastCloseIsNoEcho) {
  Holder(Viewer, "a").plays();
  Clock::advance(LineEcho::longest);
  Holder next(Viewer, "b");
  next.lease.noteAsked();
  next.lease.noteRefused();
  EXPECT_FALSE(next.lease.tryAgain());
}

} // namespace
