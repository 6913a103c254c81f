// Opens and closes a match's page on a panel of 20,000 channels: the longest stretch of work on
// the interface thread meanwhile.

#include "journeys/harness/journey.h"
#include "peers/services/sports_data.h"
#include "sports/event/event_channels.h"
#include "sports/service/sports_db.h"
#include "support/measuring.h"

int main(int argc, char** argv) {
  Benchmark benchmark(argc, argv);
  Journey tv({.size = {.channels = 20'000}});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .settings = {{"start_screen", "sports"}, {"sportsdb_key", SportsData::premiumKey}}});
  tv.start();
  // The match is fetched once, ahead of the rounds, so its own request is in neither measurement.
  const SportEvent match = answerOf(SportsDb::nextTeamEvents("1")).first();

  Times stretches;
  Times waits;
  for (int round = 0; round < 10; ++round) {
    // The watch starts before the page is pushed and is read after the second idle, so it covers
    // building, searching and closing.
    const StretchWatch watch;
    Page* const page = Pages::get().push("sport_event", {{"event", QVariant::fromValue(match)}});
    RowsModelBase* const hits = page->findChild<EventChannels*>()->hits();
    // This wait begins when push has returned: the time to build the page shows in the stretches,
    // not here.
    waits.push_back(millisecondsOf(
        [&] { require(waitUntil([&] { return hits->count() > 0; }), "no channel"); }));
    idle(1s);
    page->close();
    idle(1s);
    stretches.push_back(watch.longest());
  }
  report("a match's channels among 20,000, fetched and found", median(waits), "ms");
  reportSpread("longest stretch of an opening", stretches, "ms", 16, 100);
  benchmark.finish();
}
