#include "playback/playback.h"
#include "playback/tests/fixture.h"
#include "player/ending/next_prefetch.h"
#include "relay/testing/relay_ready.h"

namespace {

/// The first of two episodes, played from the relay on an account with one line. The peers' own
/// episodes are too small for the relay, so two films stand in.
struct BeforeTheNextEpisode : EngineTest {
  BeforeTheNextEpisode() {
    makeRelayReady();
    const auto panel = peers.panel(Account::OneConnection);
    Store::get().sources().add(
        {.id = "home", .url = asRemote(panel.url), .user = panel.user, .pass = panel.password});
    for (const int index : {0, 1}) {
      queue.items << MediaItem{.kind = MediaKind::series, .id = u"7_%1"_qs.arg(index)};
      queue.urls << asRemote(peers.filmUrl(index, "mkv", Account::OneConnection));
    }
    storeInRelay(queue.urls[0], 0, 64 * MiB);
    playback.emplace(PlayRequest{.url = queue.urls[0], .item = queue.items[0], .queue = queue});
    prefetch.emplace(*playback);
    QObject::connect(&*playback, &Playback::fullySaved, [this] { isSaved = true; });
    playback->start();
    EXPECT_TRUE(waitUntil([this] { return isSaved; }));
  }
  void TearDown() override {
    prefetch.reset();
    playback.reset();
    EngineTest::TearDown();
  }
  bool isUnderWay() {
    peers.setFault("/movie/", {.stallAfter = 5 * MiB});
    Clock::advance(45s);
    return waitUntil([this] { return peers.openStreams(Account::OneConnection) == 1; });
  }

  Relay& relay = Relay::get();
  EpisodeQueue queue;
  std::optional<Playback> playback;
  std::optional<NextPrefetch> prefetch;
  bool isSaved = false;
};

TEST_F(BeforeTheNextEpisode, ItIsFetchedOnThePlaybacksLineUntilASeek) {
  ASSERT_TRUE(isUnderWay());
  EXPECT_TRUE(playback->isPlaying());
  playback->seekTo(100);
  EXPECT_TRUE(waitUntil([&] { return peers.openStreams(Account::OneConnection) == 0; }));
  EXPECT_EQ(peers.refusedStreams(), 0);
}

TEST_F(BeforeTheNextEpisode, AnotherDeviceEndsTheFetching) {
  ASSERT_TRUE(isUnderWay());
  peers.occupyLine();
  Clock::advance(10s);
  const auto tellsOfOthers = testing::Matches(testing::Contains(HasSubstr("others")));
  EXPECT_TRUE(waitUntil([&] { return tellsOfOthers(events("prefetch")); }));
  EXPECT_EQ(relay.current(), "");
}

TEST_F(BeforeTheNextEpisode, NothingIsFetchedWithoutRoom) {
  ReadAhead::pretendFree(GiB);
  Clock::advance(45s);
  ASSERT_TRUE(waitUntil([] { return events("prefetch").size() > 1; }));
  EXPECT_THAT(events("prefetch").back(), HasSubstr("room"));
  EXPECT_EQ(relay.current(), "");
}

} // namespace
