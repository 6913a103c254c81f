// What the program holds, with 100,000 titles: after 200 pages of films and series, with 50 pages
// of films one upon the other, and once all its sections have been visited, beside an empty window
// that plays a film. The provider is a process of its own.

#include "cards/open_title.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "playback/screen/playback_video.h"
#include "shell/shell.h"
#include "store/store.h"
#include "ui/pictures/pictures.h"

#include <QProcess>

namespace {

/// A provider with 100,000 titles, and a backend.
class Provider {
public:
  Provider() {
    // Only the child's error output is passed on; its standard output stays readable here, since
    // the line with the addresses arrives on it.
    _process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    _process.start(QCoreApplication::applicationDirPath() + "/tavlo-peers", {"--titles", "100000"});
    require(waitUntil([this] { return _process.canReadLine(); }, 60s), "no provider came up");
    _addresses = *json::parse(_process.readLine());
  }
  ~Provider() {
    // A QProcess must not be destroyed while its child runs, so the end is waited for after the
    // kill.
    _process.kill();
    _process.waitForFinished();
  }
  QString address() const { return json::text(json::at(_addresses, "address")); }
  QString backend() const { return json::text(json::at(_addresses, "backend")); }

private:
  QProcess _process;
  Json _addresses;
};

double residentNow() {
#ifdef __GLIBC__
  // Gives freed heap pages back to the system first; otherwise memory that glibc merely keeps for
  // reuse would count as held.
  malloc_trim(0);
#endif
  return memory("VmRSS:");
}

double residentOfAnEmptyWindow(const QString& film) {
  QQuickWindow window;
  window.resize(1280, 720);
  window.show();
  PlaybackVideo video(window.contentItem());
  video.setSize(window.size());
  const auto engine = EnginePlayer::create();
  video.setEngine(engine.get());
  engine->open({.url = film});
  require(waitUntil([&] { return engine->position() > 3; }), "the film did not play");
  const double resident = residentNow();
  // The capture calls dispose once, when the lambda is made, and each poll only looks at the
  // result. In the body it would be called again at every poll. Waiting here keeps the engine's
  // teardown out of later readings.
  require(waitUntil([ended = SafePlayer::dispose(engine)] { return ended.isResolved(); }),
          "it did not end");
  return resident;
}

void moveIn(Journey& tv, const Provider& provider) {
  Source source = sourceOf(tv.peers.panel());
  source.url.replace(tv.peers.address(), provider.address());
  tv.moveIn({.sources = {source}, .settings = {{"perf_mode", "high"}}});
  // The backend is swapped before the start, so that the program finds the separate process from
  // its first request on.
  Endpoints services = Endpoints::get();
  services.backend = provider.backend();
  Endpoints::set(services);
  tv.start();
  require(tv.waitForPage("shell"), "the program did not start");
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    require(finished(CatalogImport::get().run(source, kind)).succeeded(), "the import failed");
  Clock::advance(2min); // what the program puts off after its start
  idle(5s);
}

Cards newest(MediaKind kind, int count) {
  return answerOf(CatalogDb::page(Store::get().sources().current()->id, kind, Audience::current(),
                                  {.limit = count}));
}

// Empties the picture cache before reading, so that a difference between two readings shows what
// the pages themselves leave behind.
double withoutPictures() {
  idle(1s);
  Pictures::get().evictAll();
  return residentNow();
}

void visitPages() {
  // With the 40 series this makes 200 pages. The order is 5 films, 40 series, 155 films, so the
  // first ten visits open five of each kind, and what either kind loads once is already in the
  // baseline.
  const Cards films = newest(MediaKind::vod, 160);
  double afterTen = 0;
  for (int visited = 0;
       const VariantGroup& card : films.first(5) + newest(MediaKind::series, 40) + films.mid(5)) {
    detach(openTitle(TitleRequest::of(card)));
    idle(300ms);
    Pages::get().closeAbove();
    if (++visited == 10) afterTen = withoutPictures();
  }
  report("after 200 pages, beyond that after ten", withoutPictures() - afterTen, "MB", 30);
}

/// As "More like this" leads on from film to film.
void goDeep() {
  // The visit of the 200 pages ended with an emptied picture cache, so the pictures of these 50
  // films count in full. The pages are closed only after the second reading.
  const double before = residentNow();
  for (const VariantGroup& card : newest(MediaKind::vod, 50)) {
    detach(openTitle(TitleRequest::of(card)));
    idle(1s);
  }
  report("50 films deep, with their pictures", residentNow() - before, "MB", 450);
  Pages::get().closeAbove();
  idle(1s);
}

void visitAllSections(Journey& tv, double empty) {
  auto& shell = *Pages::get().root()->findChild<Shell*>();
  // Counts through the enum's values from 0, so they must have no gaps, and a section placed after
  // sports would not be visited.
  for (int id = 0; id <= int(SectionId::sports); ++id) {
    const QString section = nameOf(SectionId(id));
    shell.choose(section);
    idle(3s);
    tv.press("Down*8 Right*8");
    Pages::get().closeAbove();
    idle(1s);
    report(qPrintable(u"resident, after "_qs + section), residentNow(), "MB");
  }
  report("beyond the empty window, after all sections", residentNow() - empty, "MB");
}

void measureProgram(Journey& tv, double empty) {
  // Lives until all measurements are done, as the program loads from it throughout; its process
  // ends on return.
  const Provider provider;
  moveIn(tv, provider);
  visitPages();
  goDeep();
  visitAllSections(tv, empty);
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);
  Journey tv;
  // Read before the program starts but with the journey already set up, so what the journey holds
  // by then is in both readings and drops out of the difference.
  const double empty = residentOfAnEmptyWindow(tv.peers.filmUrl());
  report("resident, an empty window that plays a film", empty, "MB");

  measureProgram(tv, empty);
  benchmark.finish();
}
