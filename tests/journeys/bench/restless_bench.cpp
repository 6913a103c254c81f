// A viewer who never settles: every preview and every player is a new engine with new threads.

#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "live/live_tv.h"
#include "player/testing/watching.h"

// Channels must have come before the rounds begin, since each round takes the first visible one.
int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);

  Journey tv({.size = {.films = 1, .series = 1}});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}, .settings = {{"start_screen", "live"}}});
  tv.start();
  require(tv.waitForPage("shell"), "the program did not start");
  LiveTv& live = *Pages::get().root()->findChild<LiveTv*>();
  require(waitUntil([&] { return !live.channels()->visible().isEmpty(); }), "no channels came");

  // A round makes two engines, the preview's and then the player's, and closes the player before
  // the next round. Eight rounds give the 16 engines of the first report, 26 rounds the 52 of the
  // second.
  const auto residentAfter = [&](int rounds) {
    for (int round = 0; round < rounds; ++round) {
      const MediaItem channel = live.channels()->visible().first();
      live.preview()->follow(channel);
      require(runUntil([&] { return live.preview()->showsVideo(); }, 3), "no preview came");
      detach(live.opener()->play(channel));
      require(waitUntil([] { return openedPlayer() && onScreen().isOpened(); }), "nothing played");
      closePlayer();
    }
    return memory("VmRSS:");
  };
  // What is set up once and then kept is paid for in these rounds, so the difference below shows
  // growth and not the first start.
  const double warm = residentAfter(8);
  report("resident after 16 engines", warm, "MB");
  report("growth with 52 more", residentAfter(26) - warm, "MB", 60);
  benchmark.finish();
}
