#include "base/files.h"
#include "catalog/catalog_cache.h"
#include "catalog/database/catalog_worker.h"
#include "catalog/database/catalog_writer.h"
#include "stored_catalog.h"

#include <QDir>

#include <future>

namespace {

QString path() { return CatalogDb::pathOf(sourceId); }

/// Runs SQL beside the worker, and gives the first value.
QString sql(const char* statement) {
  Sqlite db(path(), Sqlite::Mode::ReadWrite);
  return *db.outcome(db.text(statement));
}

/// The worker lets go of the file when it turns to another.
void closeCatalog() { ASSERT_TRUE(wait(CatalogDb::catsOf("other", films))); }

TEST(CatalogStorage, GivesBackTheCardsThatWereWritten) {
  QList<MediaItem> items = itemsOf({{"Été \"1\"\n😀", "7", 4.1, "c.jpg"}, {"Été 1 😀 HD"}, {"Up"}});
  items[1].hasArchive = true;
  Cards cards = Quality::dedupe(items);
  ASSERT_EQ(cards.size(), 2);
  const QList<Category> categories{{"7", "Z"}, {"1", "A"}};
  ASSERT_TRUE(wait(CatalogDb::replaceAll(sourceId, films, categories, cards)));

  cards[1].versions = {cards[1].item};
  EXPECT_EQ(*wait(CatalogDb::page(sourceId, films, anybody, {.sort = CatalogOrder::OldestAdded})),
            cards);
  EXPECT_EQ(*wait(CatalogDb::catsOf(sourceId, films)), categories);
  const CatalogSignature stored = *wait(CatalogDb::signature(sourceId, films));
  EXPECT_TRUE(stored.hasVersions && stored.hasSameCards(wait(CatalogDb::signatureOf(cards))));
  EXPECT_TRUE(path().endsWith("/catalog_a_b_c.db"));

  sql("UPDATE items SET vars='[broken'");
  EXPECT_EQ(wait(CatalogDb::groupOf(sourceId, anybody, "1"))->versions, QList{cards[0].item});
}

TEST(CatalogStorage, KeepsTheKindsApart) {
  Clock::freeze();
  storeList({{"Lost"}}, {}, MediaKind::series);
  Clock::advance(1h);
  storeList({{"Up"}, {"Heat"}});
  storeList({});
  EXPECT_EQ(pageTitles({}, MediaKind::series), "Lost");
  EXPECT_FALSE(wait(CatalogDb::hasCatalog(sourceId, films)));
  EXPECT_TRUE(wait(CatalogDb::hasAnyCatalog(sourceId)));
  EXPECT_EQ(wait(CatalogDb::lastWritten(sourceId))->secsTo(Clock::now()), 0);

  wait(CatalogDb::clear(sourceId));
  EXPECT_FALSE(wait(CatalogDb::hasAnyCatalog(sourceId)));
  EXPECT_FALSE(wait(CatalogDb::lastWritten(sourceId)));
}

TEST(CatalogStorage, BringsAnOlderFileUpToDate) {
  storeList({{"Rocky II"}});
  closeCatalog();
  for (const char* change :
       {"DROP TABLE item_ver", "UPDATE items SET saga='old'", "DELETE FROM meta"})
    sql(change);
  EXPECT_EQ(pageTitles(), "Rocky II");
  EXPECT_EQ(sql("SELECT saga FROM items"), "rocky");
  EXPECT_EQ(sql("SELECT COUNT(*) FROM sqlite_master WHERE name LIKE 'ix_ver%'"), "2");
}

TEST(CatalogStorage, ReplacesADamagedFile) {
  ASSERT_TRUE(Files::writeAtomic(path(), QByteArray(9000, 'x')));
  EXPECT_FALSE(wait(CatalogDb::hasCatalog(sourceId, films)));
  EXPECT_EQ(pageTitles(), "");

  storeList({{"Up"}});
  closeCatalog();
  const int cardPage = sql("SELECT rootpage FROM sqlite_master WHERE name='items'").toInt();
  const int start = (cardPage - 1) * sql("PRAGMA page_size").toInt();
  ASSERT_TRUE(Files::writeAtomic(path(), (*Files::read(path())).replace(start, 4, "junk")));
  EXPECT_THAT(pageTitles().toStdString(), testing::StartsWith("failed"));
  storeList({{"Heat"}});
  EXPECT_EQ(pageTitles(), "Heat");
}

TEST(CatalogStorage, LeavesAFileThatItCannotOpenAlone) {
  storeList({{"Up"}});
  closeCatalog();
  ASSERT_TRUE(QDir().mkdir(path() + "-wal"));
  const auto refused = wait(CatalogDb::page(sourceId, films, anybody, {}));
  ASSERT_FALSE(refused);
  EXPECT_EQ(refused.failure().kind, Failure::Storage);
  ASSERT_TRUE(QDir().rmdir(path() + "-wal"));
  EXPECT_EQ(pageTitles(), "Up");
}

TEST(CatalogStorageDeathTest, AProcessKilledWhileWritingLeavesTheOldCatalogWhole) {
  const auto write = [](const Replacement& replacement) {
    const auto db = CatalogSchema::open(path());
    CatalogWriter(**db, films).replace(replacement);
  };
  write({{{"1", "Old"}}, Quality::dedupe(itemsOf({{"Up", "1"}, {"Heat"}}))});

  Replacement large{.beforeStoring = [](VariantGroup& card) {
    if (card.item.id == "13000") std::_Exit(9);
  }};
  const QString longCover(3000, u'c');
  for (int id = 0; id < 14'000; ++id)
    large.cards << VariantGroup{{films, QString::number(id), "New", longCover}, {}};
  EXPECT_EXIT(write(large), testing::ExitedWithCode(9), "");
  ASSERT_GT(QFileInfo(path() + "-wal").size(), 1'000'000) << "it died before it had written much";

  EXPECT_EQ(pageTitles(), "Heat, Up");
  EXPECT_EQ(pageTitles({.catId = "1"}), "Up");
  EXPECT_EQ(wait(CatalogDb::catsOf(sourceId, films))->value(0).name, "Old");
  EXPECT_EQ(sql("PRAGMA integrity_check"), "ok");
}

TEST(CatalogWorker, GivesUpOnALateAnswerAndServesOn) {
  Clock::freeze();
  for (const auto& [access, limit] :
       {std::pair{CatalogWorker::Access::Read, 25s}, {CatalogWorker::Access::Write, 200s}}) {
    std::promise<void> release;
    detach(CatalogWorker::get().call("slow", access, [held = release.get_future().share()] {
      held.wait();
      return Result<>();
    }));
    std::optional<Result<Cards>> answer;
    whenDone(CatalogDb::page(sourceId, films, anybody, {}),
             [&](Result<Cards> cards) { answer = cards; });
    Clock::advance(limit - 1s);
    EXPECT_FALSE(answer);
    Clock::advance(1s);
    release.set_value();
    EXPECT_EQ(pageTitles(), "");
    ASSERT_TRUE(answer && !*answer);
    EXPECT_EQ(answer->failure().detail, R"(catalog db "page" timed out)");
  }
}

TEST(CatalogWorker, StartsAfreshAfterAJobThatThrows) {
  storeList({{"Up"}});
  const auto job = [](Sqlite& db) -> bool {
    db.runScript("BEGIN; DELETE FROM items");
    throw std::bad_alloc();
  };
  EXPECT_FALSE(wait(CatalogWorker::get().callOn(path(), "odd", CatalogWorker::Access::Write, job)));
  EXPECT_EQ(pageTitles(), "Up");
}

/// Stores every item as a card of its own, as older rules might have.
void storeUngrouped(const QList<MediaItem>& items) {
  Cards cards;
  for (const MediaItem& item : items) cards << VariantGroup{item, {item}};
  ASSERT_TRUE(wait(CatalogDb::replaceAll(sourceId, films, {{"1", "Kept"}}, cards)));
  sql("DELETE FROM meta WHERE k='groupv_vod'");
}

TEST(Regrouping, MergesCardsAndKeepsStampAndDates) {
  storeUngrouped(itemsOf({{"Dune (2021)"}, {"Dune (2021) 4K"}, {"Up (2009)"}}));
  ASSERT_TRUE(
      wait(CatalogDb::setReleaseDates(sourceId, films, {{"2", 20211022}, {"3", 19990101}})));
  const auto written = wait(CatalogDb::lastWritten(sourceId));

  EXPECT_TRUE(wait(CatalogDb::regroupIfStale(sourceId)));
  EXPECT_EQ(sql("SELECT GROUP_CONCAT(name || ' ' || rd) FROM (SELECT * FROM items ORDER BY id)"),
            "Dune 20211022,Up 20090000");
  EXPECT_EQ(wait(CatalogDb::lastWritten(sourceId)), written);
  EXPECT_EQ(wait(CatalogDb::catsOf(sourceId, films))->size(), 1);
  EXPECT_FALSE(wait(CatalogDb::regroupIfStale(sourceId)));

  sql("DELETE FROM meta WHERE k='groupv_vod'");
  EXPECT_TRUE(wait(CatalogDb::regroupIfStale(sourceId)));
  EXPECT_EQ(wait(CatalogDb::groupOf(sourceId, anybody, "2"))->versions.size(), 2);
}

TEST(Regrouping, GivesBackAFilmThatAnotherCategoryHadMadeOneForAdults) {
  const MediaItem film{
      .id = "1", .name = "Up", .categoryId = "1", .raw = Json{{"name", "Up"}, {"_cats", "2"}}};
  ASSERT_TRUE(wait(
      CatalogDb::replaceAll(sourceId, films, {{"1", "Kept"}, {"2", "XXX"}}, {{film, {film}}})));
  sql("UPDATE items SET adult=1");
  sql("DELETE FROM meta WHERE k='groupv_vod'");
  EXPECT_TRUE(wait(CatalogDb::regroupIfStale(sourceId)));
  EXPECT_EQ(pageTitles({.excludeAdult = true}), "Up");
}

TEST(Regrouping, NeverOverwritesANewerImport) {
  Clock::freeze();
  storeList({{"Old"}});
  const QString stampOfOld = sql("SELECT v FROM meta WHERE k='written_vod'");
  storeList({{"New"}});
  Sqlite db(path(), Sqlite::Mode::ReadWrite);
  EXPECT_FALSE(CatalogWriter(db, films).replace({.regroupedFrom = stampOfOld}));
  EXPECT_EQ(pageTitles(), "New");
}

TEST(LegacyCatalog, FillsOnlyAnEmptyKind) {
  const auto migrate = [](const QByteArray& content) {
    EXPECT_TRUE(Files::writeAtomic(CatalogCache::legacyPath(sourceId, films), content));
    return *wait(CatalogDb::migrateFromNdjsonIfEmpty(sourceId, films));
  };
  const QByteArray cards = "\n"
                           R"({"rep":{"i":1,"n":"Up"},"vars":[{"i":1},{"i":2,"ci":"x"}]})"
                           "\nbroken\n\n"
                           R"({"rep":{"i":3,"n":"Heat"}})";
  EXPECT_FALSE(migrate(R"({"v":3})" + cards));
  EXPECT_TRUE(migrate(R"({"v":4,"cats":[{"id":"x","name":"XXX"},7]})" + cards));
  EXPECT_TRUE(migrate("ignored"));
  EXPECT_EQ(pageTitles({.catId = "x", .excludeAdult = false}), "Up");
  EXPECT_EQ(pageTitles({.excludeAdult = true}), "Heat");
  EXPECT_FALSE(wait(CatalogDb::lastWritten(sourceId)));
  EXPECT_TRUE(CatalogCache::hasAny(sourceId));
}

TEST(HomeSnapshot, ComesBackAsItWasWritten) {
  const QList<MediaItem> items = itemsOf({{"Up", "1", 4.5, "up.jpg"}, {"Heat"}});
  const HomeSnapshot home{{{"1", "A"}},         items,      items.mid(1),     {},
                          {{"Saga", 7, items}}, {{"1", 2}}, {{"more", items}}};
  EXPECT_FALSE(wait(CatalogCache::readHome(sourceId, films, anybody)));
  wait(CatalogCache::writeHome(sourceId, films, home));
  EXPECT_EQ(wait(CatalogCache::readHome(sourceId, films, anybody)), home);

  storeList({{"Up"}});
  EXPECT_EQ(CatalogCache::clearAll(), 1);
  EXPECT_TRUE(QFile::exists(path()));
}

TEST(HomeSnapshot, ForgivesOddMembersButNotOddLists) {
  const std::pair<const char*, std::optional<HomeSnapshot>> rows[] = {
      {R"({"v":1,"cats":[{},3],"counts":[1],"sagas":[{"n":"4"}],"rows":{"a":1}})",
       HomeSnapshot{.cats = {{"", "?"}}, .sagas = {{"", 0, {}}}}},
      {R"({"cats":{}})", std::nullopt},
      {R"({"sagas":[{"items":1}]})", std::nullopt},
      {"[]", std::nullopt}};
  for (const auto& [content, expected] : rows) {
    ASSERT_TRUE(Files::writeAtomic(Paths::data("home_a_b_c_vod.json"), content));
    EXPECT_EQ(wait(CatalogCache::readHome(sourceId, films, anybody)), expected) << content;
  }
}

} // namespace
