// Opens the player in the running program and measures the way to its first picture beside a bare
// libmpv core, the longest stretch of work on the interface thread, and what a hundred opens leave
// behind. Linux only: it reads /proc.

#include "journeys/bench/holdings.h"
#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"

#include <QElapsedTimer>

#include <cstdio>

namespace {

constexpr int rounds = 9;

/// Milliseconds from the key press.
struct Opening {
  double rolling = 0; ///< the engine plays, and the curtain is taken away
  double shown = 0;   ///< the window has drawn that
};

class Viewer {
public:
  explicit Viewer(Journey& tv) : _tv(tv) {}

  /// Does what OK on a title does.
  Opening open(const QString& url, MediaKind kind) {
    QElapsedTimer timer;
    timer.start();
    detach(openPlayer({.title = "Title", .url = url, .item = MediaItem{.kind = kind, .id = "1"}}));
    require(waitUntil([] { return onScreen().isOpened(); }), "no picture came");
    const double rolling = elapsedOf(timer);

    return {rolling, drawnAt(_tv.window(), timer)};
  }

private:
  Journey& _tv;
};

/// The player and the bare core take turns; the medians count.
void measureFirstPicture(Viewer& viewer, const QString& url, MediaKind kind) {
  BareCore core;
  std::vector<double> bareTimes, rolling, shown;
  for (int round = 0; round < rounds; ++round) {
    bareTimes.push_back(core.timeToPicture(url));
    const Opening opening = viewer.open(url, kind);
    rolling.push_back(opening.rolling);
    shown.push_back(opening.shown);
    closePlayer();
  }
  const bool live = kind == MediaKind::live;
  const double bare = median(bareTimes);
  report(live ? "first picture of a channel, bare core" : "first picture of a film, bare core",
         bare, "ms");
  for (const auto& [name, time] :
       {std::pair{"  until it plays", median(rolling)}, {"  until it is drawn", median(shown)}}) {
    if (live)
      report(name, time / bare, "x", 1.15);
    else
      report(name, time - bare, "ms more", 150);
  }
}

void measureStretches(Viewer& viewer, const QString& fullHdUrl) {
  viewer.open(fullHdUrl, MediaKind::vod);
  std::optional<StretchWatch> watch(std::in_place);
  idle(10s);
  report("longest stretch, 1080p playing", watch->longest(), "ms", 16);
  watch.emplace();
  closePlayer();
  report("longest stretch, teardown", watch->longest(), "ms", 16);
}

void measureLeftovers(Viewer& viewer, const QString& url) {
  const auto afterOpens = [&](int count) {
    for (int round = 0; round < count; ++round) {
      viewer.open(url, MediaKind::vod);
      closePlayer();
    }
    idle(1s);
    return Holdings::now();
  };
  const auto before = afterOpens(3);
  const auto after = afterOpens(100);
  report("left by 100 opens: threads", after.threads.size() - before.threads.size(), "", 0);
  report("  sockets", after.sockets - before.sockets, "", 0);
  report("  resident memory", after.megabytes - before.megabytes, "MB", 10);
  report("  in use on the heap", after.heapMegabytes - before.heapMegabytes, "MB");
  auto newThreads = after.threads;
  for (const auto& name : before.threads) newThreads.removeOne(name);
  if (!newThreads.isEmpty()) std::printf("  new threads: %s\n", newThreads.join(", ").constData());
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);

  Journey tv({.liveHeadStart = 0});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  Viewer viewer(tv);
  Clock::advance(2min); // what the program puts off after its start is not the player's
  idle(3s);

  const auto film = tv.peers.filmUrl();
  report("first film of the run, drawn", viewer.open(film, MediaKind::vod).shown, "ms");
  closePlayer();
  measureFirstPicture(viewer, film, MediaKind::vod);
  measureFirstPicture(viewer, tv.peers.liveUrl(), MediaKind::live);
  measureStretches(viewer, tv.peers.fullHdLiveUrl());
  measureLeftovers(viewer, film);
  benchmark.finish();
}
