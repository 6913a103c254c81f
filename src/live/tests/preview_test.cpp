/*
 * Tests the small preview player, mostly without a screen: `follow()` and `setObstacle()` are
 * called directly, and the peers count requests and open streams to show whether the provider's
 * line is in use. The waits before a start and after a stop are measured by moving the clock. Two
 * tests at the end use the whole section again, for sources that are a playlist or a portal.
 */
#include "base/app_log.h"
#include "fixture.h"
#include "guide/xmltv/guide_refresh.h"
#include "store/playback_presence.h"
#include "ui/theme/perf.h"

namespace {

/// The preview without a screen.
struct Preview : LiveTest {
  /// Moves the clock, and says whether there is an engine then.
  bool hasEngineAfter(Millis span) {
    Clock::advance(span);
    settle();
    return preview.engine();
  }

  // True once the channel has been asked for exactly once and its stream is the only one open, so
  // a line left over from the channel before makes it fail.
  bool streams(int channel) {
    const QString path = u"/%1."_qs.arg(channels.at(channel).id);
    return runUntil([&] { return peers.count(path) == 1 && peers.openStreams() == 1; });
  }

  bool leavesTheLine() {
    return waitUntil([&] { return peers.openStreams() == 0; });
  }

  // The order of these members matters: the preview keeps a reference to `source`, which must
  // therefore be built before it and destroyed after it.
  Source source = sourceOf(peers.panel());
  const QList<MediaItem> channels = firstCategory(MediaKind::live);
  LivePreview preview{source};

  void TearDown() override {
    // The preview has to let go of its engine first, because the fixture's own `TearDown` waits
    // until all players are drained.
    preview.setObstacle(LivePreview::Obstacle::Hidden, true);
    LiveTest::TearDown();
  }
};

TEST_F(Preview, StartsWhereTheFocusRestsAndKeepsItsEngineForAWhileAfterAStop) {
  // Five channels at 790 ms each make almost four seconds without an engine, so each move of the
  // focus starts the wait anew.
  for (int channel = 0; channel < 5; ++channel) {
    preview.follow(channels[channel]);
    EXPECT_FALSE(hasEngineAfter(790ms));
  }
  ASSERT_TRUE(streams(4));
  EXPECT_EQ(peers.count("/live/"), 1);
  const QPointer engine = preview.engine();

  preview.follow(std::nullopt);
  EXPECT_TRUE(leavesTheLine());
  EXPECT_TRUE(hasEngineAfter(20s));
  preview.follow(channels[1]);
  ASSERT_TRUE(streams(1));
  EXPECT_EQ(preview.engine(), engine);
  // With the 20 s before, this makes more than the 25 s of `keptAfterStop`: the new start must
  // have ended the countdown.
  EXPECT_TRUE(hasEngineAfter(10s));

  preview.follow(std::nullopt);
  EXPECT_FALSE(hasEngineAfter(LivePreview::keptAfterStop));
  EXPECT_FALSE(PlaybackPresence::get().anyVideo());
}

TEST_F(Preview, GivesWayToEveryObstacleAndComesBackAsMutedAsItWas) {
  preview.setMuted(true);
  preview.follow(channels[0]);
  ASSERT_TRUE(streams(0));

  bool isFree = false;
  whenDone(preview.makeRoom(), [&](Nothing) { isFree = true; });
  ASSERT_TRUE(runUntil([&] { return isFree; }));
  EXPECT_TRUE(leavesTheLine());
  EXPECT_THAT(AppLog::dump(40).toStdString(), testing::HasSubstr("decoder handed back in"));

  Perf::setComfort(true);
  // The player is out of the way now, but comfort mode still holds, and one obstacle is enough to
  // keep the preview off.
  preview.setObstacle(LivePreview::Obstacle::FullPlayer, false);
  EXPECT_FALSE(hasEngineAfter(5s));
  Perf::setComfort(false);
  // After the last obstacle the start takes between 1100 and 1200 ms.
  EXPECT_FALSE(hasEngineAfter(1100ms));
  Clock::advance(100ms);
  ASSERT_TRUE(waitUntil([this] { return preview.engine(); }));
  // This is a new engine, so the mute set on the preview has to be applied to it again.
  EXPECT_EQ(wait(preview.engine()->read("aid")), "no");
}

TEST_F(Preview, AChannelWithoutAStreamEndsTheWaiting) {
  peers.setFault("/live/", {.status = 404});
  preview.follow(channels[0]);
  EXPECT_TRUE(runUntil([&] { return preview.hasFailed(); }));
  preview.follow(channels[1]);
  EXPECT_FALSE(preview.hasFailed());
}

TEST_F(Preview, AStreamThatEndsLeavesNoFrozenPicture) {
  preview.follow(channels[0]);
  ASSERT_TRUE(streams(0));
  // Set before the cut, so that an attempt to connect again finds no stream either.
  peers.setFault("/live/", {.status = 404});
  peers.cutLiveStreams();
  EXPECT_TRUE(runUntil([&] { return preview.hasFailed(); }));
  EXPECT_FALSE(preview.showsVideo());
}

TEST_F(Preview, OneThatEndsByItselfTakesNoOtherAway) {
  peers.setFault("player_api", {.status = 500}); // nobody tells of a free line, as with a playlist
  const auto plays = [this](int channel) {
    preview.follow(channels[channel]);
    return runUntil([this] { return preview.isPlaying(); });
  };
  ASSERT_TRUE(plays(0));
  peers.cutLiveStreams(LiveEnd::Broken);
  ASSERT_TRUE(runUntil([this] { return preview.hasFailed(); }));
  EXPECT_TRUE(plays(1));
}

TEST_F(Preview, TakesNobodysLineElsewhere) {
  peers.setConnectionLimit(Account::Good, 1);
  // The latest to connect wins the only line, so a preview that simply started would throw out
  // whoever is watching elsewhere.
  peers.setLineHabits(Account::Good, {.latestWins = true});
  const auto staysOff = [this](int channel) {
    preview.follow(channels[channel]);
    return runUntil([this] { return preview.hasFailed(); }) && peers.openStreams() == 0;
  };
  peers.occupyLine(Account::Good);
  EXPECT_TRUE(staysOff(0));
  peers.freeLines(Account::Good);
  preview.follow(channels[1]);
  ASSERT_TRUE(runUntil([this] { return preview.isPlaying(); }));

  peers.occupyLine(Account::Good); // somebody who is in the way of a preview ends it
  ASSERT_TRUE(runUntil([this] { return preview.hasFailed(); }));
  EXPECT_TRUE(staysOff(2));
  // Of three channels only the second was ever requested. The others were given up before a stream
  // was asked for, not after.
  EXPECT_EQ(peers.count("/live/"), 1);
}

TEST_F(LiveTest, ThePanelKnowsAPlaylistsProgrammesFromItsGuideFile) {
  store.sources().add(sourceOf(peers.playlist()));
  ASSERT_TRUE(wait(GuideRefresh::run(*store.sources().current(), {})));
  open();
  enter("Généralistes");
  EXPECT_TRUE(runUntil([&] { return live().focused()->canRemind(); }));
}

TEST_F(LiveTest, APortalThatGivesNoAddressOpensNoPlayerAndSaysSo) {
  store.sources().add(sourceOf(peers.portal()));
  store.sources().select("stalker");
  open();
  peers.setFault("create_link", {.status = 500});
  live().play(0);
  EXPECT_TRUE(runUntil([&] { return tv.sees("This channel is unavailable right now."); }, 10));
  EXPECT_FALSE(openedPlayer());
  // A channel that could not be opened must not count as watched.
  EXPECT_TRUE(store.channels().recent().isEmpty());

  peers.clearFaults();
  live().play(0);
  EXPECT_TRUE(runUntil(openedPlayer));
}

} // namespace
