/*
 * Exercises the info cache behind Store::get().cache(), whose entries are files in the infocache
 * directory. Its calls are asynchronous, so the tests wait for one before making the next. Ages
 * are produced by moving the clock, not by sleeping.
 */
#include "fixture.h"
#include "store/store.h"

namespace {

using std::chrono::days;

QStringList cacheFiles() { return QDir(Paths::data("infocache")).entryList(QDir::Files); }

TEST(InfoCache, EachKeyHasItsOwnFileUntilItIsRemoved) {
  for (const char* key : {"abc", "a b", "a_b", "livecats_s1"})
    wait(Store::get().cache().write(key, {1, 2}));
  wait(Store::get().cache().removeSource("s1"));
  // "a b" and "a_b" share the readable part a_b, so the suffix is what keeps them from overwriting
  // one another.
  EXPECT_THAT(cacheFiles(),
              ElementsAre("a_b_14d53673.json", "a_b_50bbda.json", "abc_2d131f5b.json"));
  wait(Store::get().cache().remove("a b"));
  EXPECT_FALSE(wait(Store::get().cache().readList("a b")));
  EXPECT_EQ(wait(Store::get().cache().readList("a_b")), parsed("[1,2]"));
}

TEST(InfoCache, EachReaderSaysHowOldAndOfWhichType) {
  Clock::freeze();
  wait(Store::get().cache().write("k", parsed(R"({"a":1})")));
  EXPECT_FALSE(wait(Store::get().cache().readList("k")));
  // At exactly 14 days the entry still counts as fresh; one millisecond more and the default limit
  // refuses it, while a reader that asks for 365 days still gets it.
  Clock::advance(days(14));
  EXPECT_TRUE(wait(Store::get().cache().readMap("k")));
  Clock::advance(1ms);
  EXPECT_FALSE(wait(Store::get().cache().readMap("k")));
  EXPECT_TRUE(wait(Store::get().cache().readMap("k", days(365))));
}

TEST(InfoCache, EntriesOfEarlyVersionsAreReadAndMoved) {
  Preferences& prefs = Store::get().preferences();
  const Json record{{"ts", Clock::nowMs()}, {"d", {1}}};
  ASSERT_TRUE(Files::writeAtomic(Paths::data("infocache/file.json"), json::bytes(record)));
  for (const char* key : {"tavlo_cache_pref", "tavlo_cache_tmdbfiche_x"})
    prefs.setJson(key, record);
  EXPECT_TRUE(wait(Store::get().cache().readList("file")));
  EXPECT_TRUE(wait(Store::get().cache().readList("pref")));

  // The 2 counts both preference entries, yet tmdbfiche_x cannot be read afterwards.
  EXPECT_EQ(wait(Store::get().cache().movePreferenceEntriesToDisk()), 2);
  EXPECT_THAT(prefs.keys("tavlo_cache_"), IsEmpty());
  EXPECT_TRUE(wait(Store::get().cache().readList("pref")));
  EXPECT_FALSE(wait(Store::get().cache().readList("tmdbfiche_x")));
}

TEST(InfoCache, ThePurgeSparesFreshFilesAndTotals) {
  for (const char* key : {"old", "st_totals_s_vod"}) wait(Store::get().cache().write(key, {1}));
  EXPECT_EQ(wait(Store::get().cache().purgeStale()), 0);
  Clock::set(Clock::now().addDays(31));
  EXPECT_EQ(wait(Store::get().cache().purgeStale()), 1);
  EXPECT_TRUE(cacheFiles().value(0).startsWith("st_totals_"));
}

} // namespace
