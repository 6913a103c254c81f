// The home of a household with 100,000 titles and 200 entries in its history: how soon it is drawn
// while no server answers, the interface thread's work per frame while the focus runs through it,
// and the frames that it draws while nobody looks.

#include "catalog/catalog_import.h"
#include "home/home_section.h"
#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/lived_in.h"
#include "store/store.h"
#include "ui/focus/focus_tile.h"

namespace {

constexpr double frameTime = 16;
constexpr double splashMinimum = 1600;

/// One key a frame at most, as on a graphics card: under software OpenGL they would pile up.
void tap(Journey& tv, const QString& key, Millis pause) {
  tv.keyDown(key);
  tv.keyUp(key);
  QElapsedTimer timer;
  timer.start();
  drawnAt(tv.window(), timer);
  idle(pause);
}

/// A source keeps a hundred entries, so there are two.
void fillHistory(Journey& tv) {
  Store& store = Store::get();
  for (int place = 0; const char* source : {"second", "xtream"}) {
    store.sources().select(source);
    for (int entry = 0; entry < 100; ++entry, place += 7) {
      const auto& film = tv.peers.household().films.at(place);
      store.history().saveProgress({.id = QString::number(film.id),
                                    .title = film.name,
                                    .cover = tv.peers.address() + film.poster(),
                                    .url = tv.peers.filmUrl(place),
                                    .positionSeconds = entry % 2 ? 60 : Peers::filmSeconds,
                                    .durationSeconds = Peers::filmSeconds,
                                    .updatedAt = Clock::nowMs() - place * 3'600'000LL});
    }
  }
  liveALittle(store, tv.peers);
}

void measureStart(Journey& tv) {
  tv.peers.setFault("", {.silent = true});
  QElapsedTimer timer;
  timer.start();
  const double before = threadMs();
  tv.start(Journey::Splash::Watch);
  require(
      waitUntil([&] { return tv.focusedTile() && tv.focusedTile()->isCalled("continue-card"); }),
      "the continue row did not come");
  report("home drawn with its continue row, no server", drawnAt(tv.window(), timer), "ms",
         splashMinimum);
  report("  processor time of the interface thread", threadMs() - before, "ms");
  tv.peers.clearFaults();
}

void measureRun(Journey& tv, int rows) {
  Times frames;
  double last = threadMs();
  const QObject context;
  QObject::connect(&tv.window(), &QQuickWindow::afterAnimating, &context, [&] {
    const double now = threadMs();
    frames.push_back(now - std::exchange(last, now));
  });
  const StretchWatch watch;
  for (int row = 0; row < rows; ++row) {
    for (int card = 0; card < 12; ++card) tap(tv, "Right", card % 4 == 0 ? 450ms : 33ms);
    tap(tv, "Down", 450ms);
  }
  for (int row = 0; row < rows; ++row) tap(tv, "Up", 33ms);
  reportSpread("interface thread per frame, through all rows", frames, "ms", frameTime);
  report("  longest stretch", watch.longest(), "ms");
}

void reportFrames(const char* what, Journey& tv, int most = 0) {
  idle(3s); // fades end, pictures arrive
  int frames = 0;
  const QObject context;
  QObject::connect(&tv.window(), &QQuickWindow::afterAnimating, &context, [&] { ++frames; });
  idle(8s);
  report(what, frames, "", most);
}

/// What lies over the home must itself be still, or its frames would be counted.
void measureRest(Journey& tv) {
  QTemporaryFile still;
  require(still.open() && still.write("import Tavlo.Ui\nPage {}\n") > 0 && still.flush(),
          "no file");
  Pages::get().add("still", QUrl::fromLocalFile(still.fileName()));
  Pages::get().push("still");
  reportFrames("frames in 8 s, covered by a screen", tv);
  Pages::get().closeAbove();

  tv.window().setWindowStates(Qt::WindowMinimized);
  reportFrames("frames in 8 s, minimised", tv);
  tv.window().setWindowStates(Qt::WindowNoState);

  Store::get().settings().set(setting::comfortMode, true);
  reportFrames("frames in 8 s, at rest in comfort mode (its clock)", tv, 1);
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);

  Journey tv({.size = {.filmRows = 100'000}});
  const Source panel = sourceOf(tv.peers.panel());
  tv.moveIn({.sources = {panel, sourceOf(tv.peers.panel(Account::OneConnection), "second")},
             .settings = {{"start_screen", "home"}, {"perf_mode", "high"}}});
  wait(Store::get().init());
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    require(finished(CatalogImport::get().run(panel, kind)).succeeded(), "the import failed");
  fillHistory(tv);

  measureStart(tv);
  RowsModelBase& model = *Pages::get().root()->findChild<HomeSection*>()->rows();
  require(waitUntil([&] { return model.count() >= 12; }, 120s), "rows are missing");
  Clock::advance(2min); // what the program puts off after its start is not the home's
  idle(10s);
  const int rows = model.count();
  report("rows", rows, "");
  measureRun(tv, rows - 1);
  measureRest(tv);
  benchmark.finish();
}
