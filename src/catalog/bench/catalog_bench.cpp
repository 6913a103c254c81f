// Imports a panel's list of 100,000 films beside the least that any import must do, asks the
// catalog for pages and searches, and parses a playlist of as many entries.
// Usage: catalog_bench [LIST.json]   (without a file, the list of the demo household)

#include "base/files.h"
#include "base/http.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "peers/peers.h"
#include "sources/m3u_parser.h"
#include "sources/xtream_service.h"
#include "store/store.h"
#include "support/measuring.h"
#include "support/waits.h"

#include <QFile>
#include <simdjson.h>
#include <sqlite3.h>

#include <cstdio>
#include <random>

namespace {

constexpr int rowCount = 100'000;
constexpr int rounds = 7;
constexpr MediaKind films = MediaKind::vod;

/// simdjson reads the list, and SQLite writes its rows and two indexes.
void floorImport(const QString& list, const QString& database) {
  sqlite3* db = nullptr;
  sqlite3_open(qUtf8Printable(database), &db);
  const auto run = [&](const char* sql) { sqlite3_exec(db, sql, nullptr, nullptr, nullptr); };
  // The BEGIN at the end opens one transaction for all rows and both indexes, closed by the COMMIT
  // further down. A commit for each row would swamp what is being measured.
  run("PRAGMA journal_mode=WAL; PRAGMA synchronous=NORMAL; PRAGMA temp_store=MEMORY;"
      "PRAGMA wal_autocheckpoint=0;"
      "CREATE TABLE card(id TEXT PRIMARY KEY, name TEXT, cover TEXT, cat TEXT, rating REAL, "
      "ext TEXT, added INT) WITHOUT ROWID; BEGIN");
  // With automatic checkpoints off as well, the rows stay in the write-ahead log, and copying them
  // into the database file isn't part of the floor's time.
  sqlite3_db_config(db, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
  sqlite3_stmt* put = nullptr;
  sqlite3_prepare_v2(db, "INSERT OR REPLACE INTO card VALUES(?,?,?,?,?,?,?)", -1, &put, nullptr);
  // The order is that of the statement's parameters: "rating_5based" is found at index 4 and bound
  // as parameter 5, the rating. Keys that aren't listed are passed over.
  constexpr std::string_view columns[] = {"stream_id",   "name",          "stream_icon",
                                          "category_id", "rating_5based", "container_extension",
                                          "added"};
  simdjson::ondemand::parser parser;
  const simdjson::padded_string text = simdjson::padded_string::load(list.toStdString());
  simdjson::ondemand::document rows = parser.iterate(text);
  for (auto row : rows.get_array()) {
    for (auto field : row.get_object()) {
      const auto column = std::ranges::find(columns, std::string_view(field.unescaped_key()));
      if (column == std::end(columns)) continue;
      simdjson::ondemand::value value = field.value();
      // Strings are unescaped, while anything else is bound as its raw token. A number thus
      // arrives as text, and the column's type turns it back into a number.
      const bool isText = value.type() == simdjson::ondemand::json_type::string;
      const std::string_view bytes = isText ? value.get_string().value() : value.raw_json_token();
      // SQLITE_STATIC makes no copy: the bytes belong to the parser or to the loaded text and must
      // stay in place until the step below has run.
      sqlite3_bind_text(put, int(column - columns) + 1, bytes.data(), int(bytes.size()),
                        SQLITE_STATIC);
    }
    sqlite3_step(put);
    sqlite3_reset(put);
  }
  sqlite3_finalize(put);
  // Built once the rows are in, which costs less than keeping both up to date through every
  // insert.
  run("CREATE INDEX by_cat ON card(cat, added); CREATE INDEX by_name ON card(name); COMMIT");
  sqlite3_close(db);
}

// A failed import ends the run, so its time can't slip into the medians.
qint64 cardsOf(const ImportOutcome& outcome) {
  if (!outcome.succeeded()) qFatal("%s", qUtf8Printable(outcome.sentence()));
  return outcome.n;
}

void measureImport(const Source& panel, const QString& list) {
  // Fetched once, ahead of the rounds, so that the panel's answer isn't part of any time.
  const QList<Category> categories = answerOf(Catalog(panel).categories(films));
  Times floor;
  Times import;
  Times ratio;
  Times growth;
  qint64 cards = 0;
  for (int round = 0; round < rounds; ++round) {
    // Each round gets a new folder, and the floor's database and the copied list go with it when
    // the round ends.
    const QTemporaryDir folder(Paths::data(u"floor"_qs));
    floor.push_back(millisecondsOf([&] { floorImport(list, folder.filePath(u"floor.db"_qs)); }));

    // Outside the measured part: it lets every round import into an empty catalog, not over the
    // rows of the round before.
    wait(CatalogDb::remove(panel.id));
    const QString download = folder.filePath(u"list.json"_qs);
    // The import gets a copy of its own, so that `list` is left for the next round whatever
    // becomes of the file.
    QFile::copy(list, download);
    // Memory is watched around the timed import alone; the floor's parser and database are gone by
    // then.
    growth.push_back(peakGrowthOf([&] {
      import.push_back(millisecondsOf([&] {
        cards = cardsOf(finished(CatalogDb::importFile(panel.id, films, download, categories)));
      }));
    }));
    // Divided within the round, where both ran one after the other under much the same load. The
    // median is then taken of these ratios, which isn't the ratio of the two medians.
    ratio.push_back(import.back() / floor.back());
    finished(CatalogDb::hasCatalog(panel.id, films)); // behind the checkpoint
  }
  std::printf("%lld MB of list, %lld cards; medians of %d rounds\n", QFile(list).size() / 1'000'000,
              cards, rounds);
  report("floor: simdjson and SQLite alone", median(floor), "ms");
  report("import: read, clean, group, write", median(import), "ms");
  report("import / floor", median(ratio), "x", 3);
  report("memory growth, worst round", std::ranges::max(growth), "MB", 150);
}

/// Small rows take far more memory than they have bytes.
void measureFlood(const Source& panel) {
  constexpr int flood = 7'000'000;
  const QString list = Paths::data(u"flood.json"_qs);
  QFile file(list);
  if (!file.open(QFile::WriteOnly)) qFatal("the flood can't be written");
  // Rows such as {"stream_id":1}, the first behind a bracket and the others behind commas, come to
  // about 153 MB. They are written out before the measuring starts, so making them doesn't count
  // as growth.
  for (int id = 1; id <= flood; ++id)
    file.write((id == 1 ? "[" : ",") + QByteArray(R"({"stream_id":)") + QByteArray::number(id) +
               '}');
  file.write("]");
  file.close();
  const double growth = peakGrowthOf([&] {
    // Here success is the failure: the import has to turn such a list down, and the growth up to
    // that point is what gets reported.
    if (finished(CatalogDb::importFile(panel.id, films, list, {})).succeeded())
      qFatal("the flood was taken for a catalog");
  });
  report("memory growth by a list of 7,000,000 tiny rows", growth, "MB", 1500);
}

void measureHold(const Source& panel) {
  Times whole;
  Times waited;
  Times computed;
  // The full path through CatalogImport, download included, unlike the ready file that
  // `measureImport` hands over.
  const auto import = [&] { cardsOf(finished(CatalogImport::get().run(panel, films))); };
  for (int round = 0; round < 5; ++round) {
    const StretchWatch work;
    // One import yields three numbers: the inner call takes its whole time, the outer one the
    // longest hold around it, and `work`, started just before, the longest stretch of computing.
    // Comparing the last two tells waiting from work.
    waited.push_back(longestHoldOf([&] { whole.push_back(millisecondsOf(import)); }));
    computed.push_back(work.longest());
  }
  report("download and import over the stored catalog", median(whole), "ms");
  reportSpread("longest hold of the interface thread meanwhile", waited, "ms", 8, 50);
  report("  its own longest work", median(computed), "ms");
}

void measurePages(const QString& id, const char* what, const std::vector<PageQuery>& queries,
                  std::optional<double> most, const Audience& audience = Audience::unrestricted()) {
  // Each query runs once, so the median goes across different queries and not across repeats. One
  // slow order would vanish in it, which is why the slowest is reported as well.
  Times times;
  for (const PageQuery& query : queries)
    times.push_back(millisecondsOf([&] { answerOf(CatalogDb::page(id, films, audience, query)); }));
  report(what, median(times), "ms", most);
  report("  the slowest of them", std::ranges::max(times), "ms");
}

void measureQueries(const QString& id) {
  // The keys of the counts are the category ids. Six orders give 12 queries over all films, and up
  // to 20 categories give as many as 120 more.
  const QStringList categories = answerOf(CatalogDb::counts(id, films)).keys();
  std::vector<PageQuery> ofAll;
  std::vector<PageQuery> ofCategory;
  for (const CatalogOrder sort :
       {CatalogOrder::NewestAdded, CatalogOrder::OldestAdded, CatalogOrder::Year,
        CatalogOrder::Rating, CatalogOrder::Title, CatalogOrder::ReleaseDate}) {
    ofAll.push_back({.sort = sort, .excludeAdult = false});
    ofAll.push_back({.sort = sort, .minYear = 2000});
    for (const QString& category : categories.mid(0, 20))
      ofCategory.push_back({.catId = category, .sort = sort});
  }

  // Beginnings as they are typed, whole titles, and titles with a slip.
  std::vector<PageQuery> searches;
  // The fixed seed picks the same titles from the same list on every run, so that results can be
  // compared.
  std::mt19937 random(7);
  // Titles are drawn from the first 400 cards by rating. There must be at least one, since the
  // draw takes a remainder by their number.
  const Cards cards = answerOf(
      CatalogDb::page(id, films, Audience::unrestricted(), {400, 0, {}, {}, CatalogOrder::Rating}));
  for (int i = 0; i < 30; ++i) {
    const QString title = cards[qsizetype(random() % cards.size())].item.name;
    // Three searches a title, 90 in all. With i = 2, "Harbour Nights" is typed as "Harbo", in
    // full, and as "Harbour Nightq"; beginnings run from 3 to 10 letters.
    for (const QString& typed : {title.left(3 + i % 8), title, title.chopped(1) + u'q'})
      searches.push_back({.query = typed});
  }
  measurePages(id, "first page of all films, in every order", ofAll, 10);
  // Hides the first and the last category, so at least one has to exist.
  const Audience::Hidden hidden{.keys = {{{}, {categories.first(), categories.last()}, {}}}};
  measurePages(id, "the same with hidden categories", ofAll, 10,
               {ParentalFilter::forAdults(), id, {{id, hidden}}});
  measurePages(id, "the same for a child", ofAll, {}, {ParentalFilter::forKids({}), id});
  measurePages(id, "first page of a category, in every order", ofCategory, 10);
  measurePages(id, "search", searches, 30);
  report("curated rows and sagas", millisecondsOf([&] {
           answerOf(CatalogDb::curated(id, films, Audience::unrestricted(), 24));
         }),
         "ms");
}

/// What a start asks about a household's stars: a third are of this source.
void measureStars(const QString& id) {
  QSet<QString> titles;
  for (const VariantGroup& card : answerOf(CatalogDb::page(id, films, Audience::unrestricted(),
                                                           {100, 0, {}, {}, CatalogOrder::Rating})))
    titles << card.item.name;
  // The set swallows films of the same name, so made-up titles are added until its size is right
  // and not a fixed number of times: 97 distinct names get 203 more.
  for (int i = 0; titles.size() < 300; ++i) titles << u"Lost Lanterns of %1"_qs.arg(i);
  Times times;
  for (int round = 0; round < 5; ++round)
    times.push_back(millisecondsOf([&] { finished(CatalogDb::namesWithoutMark(id, titles)); }));
  report("names of 300 rated films", median(times), "ms", 300);
}

void measurePlaylist(const Peers& peers) {
  QString text = u"#EXTM3U\n"_qs;
  // One `arg` call fills all four places in a single pass, so a "%2" inside a film's name isn't
  // taken for a place to fill.
  for (const auto& film : peers.household().films)
    text += uR"(#EXTINF:-1 tvg-id="" tvg-name="%1" tvg-logo="%2" group-title="Films, %3",%1)"
            u"\nhttp://panel.test/movie/user/password/%4.mkv\n"_qs.arg(
                film.name, peers.address() + film.poster(), film.genre, QString::number(film.id));
  Times times;
  for (int round = 0; round < 3; ++round) {
    // New in each round and declared outside the timed part, so freeing the entries isn't counted
    // as parsing.
    M3uCatalog playlist;
    times.push_back(millisecondsOf([&] { playlist = M3uCatalog::parse(text); }));
    if (playlist.entries.size() < rowCount) qFatal("entries are missing");
  }
  report("playlist of 100,000 entries parsed", median(times), "ms", 1000);
}

} // namespace

int main(int argc, char** argv) {
  // Set ahead of the application, since Qt picks its platform when that starts. It lets the
  // benchmark run without a display.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  Benchmark benchmark(argc, argv);
  wait(Store::get().init());

  Peers peers({.size = {.filmRows = rowCount}});
  const Peers::Source typed = peers.panel();
  const Source panel{"bench",   SourceType::xtream, typed.name,
                     typed.url, typed.user,         typed.password};
  Store::get().sources().add(panel);
  const QString list = argc > 1 ? QString::fromLocal8Bit(argv[1]) : Paths::data(u"list.json"_qs);
  // Without a file on the command line, the list is downloaded once from the peers' panel, before
  // any measuring.
  if (argc < 2) answerOf(XtreamService(panel).downloadCatalogTo(films, list));

  // Goes first because the last round leaves its catalog in place: the queries and the stars read
  // it, and `measureHold` imports over it.
  measureImport(panel, list);
  measureQueries(panel.id);
  measureStars(panel.id);
  measureHold(panel);
  measurePlaylist(peers);
  measureFlood(panel);
  benchmark.finish();
}
