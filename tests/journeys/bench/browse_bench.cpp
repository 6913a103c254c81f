// Uses the films section of the running program on a panel of 100,000 titles, with full effects:
// the way from a key to the section's rows and to a category's wall, the longest stretch of work on
// the interface thread under a held key, and what the passed cards were asked about.

#include "browse/catalog_browser.h"
#include "catalog/catalog_refresh.h"
#include "journeys/bench/time_to_frame.h"
#include "journeys/harness/journey.h"
#include "shell/shell.h"
#include "store/store.h"
#include "support/measuring.h"
#include "ui/pages/page.h"
#include "ui/pages/pages.h"

namespace {

constexpr int titleCount = 100'000;
constexpr double frameTime = 16;
constexpr Millis keyRepeat = 33ms;

/// Unlike `Remote::press`, it leaves the drawing to the window's own pace.
void tap(Journey& tv, const QString& key) {
  tv.keyDown(key);
  tv.keyUp(key);
}

CatalogBrowser* films() { return Pages::get().root()->findChild<CatalogBrowser*>(); }

void openFilms() { emit CategoryOpener::get().sectionWanted(MediaKind::vod); }

/// A visit leaves the snapshot; each change of source then builds the section that is open anew,
/// and the others once they are visited.
void measureSection(Journey& tv, const Source& panel, const Source& other) {
  const auto showsRows = [] { return films() && films()->view() == CatalogBrowser::Rows; };
  report("section, first visit, from the database", timeToFrame(tv, openFilms, showsRows), "ms");
  Times times, work;
  for (int round = 0; round < 5; ++round) {
    Pages::get().root()->findChild<Shell*>()->choose("live");
    for (const Source* source : {&other, &panel}) {
      idle(2s);
      Store::get().sources().select(source->id);
    }
    idle(3s);
    require(!films(), "the section was kept");
    const double before = threadMs();
    times.push_back(timeToFrame(tv, openFilms, showsRows));
    work.push_back(threadMs() - before);
  }
  report("section, from its snapshot", median(times), "ms", 100);
  report("  of which processor time of the interface thread", median(work), "ms");
  require(waitUntil([] { return !films()->isWaiting(); }), "the database was not read");
  idle(3s);
}

void measureWalls(Journey& tv) {
  Times times;
  for (const Category& category : QList(films()->categories()->shown())) {
    times.push_back(timeToFrame(
        tv, [&] { CategoryOpener::get().open(MediaKind::vod, category.id); },
        [] { return films()->wall()->cards()->count() > 0; }));
    idle(1500ms);
    films()->goBack();
    idle(1500ms);
  }
  report("a category's wall", median(times), "ms", 50);
  report("  the slowest", std::ranges::max(times), "ms");
}

/// Gives how many titles the provider and the movie database were asked about meanwhile.
int measureHeldKey(Journey& tv, const char* what, const QStringList& keys, int presses) {
  idle(2s);
  tv.peers.clearRequests();
  const StretchWatch watch;
  for (const QString& key : keys)
    for (int press = 0; press < presses; ++press) {
      tap(tv, key);
      idle(keyRepeat);
    }
  const int asked = tv.peers.count("get_vod_info") + tv.peers.count("/tmdb/match");
  idle(1s);
  report(what, watch.longest(), "ms", frameTime);
  return asked;
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);
  Journey tv({.size = {.filmRows = titleCount}});
  const Source panel = sourceOf(tv.peers.panel());
  const Source other = sourceOf(tv.peers.playlist());
  tv.moveIn(
      {.sources = {panel, other}, .settings = {{"start_screen", "live"}, {"perf_mode", "high"}}});
  tv.start();
  require(tv.waitForPage("shell"), "the program did not start");
  Clock::advance(2min); // what the program puts off after its start is not the section's
  require(finished(CatalogRefresh::ifDue(panel, MediaKind::vod)).succeeded(), "no import");
  idle(5s);

  measureSection(tv, panel, other);
  measureWalls(tv);
  measureHeldKey(tv, "longest stretch, along a row and back", {"Right", "Left"}, 10);
  measureHeldKey(tv, "longest stretch, down the rows and up", {"Down", "Up", "Down"}, 12);
  CategoryOpener::get().open(MediaKind::vod, {});
  const int asked = measureHeldKey(tv, "longest stretch, 300 lines down the wall", {"Down"}, 300);
  require(films()->wall()->cards()->current() > 1000, "the focus did not get far");
  report("  passed cards whose facts were asked for", asked, "", 0);
  benchmark.finish();
}
