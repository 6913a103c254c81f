// From the start of the process to the start section, with 100,000 titles in the catalog and six
// profiles whose histories, favourites and offers are full; beside an empty Qt Quick window of the
// same size. The program runs itself once for each measurement.

#include "base/files.h"
#include "catalog/catalog_import.h"
#include "journeys/harness/journey.h"
#include "store/store.h"
#include "support/measuring.h"
#include "ui/splash/splash_timing.h"

#include <QElapsedTimer>
#include <QGuiApplication>
#include <QProcess>
#include <QQmlApplicationEngine>
#include <clocale>
#include <cstdio>

namespace {

constexpr int runs = 7;
// Milliseconds, added to the limit for the last milestone: with an empty window at 200 ms, that
// limit is 1.5 * 200 + 1600 = 1900 ms.
constexpr int splashMinimum = 1600;

// Stdout is a pipe here and so is buffered in blocks. Without the flush a milestone would reach
// the measuring process late, and std::_Exit, which flushes nothing, would lose it.
void say(const char* milestone) {
  std::puts(milestone);
  std::fflush(stdout);
}

// The connection is made before the update, so the frame asked for can't be missed. The update is
// needed because a scene at rest draws no further frames.
void awaitFrame(QQuickWindow& window) {
  const Pending<> drawn;
  QObject::connect(
      &window, &QQuickWindow::frameSwapped, &window, [drawn] { drawn.resolve(); },
      Qt::SingleShotConnection);
  window.update();
  wait(asTask(drawn));
}

// Leaves by std::_Exit, which runs no destructors, so taking the window down costs the run
// nothing.
[[noreturn]] void runEmptyWindow() {
  QQmlApplicationEngine engine;
  engine.loadData("import QtQuick\nWindow { width: 1280; height: 720; visible: true }");
  awaitFrame(*qobject_cast<QQuickWindow*>(engine.rootObjects().first()));
  say("empty");
  std::_Exit(0);
}

// Names each milestone after a frame has been swapped, so the times are of drawn pictures and not
// of states reached. A milestone that doesn't come ends the process with 1, which timeRun turns
// into a fatal error.
[[noreturn]] void runProgram() {
  App app([] {});
  wait(app.start());
  awaitFrame(*app.window());
  say("splash");
  if (!waitUntil([] { return Pages::get().root()->name() == u"shell"; })) std::_Exit(1);
  awaitFrame(*app.window());
  say("section");
  const auto* const splash = app.window()->findChild<SplashTiming*>();
  if (!splash || !waitUntil([&] { return splash->isOver(); })) std::_Exit(1);
  awaitFrame(*app.window());
  say("revealed");
  std::_Exit(0);
}

// Writes to whichever profile is selected. Of the 200 rounds, the first 50 make live favourites
// and the other 150 films; the first 100 also leave a film in the history, and the first 30 an
// episode to watch next.
void fillPersonalData(Store& store, const Source& source, const Peers& peers) {
  for (int i = 0; i < 200; ++i) {
    const QString id = QString::number(i + 1), title = "Title " + id;
    const QString cover = peers.pictureUrl("poster", title);
    store.favorites().toggle({.kind = i < 50 ? MediaKind::live : MediaKind::vod,
                              .id = id,
                              .name = title,
                              .cover = cover});
    WatchEntry entry{.id = id, .title = title, .cover = cover, .url = peers.filmUrl(i)};
    entry.positionSeconds = 600;
    entry.durationSeconds = 6000;
    if (i < 100) store.history().saveProgress(entry);
    // The whole entry is replaced, so the film's address, position and duration don't carry over
    // to the episode.
    entry = {.id = id + "_1", .kind = MediaKind::series, .title = title, .cover = cover};
    if (i < 30) store.history().saveUpNext(entry, source.id, false);
  }
}

void setUpHousehold(const Peers& peers) {
  Store& store = Store::get();
  wait(store.init());
  Home home{.sources = {sourceOf(peers.panel())}, .profiles = {}};
  for (const char* name : {"Anna", "Ben", "Cleo", "Dan", "Eve", "Finn"})
    home.profiles << profileNamed(name);
  moveIn(store, home);
  for (const Profile& profile : home.profiles) {
    // Selecting comes first, as fillPersonalData names no profile. The last one, Finn, stays
    // selected.
    store.profiles().select(profile.id);
    fillPersonalData(store, home.sources.first(), peers);
  }
  wait(CatalogImport::get().run(home.sources.first(), MediaKind::vod));
  // The measured runs are other processes and find this household on disk, so the writes must be
  // finished before the first of them starts.
  wait(store.flush());
}

// The clock starts before the process does, so loading the program counts. Each line the run
// prints becomes a key, and its time is the moment at which it was read here.
void timeRun(const QString& mode, QMap<QByteArray, Times>& times) {
  QProcess run;
  run.setProcessChannelMode(QProcess::ForwardedErrorChannel);
  QElapsedTimer since;
  since.start();
  run.start(QCoreApplication::applicationFilePath(), {mode});
  // One arrival may hold several lines, hence the inner loop. The outer one ends when the process
  // has closed its output.
  while (run.waitForReadyRead())
    while (run.canReadLine()) times[run.readLine().trimmed()].push_back(elapsedOf(since));
  run.waitForFinished();
  if (run.exitStatus() != QProcess::NormalExit || run.exitCode() != 0) qFatal("a run failed");
}

} // namespace

int main(int argc, char** argv) {
  prepareUnattendedRun();
  // An argument marks a measured run. Neither branch returns, so what follows belongs to the
  // measuring process alone.
  if (argc > 1) {
    const QGuiApplication application(argc, argv);
    // QGuiApplication takes over the locale of the environment, and libmpv insists on "C" for
    // numbers, so this has to follow the application's construction.
    std::setlocale(LC_NUMERIC, "C");
    argv[1] == std::string_view("empty") ? runEmptyWindow() : runProgram();
  }

  Benchmark benchmark(argc, argv);
  const Peers peers({.size = {.filmRows = 100'000}});
  setUpHousehold(peers);
  // Child processes inherit the environment: this is how they find the data filled in above and
  // the peers of this process.
  qputenv("TAVLO_DATA", Paths::data().toUtf8());
  for (const auto& [name, value] : endpointsOf(peers).variables())
    qputenv(name.constData(), value.toUtf8());

  QMap<QByteArray, Times> times;
  // The two modes take turns, so a slow spell of the machine falls on both and not on one median.
  for (int run = 0; run < runs; ++run)
    for (const char* mode : {"empty", "program"}) timeRun(mode, times);

  const double empty = median(times["empty"]);
  report("from the start of the process to an empty window", empty, "ms");
  report("to the splash", median(times["splash"]), "ms");
  report("to the start section, drawn behind it", median(times["section"]), "ms");
  report("to the start section, as the splash parts", median(times["revealed"]), "ms",
         1.5 * empty + splashMinimum);
  benchmark.finish();
}
