/*
 * Plays a film straight through an engine into a PlaybackVideo laid over the program, and judges
 * the result by the brightness of a few points in the window.
 */
#include "journeys/harness/journey.h"
#include "playback/engine/safe_player.h"
#include "playback/screen/playback_video.h"
#include "support/testing.h"

namespace {

/// A square video item over the running program. The peers' film has a bright horizon between a
/// dusky sky and nearly black hills.
struct VideoJourney : testing::Test {
  VideoJourney() {
    tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
    tv.start();
  }
  // Waits until the engine is disposed of, while the item and the window still exist.
  void TearDown() override { wait(asTask(SafePlayer::dispose(engine))); }

  void showInNewItem() {
    // The assignment destroys the old item before the engine is given to the new one, so the
    // engine is without an item in between.
    video = std::make_unique<PlaybackVideo>(tv.window().contentItem());
    video->setSize({400, 400});
    video->setZ(1000);
    video->setEngine(engine.get());
  }

  // Takes y in the item's units; at a ratio of 2, y 160 is pixel row 320.
  int lightAt(int y) const {
    const qreal scale = tv.window().devicePixelRatio();
    return qGray(tv.window().grabWindow().pixel(QPoint(40, y) * scale));
  }
  // In an item 400 high, 160 and 240 mirror each other, so a picture upside down would have the
  // brighter one below.
  bool showsUprightPicture() const {
    return waitUntil(
        [&] { return lightAt(160) > lightAt(305) + 30 && lightAt(240) < lightAt(160); });
  }

  Journey tv;
  std::shared_ptr<EnginePlayer> engine = EnginePlayer::create();
  std::unique_ptr<PlaybackVideo> video;
};

TEST_F(VideoJourney, AStreamWaitsForItsItemAndKeepsTheDisplayAwakeWhileItPlays) {
  engine->open({.url = tv.peers.filmUrl()});
  ASSERT_TRUE(waitUntil([&] { return tv.peers.count("/movie/") > 0; }));
  EXPECT_FALSE(DisplayAwake::isHeld());
  showInNewItem();
  ASSERT_TRUE(showsUprightPicture());
  EXPECT_EQ(lightAt(40), 0) << "the bar above the picture";
  EXPECT_TRUE(waitUntil(DisplayAwake::isHeld));

  video->setFit(PlaybackVideo::Cover);
  EXPECT_TRUE(waitUntil([&] { return lightAt(40) > 20; }));
  engine->setPaused(true);
  EXPECT_TRUE(waitUntil([] { return !DisplayAwake::isHeld(); }));
}

TEST_F(VideoJourney, AnEngineGoesOnInAnotherItem) {
  showInNewItem();
  engine->open({.url = tv.peers.filmUrl()});
  ASSERT_TRUE(showsUprightPicture());
  showInNewItem();
  tv.frame();
  EXPECT_TRUE(showsUprightPicture());
}

} // namespace
