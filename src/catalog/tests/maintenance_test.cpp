#include "base/files.h"
#include "catalog/maintenance.h"
#include "catalog/tests/stored_catalog.h"
#include "store/store.h"

#include <QFile>

TEST(Maintenance, OnceAWeekDeletesOnlyWhatNobodyReads) {
  Store& store = Store::get();
  wait(store.init());
  store.sources().add({.id = sourceId, .url = "http://panel.invalid"});
  ASSERT_TRUE(wait(CatalogDb::replaceAll(sourceId, films, {}, Quality::dedupe(itemsOf({{"Up"}})))));
  const QStringList dead{"catalog_gone.db", "catalog_gone.db-wal", "home_gone_live.json",
                         "catalog_a_b_c_vod.json", "import/catimport_1.json"};
  const QStringList kept{"home_a_b_c_vod.json", "catalog_a_b_c_live.json", "catalog_gone.txt"};
  const auto write = [](const QStringList& names) {
    for (const QString& name : names) ASSERT_TRUE(Files::writeAtomic(Paths::data(name), "x"));
  };
  write(dead + kept);
  Clock::skip(7h);
  wait(Maintenance::runIfDue());
  for (const QString& name : dead + kept)
    EXPECT_EQ(QFile::exists(Paths::data(name)), kept.contains(name)) << name;
  EXPECT_TRUE(QFile::exists(CatalogDb::pathOf(sourceId)));

  write(dead);
  Clock::skip(std::chrono::days(6));
  wait(Maintenance::runIfDue());
  EXPECT_TRUE(QFile::exists(Paths::data(dead[0])));
}
