/*
 * Runs imports of films and series from local peers and checks what then lies in the catalog's
 * database. A test gives the peers a list, a habit or a fault, calls `run` and compares the
 * outcome with the titles that a page of the database shows. Failures are checked from both sides:
 * the kind that is reported, and the stored catalog, which has to stay as it was. The sources
 * share one id, so a second import meets what the first one stored.
 */
#include "base/app_log.h"
#include "base/files.h"
#include "catalog/catalog.h"
#include "catalog/catalog_cache.h"
#include "catalog/catalog_import.h"
#include "catalog/database/sqlite.h"
#include "peers/habits.h"
#include "peers/peers.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "store/title_in_use.h"
#include "stored_catalog.h"
#include "support/secret_search.h"

#include <QDir>

#ifndef Q_OS_WIN
#include <csignal>
#include <sys/resource.h>
#endif

namespace {

using testing::HasSubstr;

// The peers look for it as a part of the address. Requests for a single category carry the same
// action, so a fault set on it can meet those too.
const QString filmList = "action=get_vod_streams";

class Import : public testing::Test {
protected:
  // The members below are initialised before this body runs, so `source` is already the panel's
  // when it is added.
  Import() {
    wait(Store::get().init());
    Store::get().sources().add(source);
  }

  // Gives the same id to whatever it is made from. An expired account or a playlist therefore
  // works on the same stored catalog as the panel.
  static Source sourceOf(const Peers::Source& typed, SourceType type = SourceType::xtream) {
    return {sourceId, type, typed.name, typed.url, typed.user, typed.password, typed.mac};
  }
  void listAs(const QByteArray& body) { peers.setFault(filmList, {.body = body}); }
  ImportOutcome run(bool refresh = false) { return wait(imports.run(source, films, refresh)); }
  // Files left in the folder for downloads. After a run there should be none, whether it succeeded
  // or failed.
  static QStringList downloads() { return QDir(Paths::data("import")).entryList(QDir::Files); }

  Peers peers{{.size = {.films = 60, .series = 10}}};
  Source source = sourceOf(peers.panel());
  CatalogImport& imports = CatalogImport::get();
};

TEST_F(Import, BringsFilmsThenSeriesOnce) {
  imports.background(source);
  EXPECT_TRUE(imports.busy(sourceId));
  // Asks for a kind that the background import is already to bring. The call has to join it: two
  // kinds are written, and the film list is fetched once.
  const ImportOutcome series = wait(imports.run(source, MediaKind::series));

  EXPECT_EQ(series.n, 10);
  EXPECT_EQ(imports.written(), 2);
  EXPECT_EQ(peers.count(filmList), 1);
  EXPECT_FALSE(imports.busy(sourceId));
  EXPECT_THAT(AppLog::dump(20).toStdString(), HasSubstr("vod=60 series=10"));
  EXPECT_EQ(wait(CatalogDb::catsOf(sourceId, films))->size(),
            peers.household().filmCategories.size());
  EXPECT_THAT(downloads(), testing::IsEmpty());

  // A catalog stays fresh for less than ten minutes: at nine it still is, at exactly ten it no
  // longer is.
  Clock::advance(9min);
  EXPECT_TRUE(imports.freshlyImported(sourceId, films));
  Clock::advance(1min);
  EXPECT_FALSE(imports.freshlyImported(sourceId, films));
}

TEST_F(Import, LetsADirtyRowCostNoMoreThanItself) {
  // Twelve entries behind a byte order mark and a space, of which four survive. The bad ones stand
  // before, between and after the good ones, so reading has to go on after each of them.
  listAs(
      "\xEF\xBB\xBF [ 7, \"text\", [1], null,"
      R"({"stream_id":1, "name":"Am\u00e9lie", "stream_icon":"http:\/\/p.test\/a.jpg", "added":5},)"
      R"({"stream_id":"2","name":"Half \ud83d","added":"4","rating":"","category_id":3},)"
      "{\"stream_id\":3,\"name\":\"Caf\xE9\",\"added\":3},"
      R"({"stream_id":4,"name":1917,"added":2,"big":123456789012345678901234,"year":null},)"
      R"({"stream_id":5,"name":"Broken",,}, {"name":"No id"}, {}, {"stream_id":1,"name":"Again"}])");
  EXPECT_EQ(run().n, 4);
  // The order follows `added`, from 5 down to 2. Half of a surrogate pair becomes the replacement
  // character, the single byte E9, which is no UTF-8, is read as é, and the number 1917 becomes a
  // name. The second entry with id 1 doesn't replace the first.
  EXPECT_EQ(pageTitles(), "Amélie, Half \ufffd, Café, 1917");
  const MediaItem first = wait(CatalogDb::groupOf(sourceId, anybody, "1")).value().item;
  EXPECT_EQ(first.cover, "http://p.test/a.jpg");
  // The id and the cover aren't repeated in `raw`. The name is there in its decoded form, and
  // `added` is still a number.
  EXPECT_EQ(first.raw.toText(), R"({"name":"Amélie","added":5})");
  EXPECT_THAT(AppLog::dump(20).toStdString(), HasSubstr("3 unreadable and 1 repeated"));
}

TEST_F(Import, RefreshesOnlyWhatChanged) {
  EXPECT_EQ(run().status, ImportStatus::Written);
  EXPECT_EQ(run(true).status, ImportStatus::Unchanged);
  // An empty list is reported as such but doesn't replace a stored catalog, so the number of
  // written ones stays at 1.
  listAs("[]");
  EXPECT_EQ(run(true).status, ImportStatus::Empty);
  EXPECT_EQ(imports.written(), 1);
  EXPECT_TRUE(wait(CatalogDb::hasCatalog(sourceId, films)));

  listAs(R"([{"stream_id":1,"name":"Up"}])");
  // The films do change here while the categories come back empty. The import goes through all the
  // same, and the stored categories are still there afterwards.
  peers.setFault("action=get_vod_categories", {.body = "[]"});
  EXPECT_EQ(run(true).status, ImportStatus::Written);
  EXPECT_EQ(pageTitles(), "Up");
  EXPECT_FALSE(wait(CatalogDb::catsOf(sourceId, films))->isEmpty());
}

TEST_F(Import, OnlyAListWithNewIdsWaitsForATitleThatIsOpen) {
  listAs(R"([{"stream_id":1,"name":"Up"},{"stream_id":2,"name":"Heat"},
             {"stream_id":3,"name":"Alien"}])");
  run();
  // Stands for a title that somebody has open. `reset` closes it, and `emplace` opens it again for
  // the next list.
  std::optional<TitleInUse> film(std::in_place);
  // Ids 1 to 3 still belong to the same titles, two of them spelled a little differently, and 4 is
  // added. An open title keeps its id, so the list is written at once.
  listAs(R"([{"stream_id":1,"name":"Up"},{"stream_id":2,"name":"FR - Heat HD"},
             {"stream_id":3,"name":"Aliens"},{"stream_id":4,"name":"Jaws"}])");
  EXPECT_EQ(run(true).status, ImportStatus::Written);

  // In the first list the known ids 2 and 3 stand for other titles; in the second the known titles
  // have the new ids 12 and 13. Either would take the id of the open title away or give it to
  // another.
  const char* const lists[] = {R"([{"stream_id":2,"name":"Up"},{"stream_id":3,"name":"Heat"}])",
                               R"([{"stream_id":12,"name":"Up"},{"stream_id":13,"name":"Heat"}])"};
  for (const char* const list : lists) {
    const int written = imports.written();
    listAs(list);
    auto renewal = imports.run(source, films, true);
    // Expects the wait to run out: nothing may be written while the title is open. The same import
    // has to finish once it is closed, without being started again.
    EXPECT_FALSE(waitUntil([&] { return imports.written() > written; }, 300ms)) << list;
    film.reset();
    EXPECT_EQ(wait(std::move(renewal)).status, ImportStatus::Written);
    film.emplace();
  }
}

TEST_F(Import, DatesASeriesByItsLastEpisode) {
  const auto import = [&](const char* dateOfLost) {
    peers.setFault("action=get_series",
                   {.body = QByteArray(R"([{"series_id":1,"name":"Lupin","last_modified":"20"},
                                           {"series_id":2,"name":"Lost HD","last_modified":")") +
                            dateOfLost +
                            R"("}, {"series_id":3,"name":"Lost","last_modified":"1"}])"});
    // These series name no category, and the import goes through without any. In the test that
    // follows, films that do name one fail on the same answer.
    peers.setFault("action=get_series_categories", {.body = "[]"});
    return wait(imports.run(source, MediaKind::series, true)).status;
  };
  EXPECT_EQ(import("10"), ImportStatus::Written);
  // Lost HD and Lost form one card, dated by the later of the two. The later of 10 and 1 is behind
  // Lupin's 20; with 30 the card moves to the front.
  EXPECT_EQ(pageTitles({}, MediaKind::series), "Lupin, Lost");
  EXPECT_EQ(import("10"), ImportStatus::Unchanged);
  // Nothing but a date differs from the list before, and that is enough for it to be written.
  EXPECT_EQ(import("30"), ImportStatus::Written);
  EXPECT_EQ(pageTitles({}, MediaKind::series), "Lost, Lupin");
}

TEST_F(Import, FailsWithoutItsCategoriesAndFollowsTheirChange) {
  listAs(R"([{"stream_id":1,"name":"Night","category_id":9},
             {"stream_id":2,"name":"Night HD","category_id":9}])");
  // An error, a busy answer and an empty list all fail the first import. Nothing is stored then,
  // since films in an unknown category couldn't be told from adult ones.
  for (const Fault& fault : {Fault{.status = 500}, busyAnswer(), Fault{.body = "[]"}}) {
    peers.setFault("action=get_vod_categories", fault);
    EXPECT_EQ(run().failure.value().kind, Failure::Server);
    EXPECT_FALSE(wait(CatalogDb::hasCatalog(sourceId, films)));
  }
  peers.clearFault("action=get_vod_categories");
  ASSERT_TRUE(run().succeeded());
  EXPECT_EQ(pageTitles({.excludeAdult = true}), "Night");
  // The film list stays the same and only category 9 gets a name. That has to be written too,
  // because it makes Night a title for adults.
  peers.setFault("action=get_vod_categories",
                 {.body = R"([{"category_id":9,"category_name":"Adults"}])"});
  EXPECT_EQ(run(true).status, ImportStatus::Written);
  EXPECT_EQ(pageTitles({.excludeAdult = true}), "");

  // An answer that lacks it for once, or all, says nothing about its titles.
  for (const char* answer : {R"([{"category_id":8,"category_name":"Drama"}])", "[]"}) {
    peers.setFault("action=get_vod_categories", {.body = answer});
    EXPECT_TRUE(run().succeeded());
    EXPECT_EQ(pageTitles({.excludeAdult = true}), "");
  }
}

TEST_F(Import, TakesAPlaylistToo) {
  source = sourceOf(peers.playlist(), SourceType::m3u);
  EXPECT_EQ(run().status, ImportStatus::Written);
  EXPECT_EQ(run(true).status, ImportStatus::Unchanged);

  // Earlier versions stored its titles without the names that the seller gave them.
  const auto dated = [] {
    const Cards cards = *wait(CatalogDb::page(sourceId, films, anybody, {}));
    return std::ranges::count_if(cards, [](const VariantGroup& card) {
      return !Quality::markedYear(card.item.rawName()).isEmpty();
    });
  };
  const auto before = dated();
  // Puts the database into an earlier state: the given names are gone from `raw`, and the mark of
  // the grouping is an old one. `regroupIfStale` answers false to that, so the next refresh has to
  // write although the playlist is the same, and the names come back with it.
  Sqlite(CatalogDb::pathOf(sourceId), Sqlite::Mode::ReadWrite)
      .runScript("UPDATE items SET raw=json_remove(raw, '$.name');"
                 "UPDATE meta SET v='old' WHERE k='groupv_vod'");
  EXPECT_FALSE(wait(CatalogDb::regroupIfStale(sourceId)));
  EXPECT_EQ(run(true).status, ImportStatus::Written);
  // Without a dated card at the start, the comparison below would hold for zero and zero and prove
  // nothing.
  EXPECT_GT(before, 0);
  EXPECT_EQ(dated(), before);

  // Has the playlist downloaded again; one that is still remembered would keep the fault from
  // being met.
  Catalog::forget(sourceId);
  peers.setFault("get.php", {.body = "#EXTM3U"});
  EXPECT_EQ(run().status, ImportStatus::Empty);
  EXPECT_TRUE(wait(CatalogDb::hasCatalog(sourceId, films)));
}

TEST_F(Import, KeepsAPlaylistsTitlesInTheGroupsThatItsAnswerLacks) {
  source = {.id = sourceId, .type = SourceType::m3u, .url = peers.address() + "/list.m3u"};
  // `adults` is the group of Velvet and of the episode of Silk, `drama` that of Tears. The source
  // is forgotten before each import, so that the new text is fetched.
  const auto import = [this](MediaKind kind, const QString& adults, const QString& drama) {
    peers.serve("/list.m3u", uR"(#EXTM3U
#EXTINF:-1 group-title="Comedy",Laughs
http://tv.test/movie/1.mp4
#EXTINF:-1 group-title="Comedy",Laughs HD
http://tv.test/movie/1hd.mp4
#EXTINF:-1 group-title="%1",Velvet
http://tv.test/movie/2.mp4
#EXTINF:-1 group-title="%2",Tears
http://tv.test/movie/3.mp4
#EXTINF:-1 group-title="%1",Silk S01E01
http://tv.test/series/4.mp4)"_qs.arg(adults, drama)
                                 .toUtf8());
    Catalog::forget(sourceId);
    const ImportStatus status = wait(imports.run(source, kind, true)).status;
    EXPECT_NE(status, ImportStatus::Failed);
    return status;
  };
  import(films, "Adults", "Drama");
  // Adults and Drama are no longer named, yet Velvet stays hidden as an adult title and both
  // categories stay stored. The first round writes the changed list. The second gets the same
  // answer and has to find nothing to change, so what was carried over doesn't drift.
  for (const auto expected : {ImportStatus::Written, ImportStatus::Unchanged}) {
    EXPECT_EQ(import(films, "", ""), expected);
    EXPECT_EQ(pageTitles({.excludeAdult = true}), "Laughs, Tears");
    EXPECT_EQ(*wait(CatalogDb::catsOf(sourceId, films)),
              (QList<Category>{{"1", "Comedy"}, {"2'", "Adults"}, {"3", "Drama"}}));
  }
  import(MediaKind::series, "Adults", "Drama");
  import(MediaKind::series, "", "Drama");
  // Silk stays an adult title for as long as the answer gives it no other group. Once it is listed
  // under Mystery it has moved, and it is shown.
  EXPECT_EQ(pageTitles({.excludeAdult = true}, MediaKind::series), "");
  import(MediaKind::series, "Mystery", "Drama");
  EXPECT_EQ(pageTitles({.excludeAdult = true}, MediaKind::series), "Silk");
}

TEST_F(Import, LeavesNothingOfAPlaylistsRenamedGroup) {
  source = {.id = sourceId, .type = SourceType::m3u, .url = peers.address() + "/list.m3u"};
  for (const char* group : {"Drama", "Dramas"}) {
    peers.serve("/list.m3u", uR"(#EXTM3U
#EXTINF:-1 group-title="%1",Tears
http://tv.test/movie/1.mp4
#EXTINF:-1 group-title="Autres",Tears HD
http://tv.test/movie/2.mp4)"_qs.arg(group)
                                 .toUtf8());
    Catalog::forget(sourceId);
    ASSERT_TRUE(run(true).succeeded());
    // The renamed group takes the place and the id of the old one. Drama isn't carried over as in
    // the test above, because its only title now has a group of its own in the answer.
    EXPECT_EQ(*wait(CatalogDb::catsOf(sourceId, films)),
              (QList<Category>{{"1", group}, {"2", "Autres"}}));
  }
}

TEST_F(Import, StoresTheSameTitlesWhereThePanelListsThemByCategory) {
  // Titles and the count of each category in one sorted list, so two imports can be compared even
  // if they stored the titles in another order.
  const auto stored = [] {
    QStringList cards = pageTitles({.limit = 500, .excludeAdult = true}).split(", ");
    const auto counts = *wait(CatalogDb::counts(sourceId, films));
    for (const auto& [id, count] : counts.asKeyValueRange())
      cards << id + u": "_qs + QString::number(count);
    cards.sort();
    return cards;
  };
  for (const auto categories :
       {PanelHabits::Categories::Listed, PanelHabits::Categories::AlsoListed}) {
    peers.setPanelHabits({.categories = categories});
    ASSERT_TRUE(run().succeeded());
    // What the panel's whole list gives is the measure for the imports by category that follow.
    const QStringList whole = stored();
    for (const auto list : {PanelHabits::WholeList::Empty, PanelHabits::WholeList::Error}) {
      // Emptied first, so that what is compared came from the lists by category and wasn't left
      // over from the whole one.
      wait(CatalogDb::clear(sourceId));
      peers.setPanelHabits({.wholeList = list, .categories = categories});
      EXPECT_EQ(run().status, ImportStatus::Written);
      EXPECT_EQ(stored(), whole);
      EXPECT_EQ(run(true).status, ImportStatus::Unchanged);

      // An error status for one category doesn't fail the run, and the titles stored for it stay.
      // A connection that breaks off fails the whole run. The stored cards are the same after
      // both.
      const QString broken = u"category_id=%1"_qs.arg(peers.household().filmCategories[2].id);
      peers.setFault(broken, {.status = 500});
      EXPECT_TRUE(run(true).succeeded());
      EXPECT_EQ(stored(), whole) << "the titles of a category whose list didn't come stay";
      peers.setFault(broken, {.hangUp = true});
      EXPECT_EQ(run(true).status, ImportStatus::Failed);
      EXPECT_EQ(stored(), whole);
      peers.clearFaults();
    }
  }
}

TEST_F(Import, ShowsATitleInEachOfItsCategories) {
  peers.setFault("action=get_vod_categories",
                 {.body = R"([{"category_id":1,"category_name":"Drama"},
                              {"category_id":2,"category_name":"New"},
                              {"category_id":3,"category_name":"Adults"},
                              {"category_id":4,"category_name":"Horror"},
                              {"category_id":5,"category_name":"Family"}])"});
  // Heat comes as two rows with the same id and different categories. They have to become one
  // title in both, so the second row isn't simply dropped as a repetition.
  listAs(R"([{"stream_id":1,"name":"Up","category_id":1,"category_ids":[1,2]},
             {"stream_id":2,"name":"Heat","category_id":1},
             {"stream_id":2,"name":"Heat","category_id":2},
             {"stream_id":3,"name":"Velvet","category_ids":[1,3]},
             {"stream_id":4,"name":"Fog","category_id":4,"category_ids":[4,5]},
             {"stream_id":5,"name":"Kites","category_id":1,"category_ids":[1,99]}])");
  ASSERT_TRUE(run().succeeded());
  EXPECT_EQ(pageTitles({.catId = "1", .excludeAdult = true}), "Up, Heat, Velvet, Kites")
      << "its own category decides";
  EXPECT_EQ(pageTitles({.catId = "2", .excludeAdult = true}), "Up, Heat");
  EXPECT_EQ(pageTitles({.catId = "5"}), "Fog");
  // One closed category is enough to hide a title from a child: Fog lies in Family but also in
  // Horror, and Velvet in Adults. The older minor may see Fog but not Velvet.
  const Audience child(ParentalFilter::forKids({}), sourceId);
  EXPECT_EQ(pageTitles({}, films, child), "Up, Heat, Kites");
  const Audience minor(ParentalFilter::forMinors(), sourceId);
  EXPECT_EQ(pageTitles({}, films, minor), "Up, Heat, Fog, Kites");
  // The keys come in one list per kind, and the second is that of the films, so Drama is hidden
  // here. Up and Heat stay because they are also in New, while Kites has just the unlisted 99
  // besides.
  const Audience household(ParentalFilter::forAdults(), sourceId,
                           {{sourceId, {.keys = {QStringList(), {"1"}}}}});
  EXPECT_EQ(pageTitles({}, films, household), "Up, Heat, Fog") << "nobody knows a category 99";
}

TEST_F(Import, WaitsWhereThePanelIsAskedTooOften) {
  const FastClock clock;
  peers.setFault("action=get_series", {.status = 429, .times = 2});
  EXPECT_EQ(wait(asTask(imports.background(source).series)).n, 10);

  peers.setPanelHabits({.wholeList = PanelHabits::WholeList::Empty});
  // Lets four requests through and turns away the next two. The pause then falls in the middle of
  // the lists by category, and still no film may be missing.
  peers.setFault(filmList, {.status = 429, .after = 4, .times = 2});
  EXPECT_EQ(run().n, 60);

  const QString category = u"category_id=%1"_qs.arg(peers.household().filmCategories[0].id);
  // This fault has no end, so the run has to give up at some point instead of waiting for ever.
  peers.setFault(category, {.status = 429});
  peers.clearRequests();
  EXPECT_EQ(run().status, ImportStatus::Failed);
  EXPECT_EQ(peers.count(category), 5) << "each request has its own tries, and no more";
}

TEST_F(Import, AsksAKindWithoutTitlesLessAndLessOften) {
  peers.setPanelHabits({.wholeList = PanelHabits::WholeList::Empty});
  peers.setFault("action=get_vod_streams", {.body = "[]"});
  const QString category = u"category_id=%1"_qs.arg(peers.household().filmCategories[0].id);
  QList<int> asked;
  for (const Millis pause : {0min, 11min, 11min, 11min, 21min}) {
    Clock::advance(pause);
    std::ignore = run();
    asked << int(peers.count(category));
  }
  // The runs are at 0, 11, 22, 33 and 54 minutes. Those at 0, 11 and 33 ask the category. At 22,
  // 11 minutes after the last question, it is too early, though that was enough the first time; at
  // 54 even 21 minutes are too few.
  EXPECT_EQ(asked, (QList{1, 2, 2, 3, 3}));
}

TEST_F(Import, TellsEachFailureApartAndLeavesTheStoredCatalog) {
  storeList({{"Stored"}});
  QSet<QString> sentences;
  // Beyond the kind, it checks that no two failures share a sentence, that the stored title is
  // still there and that no download is left behind.
  const auto expectFailure = [&](const ImportOutcome& outcome, Failure::Kind kind) {
    SCOPED_TRACE(outcome.sentence());
    EXPECT_EQ(outcome.failure.value().kind, kind);
    EXPECT_FALSE(sentences.contains(outcome.sentence()));
    sentences << outcome.sentence();
    EXPECT_EQ(pageTitles(), "Stored");
    EXPECT_THAT(downloads(), testing::IsEmpty());
  };

  Source wrongLogin = source;
  wrongLogin.pass = "wrong";
  expectFailure(wait(imports.run(wrongLogin, films)), Failure::Refused);
  expectFailure(wait(imports.run(sourceOf(peers.panel(Account::Expired)), films)),
                Failure::Refused);
  // Here the connection ends before the answer is whole. The next case delivers its answer in
  // full, but the JSON in it breaks off, and that has to be told apart as unreadable.
  peers.setFault(filmList, {.cutAfter = 2000});
  expectFailure(run(), Failure::Unreachable);
  listAs(R"([{"stream_id":1,"name":"Up"},{"stream_id")");
  expectFailure(run(), Failure::Unreadable);
  EXPECT_THAT(AppLog::dump(20).toStdString(), HasSubstr("payload cut short (1 entries read)"));

  peers.clearRequests();
  peers.setFault(filmList, {.silent = true});
  auto silent = imports.run(source, films);
  // The clock may move only after the request has arrived, or the 91 s would pass before its
  // timeout has begun to count.
  ASSERT_TRUE(waitUntil([&] { return peers.count(filmList) == 1; }));
  Clock::advance(91s);
  expectFailure(wait(std::move(silent)), Failure::Timeout);

  EXPECT_EQ(imports.written(), 0);
  // A failed import must not count as a fresh one, or the next attempt might be put off.
  EXPECT_FALSE(imports.freshlyImported(sourceId, films));
}

TEST_F(Import, TakesNoOtherAnswerForAnEmptyList) {
  storeList({{"Stored"}});
  // The last body is a proper list, but its one entry is no title. It has to fail like the others,
  // whereas `[]` is reported as empty.
  for (const char* body : {R"({"user_info":{"auth":0}})", "<html>", "", R"([{"error":"no"}])"}) {
    listAs(body);
    EXPECT_EQ(run().status, ImportStatus::Failed) << body;
  }
  EXPECT_EQ(pageTitles(), "Stored");
}

#ifndef Q_OS_WIN
TEST_F(Import, LeavesTheStoredCatalogWhenTheDiskIsFull) {
  storeList({{"Stored"}});
  // Writes what the store still holds back before the limit applies, so that the limit meets the
  // import alone.
  wait(Store::get().flush());
  // Going over the limit raises this signal, which by default ends the process. Ignored, it lets
  // the write fail with an error that the import can report.
  std::signal(SIGXFSZ, SIG_IGN);
  // No room for the download; then room for that, but not for the database's log.
  for (const rlim_t room : {2'000, 70'000}) {
    rlimit limit{room, RLIM_INFINITY};
    setrlimit(RLIMIT_FSIZE, &limit);
    const ImportOutcome outcome = run();
    // Lifted before the checks, which read the database and may need to write as well. Only the
    // soft limit was lowered, so it can be raised again.
    limit.rlim_cur = RLIM_INFINITY;
    setrlimit(RLIMIT_FSIZE, &limit);

    EXPECT_EQ(outcome.failure.value().kind, Failure::Storage) << room;
    // With 2,000 bytes the download fails and the database isn't reached. With 70,000 the download
    // fits, and replacing the catalog fails instead, which the log has to name.
    EXPECT_EQ(AppLog::dump(20).contains("(replace) failed"), room > 2'000);
    EXPECT_EQ(pageTitles(), "Stored");
    EXPECT_THAT(downloads(), testing::IsEmpty());
  }
  EXPECT_TRUE(run().succeeded());
}
#endif

TEST_F(Import, LeavesNothingOfASourceThatIsRemovedMeanwhile) {
  storeList({{"Stored"}});
  wait(CatalogCache::writeHome(sourceId, films, {}));
  // The import is under way when its source is removed and its files are discarded. It must not
  // succeed after that, nor write the catalog or the download again.
  auto running = imports.run(source, films);
  Store::get().sources().remove(sourceId);
  wait(imports.discard(sourceId));
  EXPECT_FALSE(wait(std::move(running)).succeeded());
  EXPECT_THAT(QDir(Paths::data()).entryList({"catalog_*", "home_*"}), testing::IsEmpty());
  EXPECT_THAT(downloads(), testing::IsEmpty());
}

TEST_F(Import, KeepsThePanelsLoginOutOfItsFiles) {
  const QString cover = source.url + "/images/" + source.user + "/" + source.pass + "/1.jpg";
  // Puts a download of an earlier run, with the login in it, into the folder. The import has to
  // remove it, or the search at the end will find it.
  ASSERT_TRUE(Files::writeAtomic(Paths::data("import/catimport_a_b_c_vod_1.json"), cover.toUtf8()));
  listAs(json::bytes({{{"stream_id", 1}, {"name", "Up"}, {"stream_icon", cover}},
                      {{"stream_id", 2}, {"name", "Up HD"}, {"stream_icon", cover}}}));
  ASSERT_TRUE(run().succeeded());
  // The covers come back with the login in them although the search below finds it in no file. It
  // therefore has to be taken out on writing and put back on reading.
  EXPECT_EQ(wait(CatalogDb::groupOf(sourceId, anybody, "2")).value().versions.last().cover, cover);
  EXPECT_EQ(wait(CatalogDb::coversOf(sourceId, films, {"1"})).value("1"), cover);
  EXPECT_THAT(findSecrets({source.user, source.pass}), testing::IsEmpty());
}

TEST_F(Import, KeepsAPlaylistsLoginOutOfItsFiles) {
  source = sourceOf(peers.playlist(), SourceType::m3u);
  // The constructor stored the panel under this id. The playlist has to take its place, so that
  // the stored source holds the login used here.
  Store::get().sources().add(source);
  Cards cards = *wait(Catalog(source).catalogGroups(films));
  const auto categories = *wait(Catalog(source).categories(films));
  MediaItem& film = cards.first().item;
  // Puts the full address into the film's own data, so that the login is in what gets stored in
  // both the catalog and the home page.
  film.raw.setText("_url", wait(Catalog(source).playUrl(film)));
  ASSERT_TRUE(wait(CatalogDb::replaceAll(sourceId, films, categories, cards)));
  wait(CatalogCache::writeHome(sourceId, films, {.top = {film}}));

  const Login login = Login::of(Account::Playlist);
  // Makes sure that the film really carries the login; otherwise finding nothing at the end would
  // prove nothing.
  ASSERT_TRUE(film.raw.text("_url").contains(login.inPath()));
  EXPECT_EQ(wait(CatalogDb::groupOf(sourceId, anybody, film.id)).value().item, film);
  EXPECT_EQ(wait(CatalogCache::readHome(sourceId, films, anybody)).value().top, QList{film});
  EXPECT_THAT(findSecrets({login.user, login.password}), testing::IsEmpty());
}

} // namespace
