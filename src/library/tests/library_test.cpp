/*
 * Checks how exports are read and imported, how favourites of several sources merge, and how the
 * tabs of the library scroll. The reading test needs nothing but text; the others share a fixture
 * that prepares the store and adds a test panel as the source. What happens asynchronously is
 * either waited for directly or polled until the expected state appears.
 */
#include "catalog/catalog_db.h"
#include "library/favorites/my_list.h"
#include "library/lists/list_import.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/focus/focus_tile.h"
#include "ui/focus/navigator.h"
#include "ui/testing/test_window.h"
#include "ui/theme/perf.h"

namespace {

using Rows = QList<ListImport::Row>;

TEST(ListExport, IsReadInEveryUsualShape) {
  // Among the cases are a byte order mark, padded headers in odd case, all three line endings,
  // blank lines and a preamble before the real header. "Name" wins over "Title", while "Film"
  // isn't taken for a title column and gives no rows. "Bo" has neither year nor type and still
  // counts. Of "A,1", "A,1", "A,2" and " ,3", the repeat and the row with a blank title are
  // dropped, which leaves two.
  const std::pair<QString, Rows> cases[] = {
      {"Date,Name,Year,URI\n2024,Alba,1999,u\n", {{"Alba", "1999"}}},
      {u"\uFEFF TITLE , Year,Title Type\r\n\r\nAlba,1999,TV Mini Series\rBo"_qs,
       {{"Alba", "1999", true}, {"Bo"}}},
      {"Title,Name\nno,yes", {{"yes"}}},
      {"Letterboxd list export v7\nDate,Name,Tags,URL,Description\n2024-05-01,Mine,,u,\n\n"
       "Position,Name,Year,URL,Description\n1,Alba,1999,u,\n",
       {{"Alba", "1999"}}},
      {"Letterboxd list export v7\n", {}},
      {"Name\n\"Go, \"\"Bo\"\"\nGo\"", {{"Go, \"Bo\"\nGo"}}},
      {"Name,Year\nA,1\nA,1\nA,2\n ,3", {{"A", "1"}, {"A", "2"}}},
      {"Name,Year\n", {}},
      {"Film,Year\nAlba,1999", {}},
      {"", {}},
  };
  for (const auto& [text, rows] : cases) EXPECT_EQ(ListImport::parse(text), rows) << text;
}

// Members are initialised before the constructor's body runs, so the peers exist when their panel
// is added; the store has to be ready before it takes a source.
struct Library : testing::Test {
  Library() {
    wait(store.init());
    store.sources().add(sourceOf(peers.panel()));
  }
  static MediaItem film(const QString& id, const QString& name, double rating = 0) {
    return {.id = id, .name = name, .rating = rating};
  }

  Store& store = Store::get();
  Peers peers{{.size = {.films = 5, .series = 1}}};
};

TEST_F(Library, AnImportListsWhatItFindsOnceAndNamesTheRest) {
  const QString source = store.sources().currentId();
  const QList films{film("1", "Harbour"), film("2", "Meteor")};
  ASSERT_TRUE(wait(CatalogDb::replaceAll(source, MediaKind::vod, {},
                                         {{films[0], {films[0]}}, {films[1], {films[1]}}})));
  // "METEOR" differs from the first row only in case, so it must lead to the same film and not add
  // a second item.
  const Rows rows{{"Meteor"}, {"Nowhere", "2001"}, {"Harbour"}, {"METEOR"}};

  // The third of four rows is refused, which gives no outcome at all. Finding nothing is
  // different: that import succeeds with zero added. The count of lists below proves that neither
  // left one behind.
  EXPECT_FALSE(
      wait(ListImport::importInto(source, rows, "Off", [](auto done) { return done < 3; })));
  EXPECT_EQ(wait(ListImport::importInto(source, {{"Nowhere"}}, "None"))->added, 0);
  EXPECT_EQ(store.lists().all().size(), 1) << "only the household's";

  const auto outcome = wait(ListImport::importInto(source, rows, "Mine"));
  ASSERT_TRUE(outcome);
  EXPECT_EQ(outcome->unmatched, QStringList{"Nowhere (2001)"});
  const MediaList list = store.lists().all().last();
  ASSERT_EQ(list.items.size(), 2);
  // The catalog has Harbour first and the file has Meteor first; the list follows the file.
  EXPECT_EQ(list.items.first().name, "Meteor");
}

TEST_F(Library, ALongImportTellsItsProgressAndKeepsTheOrder) {
  Rows rows;
  QStringList titles;
  for (int row = 0; row < 5000; ++row) rows.append({titles.emplace_back(u"Part %1"_qs.arg(row))});
  qsizetype told = 0;
  // Each call must report exactly one row more than the last. A skipped, repeated or disordered
  // count would return false and call the import off.
  const auto outcome = wait(ListImport::importInto(store.sources().currentId(), rows, "Long",
                                                   [&](qsizetype done) { return done == ++told; }));
  ASSERT_TRUE(outcome);
  EXPECT_EQ(told, 5000);
  // Rows without a year are named by their bare title, with no empty brackets, so the titles can
  // be compared directly.
  EXPECT_EQ(outcome->unmatched, titles);
}

TEST_F(Library, ATitleOfTwoSourcesIsOneFavouriteAndLeavesBoth) {
  // Harbour is stored once for each source, as "1" and as "7", and should appear as a single card.
  store.favorites().toggle(film("1", "Harbour", 6));
  store.favorites().toggle(film("2", "Zenith", 9));
  store.sources().add(sourceOf(peers.playlist()));
  store.favorites().toggle(film("7", "Harbour", 6));
  store.favorites().toggle(film("8", "Meteor", 7));

  MyList favorites;
  const auto& cards = *static_cast<CardsModel*>(favorites.titles());
  const auto shows = [&](const QStringList& ids) {
    return waitUntil([&] {
      return std::ranges::equal(cards.rows(), ids, {}, [](auto& card) { return card.item().id; });
    });
  };
  // The first step sorts by name: Harbour, Meteor, Zenith. The second sorts by rating, highest
  // first: 9, 7, 6.
  favorites.nextSort();
  ASSERT_TRUE(shows({"7", "8", "2"}));
  favorites.nextSort();
  ASSERT_TRUE(shows({"2", "8", "7"}));

  favorites.setSelecting(true);
  // Row 1 is chosen twice and so ends up unselected. Zenith and Harbour are removed, and Harbour
  // has to leave both sources for the final count to be one.
  for (const int row : {0, 1, 2, 1}) favorites.choose(cards.at(row));
  favorites.removeSelected();
  EXPECT_TRUE(shows({"8"}));
  EXPECT_EQ(store.favorites().ofAllSources().size(), 1);
}

TEST_F(Library, TheTabsStandStillUnlessTheLastOneLiesBeyondTheEdge) {
  Perf::applyMode("low", false); // no transitions
  TestWindow window;
  window.openQml("import Tavlo.Library\nPage { LibraryScreen { anchors.fill: parent } }");
  // At 1280 the last tab fits, so focusing it must not move the first. At 480 the row has to
  // scroll, which shifts the first tab and brings the last one within the right edge.
  for (const auto& [width, standStill] : {std::pair(1280, true), std::pair(480, false)}) {
    window.window().resize(width, 720);
    ASSERT_TRUE(window.goTo("Favorites"));
    const FocusTile* first = window.focusedTile();
    const QRectF before = Focus::placeOf(first);
    ASSERT_TRUE(window.goTo("History"));
    EXPECT_EQ(Focus::placeOf(first) == before, standStill) << width;
    EXPECT_LE(Focus::placeOf(window.focusedTile()).right(), width);
  }
}

} // namespace
