/*
 * Tests the choice of streams on a fixed list of formats, and playback against a local peer that
 * serves the trailers. The fixture points the video address at that peer, so requests can be
 * counted and faults set for single files. Playback starts asynchronously, so the tests wait for a
 * state instead of reading it right after play().
 */
#include "base/endpoints.h"
#include "peers/peers.h"
#include "playback/engine/safe_player.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "support/testing.h"
#include "trailers/trailer_viewing.h"
#include "trailers/youtube_resolver.h"
#include "ui/pages/pages.h"
#include "ui/testing/test_window.h"

namespace {

// Of the 1080 streams H.264 comes first. The 720 one would be the third with separate sound and is
// dropped, while 360 stays as the only whole file. The sound is "rich" because the last audio file
// listed wins.
TEST(TrailerStream, PrefersFullHdInH264AndKeepsAWholeFileToFallBackOn) {
  const auto streams = TrailerStream::fromFormats(*json::parse(R"([
    {"url": "https://v/board", "protocol": "mhtml", "vcodec": "none", "acodec": "none"},
    {"url": "https://v/poor", "protocol": "https", "vcodec": "none", "acodec": "mp4a"},
    {"url": "https://v/rich", "protocol": "https", "vcodec": "none", "acodec": "opus"},
    {"url": "file:///etc/passwd", "protocol": "https", "height": 1080},
    {"url": "https://v/360", "protocol": "https", "vcodec": "avc1", "acodec": "mp4a", "height": 360},
    {"url": "https://v/720", "protocol": "https", "vcodec": "avc1", "acodec": "none", "height": 720},
    {"url": "https://v/avc", "protocol": "https", "vcodec": "avc1", "acodec": "none", "height": 1080},
    {"url": "https://v/vp9", "protocol": "https", "vcodec": "vp9", "acodec": "none", "height": 1080},
    {"url": "https://v/4k", "protocol": "https", "vcodec": "vp9", "acodec": "none", "height": 2160}
  ])"));
  QStringList found;
  for (const auto& stream : streams)
    found << stream.video.url.mid(10) + (stream.audio ? "+" + stream.audio->url.mid(10) : "");
  EXPECT_EQ(found.join(' '), "avc+rich vp9+rich 360");
}

struct Trailers : testing::Test {
  Trailers() {
    qputenv("TAVLO_AUDIO_OUTPUT", "null");
    wait(Store::get().init());
    Endpoints::set({.videos = peers.address() + "/trailers"});
    addTrailerPages(Pages::get());
  }

  // The body runs before the members are destroyed, so the peer and the window still exist while
  // the engines drain.
  ~Trailers() override { wait(asTask(SafePlayer::drained())); }

  // Needs a live engine, so isShowing() has to hold first.
  static bool hasSound(const TrailerPlayback& trailer) {
    return trailer.engine()->tracks().selectedId(EngineTrack::Type::Audio) != u"no";
  }

  Peers peers;
  TestWindow window;
};

TEST_F(Trailers, OnlyIdsAndWebAddressesNameOne) {
  // The id is escaped, or its "&" would start another parameter of the query.
  EXPECT_EQ(YouTubeResolver::watchAddress("a&b"), peers.address() + "/trailers/watch?v=a%26b");
  EXPECT_EQ(YouTubeResolver::watchAddress("https://v/x"), "https://v/x");
  EXPECT_EQ(YouTubeResolver::watchAddress("file:///etc/passwd"), "");
}

TEST_F(Trailers, ABackdropFetchesItsSoundOnlyWhenThatIsTurnedOn) {
  TrailerPlayback trailer(TrailerPlayback::Role::Backdrop);
  trailer.play(YouTubeResolver::watchAddress("ship"));
  ASSERT_TRUE(
      waitUntil([&] { return trailer.isShowing() && PlaybackPresence::get().anyVideo(); }, 90s));
  // While muted, the sound isn't even asked for; setMuted(false) then adds it to the running
  // picture.
  EXPECT_EQ(peers.count("sound.m4a"), 0);
  trailer.setMuted(false);
  EXPECT_TRUE(waitUntil([&] { return hasSound(trailer); }));
  trailer.stop();
  EXPECT_TRUE(waitUntil([] { return !PlaybackPresence::get().anyVideo(); }));
}

TEST_F(Trailers, TheScreenPlaysWithSoundGoesOnAfterBeingCoveredAndClosesAtTheEnd) {
  window.openQml("Page {}");
  openTrailer(YouTubeResolver::watchAddress("ship"));
  auto& trailer = *Pages::get().top()->findChild<TrailerPlayback*>();
  ASSERT_TRUE(waitUntil([&] { return trailer.isShowing() && hasSound(trailer); }, 90s));
  window.press("OK");
  EXPECT_TRUE(waitUntil([&] { return trailer.isPaused(); }));

  trailer.engine()->seek(22, true);
  ASSERT_TRUE(waitUntil([&] { return trailer.position() > 21; }));
  Page* cover = window.openQml("Page {}");
  // Being covered releases the engine, so what follows must come from a new one.
  EXPECT_TRUE(waitUntil([&] { return !trailer.engine(); }));
  cover->close();
  ASSERT_TRUE(waitUntil([&] { return trailer.isShowing(); }));
  // The position was past 21 before the cover, so more than 20 shows that the trailer didn't start
  // again from 0.
  EXPECT_GT(trailer.position(), 20);
  EXPECT_TRUE(waitUntil([] { return !Pages::get().find("trailer"); }));
}

TEST_F(Trailers, ADeadStreamGivesWayToTheNextAndTheLastToOneFreshAnswer) {
  // With the picture refused, the trailer can only show through another candidate.
  peers.setFault("picture.mp4", {.status = 403});
  TrailerPlayback trailer(TrailerPlayback::Role::Feature);
  trailer.play(YouTubeResolver::watchAddress("ship"));
  ASSERT_TRUE(waitUntil([&] { return trailer.isShowing(); }, 90s));
  trailer.stop();

  peers.setFault("whole.mp4", {.status = 404});
  // Leaves out the requests of the first playback from the count below.
  peers.clearRequests();
  window.open("trailer", {{"watchAddress", YouTubeResolver::watchAddress("ship")}});
  EXPECT_TRUE(window.waitFor("Trailer not found"));
  // The player asks for candidates twice, first without and then with a refresh, so a count of 1
  // means that only one of the two fetched this file.
  EXPECT_EQ(peers.count("streams.mpd"), 1);
}

} // namespace
