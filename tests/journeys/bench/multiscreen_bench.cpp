// Plays four channels in 720p in the multiscreen, and measures the work of the interface thread in
// each frame and what is left once the section is hidden.

#include "journeys/bench/holdings.h"
#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "multiscreen/multiscreen.h"
#include "peers/services/streams.h"
#include "store/store.h"

namespace {

void storeFourChannels() {
  MultiviewLayout layout;
  for (const int id : Streams::hdChannels)
    layout.channels << MediaItem{.kind = MediaKind::live, .id = QString::number(id), .name = "HD"};
  Store& store = Store::get();
  store.settings().set(setting::multiview.of(store.sources().currentId()), layout.toJson());
}

void playAll(Journey& tv) {
  require(tv.choose("Multiscreen") && tv.waitForFocus("Resume"), "the section did not open");
  tv.press("OK");
  auto& multi = *Pages::get().root()->findChild<Multiscreen*>();
  for (int position = 0; position < 4; ++position) {
    const MultiscreenCell& cell = *multi.cell(position);
    require(waitUntil([&] { return cell.engine() && cell.engine()->videoSize().height() == 720; }),
            "a cell did not play");
  }
}

Holdings afterLeaving(Journey& tv) {
  tv.press("Up Up"); // four tiles of one name are a maze to `choose`
  require(tv.choose("Home"), "the section was not left");
  require(waitUntil([] { return SafePlayer::drained().isResolved(); }),
          "the cells were not torn down");
  idle(1s);
  return Holdings::now();
}

Times workPerFrame(QQuickWindow& window, Millis span) {
  Times work;
  double last = threadMs();
  const QObject listener;
  QObject::connect(&window, &QQuickWindow::afterAnimating, &listener, [&] {
    const double now = threadMs();
    work.push_back(now - std::exchange(last, now));
  });
  QEventLoop loop;
  QTimer::singleShot(span, &loop, &QEventLoop::quit);
  loop.exec();
  return work;
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);

  Journey tv({.size = {.films = 1, .series = 1}, .connectionLimit = 4});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .settings = {{"start_screen", "home"},
                          {"nav_last_slot", "multiscreen"},
                          {"perf_mode", "high"}}});
  tv.start();
  require(tv.waitForPage("shell"), "the program did not start");
  storeFourChannels();
  Clock::advance(2min); // what the program puts off after its start is not the cells'

  playAll(tv); // the first engines start what all later ones share
  const Holdings before = afterLeaving(tv);
  playAll(tv);
  idle(2s);
  reportSpread("four 720p cells, work in a frame", workPerFrame(tv.window(), 10s), "ms", 16);
  const Holdings after = afterLeaving(tv);
  report("left when hidden: threads", after.threads.size() - before.threads.size(), "", 0);
  report("  sockets", after.sockets - before.sockets, "", 0);
  report("  streams at the provider", tv.peers.openStreams(), "", 0);
  benchmark.finish();
}
