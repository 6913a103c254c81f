// The first picture of a pre-buffered film and of a prefetched episode, on a one-line account whose
// provider takes a second to answer, beside the same file played from the disk.

#include "base/http.h"
#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"
#include "relay/testing/relay_ready.h"

namespace {

constexpr int rounds = 5;
constexpr Account account = Account::OneConnection;

double firstPicture(Journey& tv, const PlayRequest& request) {
  QElapsedTimer timer;
  timer.start();
  detach(openPlayer(request));
  require(waitUntil([] { return onScreen().isOpened(); }), "no picture came");
  return drawnAt(tv.window(), timer);
}

double fromDisk(Journey& tv, const QString& file) {
  // An episode like the others, so that the player does the same around it.
  const MediaItem item{.kind = MediaKind::series, .id = u"1_99"_qs};
  const double time = firstPicture(tv, {.item = item, .localFile = file});
  closePlayer();
  return time;
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel(account))}});
  tv.start();
  Clock::advance(2min); // what the program puts off after its start is not the player's
  idle(3s);
  makeRelayReady();

  const QString file = Paths::data("film.mkv");
  const QByteArray film = answerOf(Http::fetch({.url = tv.peers.filmUrl()})).body;
  require(bool(Files::writeAtomic(file, film)), "the film was not written");
  tv.peers.setFault("/movie/", {.delay = 1s});
  fromDisk(tv, file);

  Times disk, preBuffered, prefetched;
  for (int round = 0; round < rounds; ++round) {
    // The peers' episodes are too small for the relay, so two films stand in.
    EpisodeQueue queue;
    for (const int index : {2 * round, 2 * round + 1}) {
      queue.items << MediaItem{.kind = MediaKind::series, .id = u"1_%1"_qs.arg(index)};
      queue.urls << asRemote(tv.peers.filmUrl(index, "mkv", account));
    }
    storeInRelay(queue.urls[0], 0, 4 * MiB);
    storeInRelay(queue.urls[0], film.size() - MiB / 8, MiB);
    disk.push_back(fromDisk(tv, file));

    preBuffered.push_back(
        firstPicture(tv, {.url = queue.urls[0], .item = queue.items[0], .queue = queue}));
    require(runUntil([&] { return Relay::get().stored(queue.urls[1]).bytes() == film.size(); }, 5),
            "the next episode was not prefetched");
    closePlayer();
    prefetched.push_back(firstPicture(tv, {.url = queue.urls[1], .item = queue.items[1]}));
    closePlayer();
    idle(2s);
  }
  report("first picture, from the disk", median(disk), "ms");
  report("  pre-buffered", median(preBuffered) - median(disk), "ms more", 200);
  report("  prefetched during the episode before", median(prefetched) - median(disk), "ms more",
         200);
  report("streams that the provider refused", tv.peers.refusedStreams(), "", 0);
  benchmark.finish();
}
