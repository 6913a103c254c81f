// Changes the channel at random moments on accounts with one line, as viewers do: the way from the
// last press to a moving picture, beside a bare libmpv core that is started the moment the provider
// would take it. No error and no warning may show.

#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"

#include <QTest>
#include <random>

namespace {

constexpr int pressesInARow = 5;

struct Provider {
  const char* name;
  Account account;
  bool isStrict;
  Millis freedAfter;
};

/// What a viewer must never see while nobody else watches.
struct Alarms {
  Alarms() {
    _looks.callOnTimeout([this] {
      const bool shows =
          openedPlayer() && (onScreen().hasFailed() || !onScreen().connectionsFullText().isEmpty());
      if (!std::exchange(_wasShown, shows) && shows) ++count;
    });
    _looks.start(10ms);
  }
  int count = 0;

private:
  QTimer _looks;
  bool _wasShown = false;
};

Millis randomGap() {
  static std::mt19937 random(1);
  return Millis(std::uniform_int_distribution(300, 3000)(random));
}

/// Until the picture of the channel that the presses have reached moves. One that comes while the
/// old stream closes is ignored, so they are not counted.
double zap(Journey& tv) {
  QElapsedTimer timer;
  for (int press = 0; press < pressesInARow; ++press) {
    if (press > 0) idle(randomGap());
    timer.start();
    QTest::keyClick(&tv.window(), Qt::Key_Down);
  }
  const auto isThere = [] {
    return openedPlayer()->session()->zapping()->label().isEmpty() && onScreen().isAccepted() &&
           onScreen().isOpened() && onScreen().position() > 0;
  };
  return waitUntil(isThere, 20s) ? drawnAt(tv.window(), timer) : elapsedOf(timer);
}

void watch(Journey& tv, const Provider& provider, int rounds, double bare) {
  tv.peers.setConnectionLimit(provider.account, 1);
  tv.peers.setLineHabits(
      provider.account,
      {.freedAfter = provider.freedAfter, .countsConnections = provider.isStrict, .countLag = 1s});
  const int refusedBefore = tv.peers.refusedStreams(provider.account);
  const auto channels = firstCategory(MediaKind::live);
  PlayRequest first = requestToPlay(channels.first());
  first.zapList = channels;
  detach(openPlayer(first));
  std::ignore = waitUntil([] { return onScreen().isOpened(); }, 20s);

  const Alarms alarms;
  Times times;
  for (int round = 0; round < rounds; ++round) times.push_back(zap(tv));

  std::printf("\n%s, one line, %s, freed after %lld ms\n", provider.name,
              provider.isStrict ? "strict" : "lenient", (long long)provider.freedAfter.count());
  const double floor = double(provider.freedAfter.count()) + bare;
  report("last press until the picture moves", median(times), "ms");
  report("  beside the bare core", median(times) / floor, "x", 1.2);
  report("errors and warnings", alarms.count, "", 0);
  report("refused tries for each press",
         double(tv.peers.refusedStreams(provider.account) - refusedBefore) /
             (rounds * pressesInARow),
         "");
  closePlayer();
}

} // namespace

/// The argument is how often the presses come to a rest on each provider: 12 for 60 presses.
int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);
  const int rounds = argc > 1 ? std::atoi(argv[1]) : 3;

  Journey tv({.liveHeadStart = 0});
  const QList<Source> sources = {sourceOf(tv.peers.panel(Account::OneConnection)),
                                 sourceOf(tv.peers.portal())};
  tv.moveIn({.sources = sources});
  tv.start();
  Clock::advance(2min); // what the program puts off after its start is not the player's
  idle(3s);

  BareCore core;
  Times bare;
  for (int channel = 0; channel < 5; ++channel)
    bare.push_back(core.timeToPicture(tv.peers.liveUrl(channel)));
  report("first picture of a channel, bare core", median(bare), "ms");

  for (const Millis freedAfter : {300ms, 1500ms}) {
    for (const bool isStrict : {false, true}) {
      Store::get().sources().select(sources[0].id);
      watch(tv, {"panel", Account::OneConnection, isStrict, freedAfter}, rounds, median(bare));
      Store::get().sources().select(sources[1].id);
      watch(tv, {"portal", Account::Portal, isStrict, freedAfter}, rounds, median(bare));
    }
  }
  benchmark.finish();
}
