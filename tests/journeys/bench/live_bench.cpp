// Uses the live section of the running program on a panel of 20,000 channels: the longest stretch
// of work on the interface thread while they are listed, scrolled and searched, and the way from OK
// to a channel's first picture beside a bare libmpv core.

#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "live/live_tv.h"
#include "player/testing/watching.h"

namespace {

constexpr int channelCount = 20'000;
constexpr int rounds = 9;
constexpr double frameTime = 16;

/// Unlike `Remote::press`, it leaves the drawing to the window's own pace.
void tap(Journey& tv, const QString& key) {
  tv.keyDown(key);
  tv.keyUp(key);
}

template <class Work> void reportStretch(const char* what, Work work) {
  const StretchWatch watch;
  work();
  idle(1s); // logos and programmes follow
  report(what, watch.longest(), "ms", frameTime);
}

void measureLongList(Journey& tv, LiveTv& live) {
  ChannelList& channels = *live.channels();
  reportStretch("longest stretch, 20,000 channels listed", [&] {
    live.choose(CategoryKey::all);
    require(waitUntil([&] { return !channels.isLoading(); }), "the channels did not come");
  });
  require(channels.visible().size() >= channelCount, "channels are missing");

  reportStretch("longest stretch, 200 rows down", [&] {
    for (int row = 0; row < 200; ++row) {
      tap(tv, "Down");
      idle(33ms);
    }
  });
  reportStretch("longest stretch, a favourite made", [&] { live.toggleFavorite(200); });

  tap(tv, "Left");
  tap(tv, "Right");
  reportStretch("longest stretch, searched letter by letter", [&] {
    for (const char* text : {"n", "no", "nor", "norra", "1", "zzz", ""}) {
      channels.setSearchText(text);
      idle(2 * ChannelList::searchPause);
    }
  });
  reportStretch("longest stretch, back to a short category", [&] { live.choose("1"); });
}

/// OK on a channel whose preview plays. It takes turns with the bare core; the medians count.
void measureFirstPicture(Journey& tv, LiveTv& live) {
  BareCore core;
  Times bare, playing, drawn;
  for (int round = 0; round < rounds; ++round) {
    live.leaveChannels();
    bare.push_back(core.timeToPicture(tv.peers.liveUrl()));
    live.focusChannel(0);
    require(waitUntil([&] { return live.preview()->showsVideo(); }), "no preview came");

    QElapsedTimer timer;
    timer.start();
    tap(tv, "OK");
    require(waitUntil([] { return openedPlayer() && onScreen().isOpened(); }), "no picture came");
    playing.push_back(elapsedOf(timer));
    drawn.push_back(drawnAt(tv.window(), timer));
    closePlayer();
  }
  report("first picture, bare core", median(bare), "ms");
  report("OK until the channel plays", median(playing), "ms");
  report("OK until the window has drawn it", median(drawn), "ms");
  report("  against the bare core", median(drawn) / median(bare), "x", 1.1);
}

} // namespace

/// With the argument "portal" only the way to the picture, on a portal that is known to have one
/// line.
int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);
  const bool onPortal = argc > 1 && qstrcmp(argv[1], "portal") == 0;

  Journey tv({.size = {.channels = channelCount}, .liveHeadStart = 0});
  tv.moveIn({.sources = {sourceOf(onPortal ? tv.peers.portal() : tv.peers.panel())},
             .settings = {{"start_screen", "live"}}});
  tv.start();
  require(tv.waitForPage("shell"), "the program did not start");
  LiveTv& live = *Pages::get().root()->findChild<LiveTv*>();
  Clock::advance(2min); // what the program puts off after its start is not the section's
  idle(5s);

  if (onPortal) {
    ProviderLines::get().noteLimit(LineAccount::of(*Store::get().sources().current()), 1);
    live.choose("1");
    idle(5s);
  } else {
    measureLongList(tv, live);
  }
  measureFirstPicture(tv, live);
  benchmark.finish();
}
