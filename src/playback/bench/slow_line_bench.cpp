// A film of three minutes on a line of 0.6 times its rate: how often it stops in a bare libmpv core
// and, side by side, in a playback of ours. It takes five minutes.

#include "base/http.h"
#include "peers/peers.h"
#include "playback/playback.h"
#include "relay/testing/relay_ready.h"
#include "store/store.h"
#include "support/measuring.h"

#include <mpv/client.h>

namespace {

struct Stops {
  // Counts the changes from running to standing, not the samples: no, yes, yes, no, yes makes two
  // stops.
  void note(bool stands) { count += !std::exchange(_stood, stands) && stands; }
  int count = 0;

private:
  bool _stood = false;
};

bool flagOf(mpv_handle* core, const char* name) {
  // Stays 0 if the property can't be read, as before the file is loaded.
  int flag = 0;
  mpv_get_property(core, name, MPV_FORMAT_FLAG, &flag);
  return flag;
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("TAVLO_AUDIO_OUTPUT", "null");
  Benchmark benchmark(argc, argv);
  wait(Store::get().init());
  wait(ReadAhead::init());
  Peers peers;
  // The film is fetched whole before the line is slowed, as its size gives the rate: 180,000,000
  // bytes over 180 s would be held to 600,000 bytes per second.
  const qint64 size = answerOf(Http::fetch({.url = peers.filmUrl()})).body.size();
  peers.setFault("/movie/", {.bytesPerSecond = size * 6 / 10 / Peers::filmSeconds});

  // Options are set before mpv_initialize. With `keep-open` the file stays loaded at its end, so
  // `eof-reached` can still be read while the other playback finishes.
  mpv_handle* const bare = mpv_create();
  for (const auto& [name, value] :
       {std::pair{"vo", "null"}, {"ao", "null"}, {"ytdl", "no"}, {"keep-open", "yes"}})
    mpv_set_option_string(bare, name, value);
  require(mpv_initialize(bare) >= 0, "the bare core did not start");
  mpv_command_string(bare, ("loadfile " + peers.filmUrl(0).toUtf8()).constData());
  Playback ours({.url = asRemote(peers.filmUrl(1)), .item = MediaItem{.kind = MediaKind::vod}});
  ours.start();

  Stops bareStops, ourStops;
  const auto bothEnded = [&] {
    require(!ours.hasFailed(), "the film failed");
    bareStops.note(flagOf(bare, "paused-for-cache"));
    // Buffering before the first open is the start of the film, not a stop.
    ourStops.note(ours.wasOpenedOnce() && ours.isBuffering());
    return flagOf(bare, "eof-reached") && ours.engine()->isCompleted();
  };
  require(waitUntil(bothEnded, 10min), "the film did not end");
  report("stops of the bare core", bareStops.count, "");
  // The last figure is a fifth of the bare core's stops: 20 there give 4.
  report("stops of ours", ourStops.count, "", bareStops.count / 5.0);
  benchmark.finish();
}
