// Searches in the running program, with 100,000 titles in each of two sources, 20,000 channels and
// a guide of 5,000 of them, and opens a library of 2,000 favourites.

#include "catalog/catalog_db.h"
#include "catalog/catalog_refresh.h"
#include "guide/xmltv/xmltv_guide.h"
#include "journeys/bench/time_to_frame.h"
#include "library/favorites/my_list.h"
#include "search/search.h"
#include "store/store.h"
#include "ui/pages/page.h"
#include "ui/pages/pages.h"
#include "ui/pages/search_requests.h"

#include <QDir>

namespace {

// Besides limiting the page of cards, it sets, halved, the mark at which the library counts as
// filled; the reported label spells the number out and has to be changed with it.
constexpr int favoriteCount = 2000;

template <class Controller> Controller* inShell() {
  return Pages::get().root()->findChild<Controller*>();
}

/// Two days of half-hour programmes, with 50,000 different titles.
void storeGuide(const DemoHousehold& demo, const Source& source) {
  constexpr qint64 halfHour = 30 * 60 * 1000;
  const qint64 now = Clock::nowMs();
  StoredGuide guide;
  // The title counter runs on across the channels: 5,000 of them with 96 slots take 480,000 steps,
  // so each of the 50,000 titles comes nine or ten times. It is raised before use, so the first
  // programme gets films[1].
  for (int title = 0; const auto& channel : demo.channels.mid(0, 5000))
    for (int slot = 0; slot < 96; ++slot)
      guide.channels[QString::number(channel.id)].push_back(
          {now + slot * halfHour, now + (slot + 1) * halfHour,
           guide.texts->keep(demo.films[++title % 50'000].name.toStdString()),
           guide.texts->keep("")});
  // QFile creates no folders, so the open below needs this one to exist.
  QDir().mkpath(XmltvGuide::dir());
  QFile file(QDir(XmltvGuide::dir()).filePath(Files::safeName(source.id) + ".json"));
  require(file.open(QFile::WriteOnly) && guide.write(file, Clock::now(), "guide"), "no guide");
}

void measureSearch(Journey& tv) {
  // This search is not timed: it may wait up to five minutes for the channels, which would
  // otherwise weigh on the first measured query.
  SearchRequests::get().send("night");
  Search& search = *inShell<Search>();
  require(waitUntil([&] { return !search.isBusy(); }, 300s), "the channels did not come");
  idle(3s);

  QStringList queries{"the", "ou", "sport", "nothing like this", "ÉTÉ"};
  // Adds 15 beginnings of titles, each a character longer than the last and from films far apart:
  // place 3 takes up to 7 characters of film 2,991.
  for (int place = 0; place < 15; ++place)
    queries << tv.peers.household().films[place * 997].work.left(4 + place);
  Times times;
  int programs = 0;
  for (const QString& query : std::as_const(queries)) {
    times.push_back(
        timeToFrame(tv, [&] { search.searchFor(query); }, [&] { return !search.isBusy(); }));
    programs += search.live()->programs()->count();
    idle(500ms);
  }
  // A single query may find no programme, but a sum of zero would mean that the times leave the
  // guide out.
  require(programs > 0, "the guide was not searched");
  reportSpread("from the pause to all results", times, "ms", 100, 90);

  search.searchFor({});
  require(tv.waitForFocus("Search"), "the field has no focus");
  tv.press("OK");
  const StretchWatch watch;
  for (int letter = 0; const QChar typed : tv.peers.household().films.first().work) {
    QKeyEvent key(QEvent::KeyPress, Qt::Key_unknown, {}, typed);
    QCoreApplication::sendEvent(&tv.window(), &key);
    // Letters go in pairs, with 120 ms after the first and 500 ms after the second, so the typing
    // both runs on and pauses.
    idle(++letter % 2 ? 120ms : 500ms);
  }
  require(search.state() == Search::Found, "typing found nothing");
  report("longest stretch while typing", watch.longest(), "ms", 16);
  tv.press("Back");
}

void measureLibrary(Journey& tv, const Source& source) {
  const Cards cards = answerOf(
      CatalogDb::page(source.id, MediaKind::vod, Audience::current(), {.limit = favoriteCount}));
  for (const VariantGroup& card : cards) Store::get().favorites().toggle(card.item);
  idle(3s);
  require(tv.goTo("Library"), "no way to the library");
  // The list may not exist until OK has opened the section, hence the null check. The wait ends at
  // 1,001 titles, not at the last one.
  const double time = timeToFrame(
      tv,
      [&] {
        tv.keyDown("OK");
        tv.keyUp("OK");
      },
      [] { return inShell<MyList>() && inShell<MyList>()->titles()->count() > favoriteCount / 2; });
  report("a library of 2,000 favourites, first visit", time, "ms", 100);
}

} // namespace

int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);
  Journey tv({.size = {.filmRows = 100'000, .channels = 20'000}});
  const Source panel = sourceOf(tv.peers.panel());
  Source other = sourceOf(tv.peers.panel(Account::OneConnection));
  other.id = "other";
  tv.moveIn(
      {.sources = {panel, other}, .settings = {{"start_screen", "home"}, {"perf_mode", "high"}}});
  storeGuide(tv.peers.household(), panel);
  tv.start();
  require(tv.waitForPage("shell"), "the program did not start");
  Clock::advance(2min); // what the program puts off after its start is not the section's
  // The imports run one after the other and are waited for, so neither overlaps the timed
  // searches.
  for (const Source& source : {panel, other})
    require(finished(CatalogRefresh::ifDue(source, MediaKind::vod)).succeeded(), "no import");
  idle(5s);

  measureSearch(tv);
  measureLibrary(tv, panel);
  benchmark.finish();
}
