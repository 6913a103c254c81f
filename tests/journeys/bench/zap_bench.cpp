// A zap in the running program, from the key to a moving picture, beside what a bare libmpv core
// needs from its command; and the longest that the picture then stands still in half a minute.

#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"

#include <QTest>

namespace {

constexpr int rounds = 9;

/// Until the next channel's second picture is drawn.
double zap(Journey& tv) {
  const QString before = onScreen().request().url;
  QElapsedTimer timer;
  timer.start();
  QTest::keyClick(&tv.window(), Qt::Key_Down);
  require(
      waitUntil([&] { return onScreen().request().url != before && onScreen().position() > 0; }),
      "no picture came");
  return drawnAt(tv.window(), timer);
}

double longestStandstill(Millis span) {
  double longest = 0;
  QElapsedTimer still;
  still.start();
  const QObject context;
  QObject::connect(&onScreen(), &Playback::positionChanged, &context,
                   [&] { longest = std::max(longest, double(still.restart())); });
  idle(span);
  return std::max(longest, elapsedOf(still));
}

} // namespace

/// The argument is the seconds of a stream that the provider sends at once.
int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);
  const int burst = argc > 1 ? std::atoi(argv[1]) : 0;

  Journey tv({.liveHeadStart = burst});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  Clock::advance(2min); // what the program puts off after its start is not the player's
  idle(3s);
  const auto channels = firstCategory(MediaKind::live);
  PlayRequest first = requestToPlay(channels.first());
  first.zapList = channels;
  detach(openPlayer(first));
  require(waitUntil([] { return onScreen().isOpened(); }), "no picture came");

  BareCore core;
  Times bare, ours;
  for (int round = 0; round < rounds; ++round) {
    bare.push_back(core.timeToPicture(tv.peers.liveUrl(round)));
    ours.push_back(zap(tv));
  }
  report("first picture of a channel, bare core", median(bare), "ms");
  report("zap, with its 550 ms for further presses", median(ours), "ms");
  // Key frames are a second apart. The half second until the next one comes on top of the 550 ms,
  // since a second connection, opened meanwhile, could end what another room watches. After a burst
  // the bare core is done long before the presses have been waited for.
  report("  beside the bare core", median(ours) / median(bare), "x",
         burst == 0 ? std::optional(1.6) : std::nullopt);
  report("longest standstill in the first half minute", longestStandstill(30s), "ms", 400);
  report("reserve by then", engineValue("demuxer-cache-duration").toDouble(), "s");
  Times cuts;
  for (int cut = 0; cut < 5; ++cut) {
    tv.peers.cutLiveStreams(LiveEnd::Broken);
    cuts.push_back(longestStandstill(8s));
  }
  report("longest standstill after the provider's hiccup", median(cuts), "ms", 400);
  benchmark.finish();
}
