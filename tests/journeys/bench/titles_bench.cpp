// Opens the pages of films and series in the running program, with 100,000 titles and full effects:
// the time to a page, a held key in a season of 500 episodes, and requests.

#include "cards/open_title.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "details/series/series_page.h"
#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "store/store.h"
#include "ui/pages/pages.h"

namespace {

constexpr double pageTime = 100;
// Milliseconds: about one frame at 60 Hz.
constexpr double frameTime = 16;

// Imports the kind for the current source, then reads the first page of its cards. A source must
// be current, as it is dereferenced unchecked, so this follows the start of the program.
Cards newest(MediaKind kind, int count) {
  const Source source = *Store::get().sources().current();
  require(finished(CatalogImport::get().run(source, kind)).succeeded(), "the import failed");
  return answerOf(CatalogDb::page(source.id, kind, Audience::current(), {.limit = count}));
}

void closePage() {
  Pages::get().closeAbove();
  idle(400ms);
}

// Takes two times for each opening: until the page is drawn, and the processor time this thread
// used meanwhile. The idle time and the closing lie outside both.
void measureOpening(Journey& tv, const char* kind, const Cards& cards) {
  Times work, drawn;
  for (const VariantGroup& card : cards) {
    QElapsedTimer timer;
    timer.start();
    const double before = threadMs();
    detach(openTitle(TitleRequest::of(card)));
    drawn.push_back(drawnAt(tv.window(), timer));
    work.push_back(threadMs() - before);
    idle(600ms);
    closePage();
  }
  std::printf("%s\n", kind);
  // The first opening is reported by itself because it also pays for what later ones find ready;
  // the median would hide it.
  report("  the first of the run, processor time", work.front(), "ms", pageTime);
  report("  median, processor time", median(work), "ms", pageTime);
  report("  median, until drawn", median(drawn), "ms", pageTime);
}

// Three visits may cost one request, so the second and third have to do without. Requests to the
// panel are divided by the film's versions: three requests for three versions make 1.
void countRequests(Journey& tv, const VariantGroup& film) {
  tv.peers.clearRequests();
  for (int visit = 0; visit < 3; ++visit) {
    detach(openTitle(TitleRequest::of(film)));
    idle(1s);
    closePage();
  }
  report("three visits: requests to the movie database",
         tv.peers.count("/tmdb/match?title=" + film.item.cardTitle()), "", 1);
  report("three visits: requests to the panel, per version",
         double(tv.peers.count("get_vod_info")) / double(film.versions.size()), "", 1);
}

void measureLongSeason(Journey& tv) {
  // Five hundred episodes share 60 pictures, as the number is taken modulo 60.
  Json episodes = Json::array();
  for (int number = 1; number <= 500; ++number)
    episodes.push_back(
        {{"id", number},
         {"episode_num", number},
         {"title", u"Day %1"_qs.arg(number)},
         {"info",
          {{"plot", u"The fog comes back. "_qs.repeated(12)},
           {"movie_image", tv.peers.pictureUrl("backdrop", QString::number(number % 60))}}}});
  // The answer has to be in place before the title opens and asks for its episodes.
  tv.peers.serve("/player_api.php", json::bytes({{"episodes", {{"1", episodes}}}}));

  detach(openTitle({{.kind = MediaKind::series, .id = "1", .name = "Days"}}));
  require(tv.waitForFocus("Play S1E1") && tv.choose("Episodes"), "the episodes did not come");
  idle(1s);
  // Starts after the page has settled, so the stretch is that of scrolling and not of building the
  // page.
  const StretchWatch watch;
  tv.keyDown("Down");
  // The first press leads from episode 1 to 2 and the 498 repeats to 500, at about 30 a second.
  for (int row = 2; row < 500; ++row) {
    idle(33ms);
    tv.keyRepeat("Down");
  }
  tv.keyUp("Down");
  report("longest stretch, Down held through 500 episodes", watch.longest(), "ms", frameTime);
  // Without this check, a focus that stuck early would pass for a smooth scroll.
  require(tv.focused() == u"E500 Day 500", "the last episode was not reached");
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);

  Journey tv({.size = {.filmRows = 100'000}});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .settings = {{"start_screen", "live"}, {"perf_mode", "high"}, {"preload_bg", false}}});
  tv.start();
  require(tv.waitForPage("shell"), "the program did not start");
  // Nine films are for the openings. The tenth is kept for countRequests, which needs a film whose
  // page has not been opened before.
  const Cards films = newest(MediaKind::vod, 10);
  const Cards series = newest(MediaKind::series, 9);
  Clock::advance(2min); // what the program puts off after its start is not the pages'
  idle(5s);

  measureOpening(tv, "a film's page", films.first(9));
  measureOpening(tv, "a series' page", series.first(9));
  countRequests(tv, films[9]);
  measureLongSeason(tv);
  benchmark.finish();
}
