#include "sources/lines/provider_lines.h"
#include "support/testing.h"

namespace {

using enum LineUse;

const LineAccount account{"ours"};

/// Hangs up as soon as it is asked to.
struct Holder {
  explicit Holder(LineUse use, const QString& stream = {})
      : lease(ProviderLines::get().request({account, use, stream}, [this] { lease.reset(); })) {
    Clock::advance(0ms);
  }
  LineLease lease;
};

struct LinesTest : testing::Test {
  LinesTest() { Clock::freeze(); }
  static bool gets(const Holder& holder) {
    return waitUntil([&] { return holder.lease.isHeld(); });
  }
  ProviderLines& lines = ProviderLines::get();
};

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
    EXPECT_EQ(lines.blockers(account, second).isEmpty(), takes);
    const Holder taker(second);
    if (!takes) {
      EXPECT_FALSE(taker.lease.isHeld());
      EXPECT_TRUE(lines.askToGiveWay(account, first));
    }
    EXPECT_TRUE(gets(taker));
    EXPECT_FALSE(holder.lease.isHeld());
  }
}

TEST_F(LinesTest, AFreedLineGoesToTheHighestThatWaitsOnceThePanelHasLetGo) {
  lines.noteLimit(account, 1);
  Holder viewer(Viewer, "a");
  viewer.lease.noteServed();
  Holder download(Download, "b");
  const Holder recording(Recording, "c");
  viewer.lease.reset();
  Clock::advance(ProviderLines::grace - 1ms);
  EXPECT_FALSE(recording.lease.isHeld());
  Clock::advance(1ms);
  EXPECT_TRUE(recording.lease.isHeld());

  const auto granted = download.lease.granted();
  download.lease.reset();
  EXPECT_FALSE(wait(asTask(granted)));
}

TEST_F(LinesTest, WhileTheLimitIsUnknownASecondCellNeedsSomebodysWord) {
  const Holder download(Download);
  const Holder first(Cell);
  ASSERT_TRUE(gets(first));
  EXPECT_FALSE(download.lease.isHeld());
  EXPECT_FALSE(Holder(Prefetch).lease.isHeld());
  EXPECT_FALSE(Holder(Cell).lease.isHeld());

  lines.letCellTry(account);
  Holder(Cell).lease.noteServed();
  EXPECT_TRUE(Holder(Cell).lease.isHeld()) << "it worked before";
  EXPECT_FALSE(Holder(Cell).lease.isHeld()) << "the last one got no stream";
}

TEST_F(LinesTest, ARefusalJustAfterAnOwnCloseTeachesTheLimit) {
  Holder(Viewer, "a").lease.noteServed();
  Holder next(Viewer, "b");
  ASSERT_TRUE(next.lease.isEarly());
  next.lease.waitOutGrace();
  EXPECT_FALSE(next.lease.isHeld());
  Clock::advance(ProviderLines::grace);
  next.lease.noteServed();
  EXPECT_EQ(lines.limit(account), (LineLimit{LineLimit::Learnt, 1}));
}

} // namespace
