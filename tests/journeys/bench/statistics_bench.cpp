// Opens and closes the statistics and the recap on a full history: the longest stretch of work on
// the interface thread meanwhile.

#include "journeys/harness/journey.h"
#include "store/store.h"
#include "support/measuring.h"
#include "ui/pages/pages.h"

int main(int argc, char** argv) {
  Benchmark benchmark(argc, argv);
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  const QDateTime now = Clock::now();
  // Runs from the oldest entry to the newest, 17 hours apart: the first lies 1700 hours back,
  // about 71 days. The clock is set before each save because the save is given no time of its own.
  for (int ago = 100; ago > 0; --ago) {
    const bool isFilm = ago % 3 == 0;
    Clock::set(now.addSecs(-ago * 17 * 3600));
    // The running number keeps the 100 ids distinct, which the check below relies on. Every third
    // entry is a film, and positions go from 6000 of 6000 seconds for the oldest down to 3030 for
    // the newest.
    Store::get().history().saveProgress({.id = u"%1_%2"_qs.arg(ago % 7).arg(ago),
                                         .kind = isFilm ? MediaKind::vod : MediaKind::series,
                                         .title = u"Title %1 (%2)"_qs.arg(ago).arg(1920 + ago),
                                         .positionSeconds = 3000 + 30 * ago,
                                         .durationSeconds = 6000});
  }
  // Back to the present before a page opens, so the entries lie in its past.
  Clock::set(now);
  require(Store::get().history().entries().size() == 100, "the history isn't full");

  for (const char* name : {"stats", "wrapped"}) {
    Times stretches;
    for (int round = 0; round < 10; ++round) {
      const StretchWatch watch;
      Page* const page = Pages::get().push(name);
      idle(600ms);
      page->close();
      idle(400ms);
      stretches.push_back(watch.longest());
    }
    reportSpread((name + QByteArray(": longest stretch of an opening")).constData(), stretches,
                 "ms", 16, 100);
  }
  benchmark.finish();
}
