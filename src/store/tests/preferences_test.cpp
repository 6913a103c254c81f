/*
 * Tests how DurablePrefsStore keeps preferences in one JSON file through delayed writes, damage,
 * locks and a full disk. A store is loaded first, then changed in memory, and written by flush()
 * or by itself once the clock has moved far enough. Beside the file stand .tmp for a write in
 * progress, .bak for an earlier state and .corrupt- copies of damaged files. The tests put these
 * in place by hand and compare their exact bytes.
 */
#include "fixture.h"
#include "store/storage/durable_prefs_store.h"
#include "store/storage/storage_reports.h"

#ifndef Q_OS_WIN
#include <csignal>
#include <sys/resource.h>
#endif

namespace {

struct PreferencesOnDisk : testing::Test {
  PreferencesOnDisk() { Clock::freeze(); }

  void put(const char* suffix, const char* content) const {
    ASSERT_TRUE(Files::writeAtomic(path + suffix, content));
  }
  QByteArray content(const char* suffix = "") const {
    // "absent" tells a file that cannot be read from one that is empty.
    return Files::read(path + suffix).valueOr("absent");
  }

  const QString path = Paths::data("prefs.json");
  DurablePrefsStore prefs{path};
};

TEST_F(PreferencesOnDisk, KeepsEveryTypeAndForeignMembers) {
  // Members without the tavlo. prefix must survive a rewrite, and 2.0 must not turn into 2. The
  // null is not written back.
  put("", R"({"other":{"x":1},"tavlo.d":2.0,"tavlo.e":["x"],"tavlo.gone":true,"tavlo.null":null})");
  wait(prefs.load());
  prefs.setText("a", "é");
  prefs.setFlag("b", true);
  prefs.setInteger("c", 1'700'000'000'000);
  prefs.remove("gone");
  ASSERT_TRUE(wait(prefs.flush()));
  EXPECT_EQ(content(), R"({"other":{"x":1},"tavlo.a":"é","tavlo.b":true,)"
                       R"("tavlo.c":1700000000000,"tavlo.d":2.0,"tavlo.e":["x"]})");

  DurablePrefsStore next(path);
  wait(next.load());
  EXPECT_EQ(next.text("a"), "é");
  EXPECT_EQ(next.flag("b"), true);
  EXPECT_EQ(next.integer("c"), 1'700'000'000'000);
  EXPECT_EQ(next.text("c"), std::nullopt);
}

TEST_F(PreferencesOnDisk, WritesABurstOnceAfterItsFirstChange) {
  wait(prefs.load());
  prefs.setInteger("a", 1);
  // The delay of 60 ms runs from the first change; the second one at 59 ms does not extend it.
  Clock::advance(59ms);
  prefs.setInteger("a", 2);
  EXPECT_EQ(content(), "absent");
  Clock::advance(1ms);
  ASSERT_TRUE(waitUntil([&] { return content() == R"({"tavlo.a":2})"; }));
  EXPECT_EQ(content(".bak"), "absent"); // an earlier write would have left one
}

TEST_F(PreferencesOnDisk, AChangeDuringAWriteFollowsAtOnce) {
  wait(prefs.load());
  prefs.setInteger("a", 1);
  auto first = prefs.flush();
  prefs.setInteger("b", 2);
  EXPECT_TRUE(wait(std::move(first)));
  // The clock stands still, so "b" is written without waiting for the usual delay.
  EXPECT_TRUE(waitUntil([&] { return content() == R"({"tavlo.a":1,"tavlo.b":2})"; }));
}

TEST_F(PreferencesOnDisk, RefreshesTheBackupEveryTenMinutes) {
  put("", R"({"tavlo.a":0})");
  wait(prefs.load());
  // The backup takes the state before a write: 0 at the start, still 0 after 300 s, and 2 when ten
  // minutes have passed.
  for (const auto& [value, backup] : {std::pair(1, 0), {2, 0}, {3, 2}}) {
    prefs.setInteger("a", value);
    ASSERT_TRUE(wait(prefs.flush()));
    EXPECT_EQ(content(".bak"), json::bytes({{"tavlo.a", backup}}));
    Clock::advance(300s);
  }
}

TEST_F(PreferencesOnDisk, CompletesAnInterruptedWriteWithoutBackingUpDamage) {
  put("", R"({"tavlo.a":)");
  put(".tmp", R"({"tavlo.a":2})");
  put(".bak", R"({"tavlo.a":1})");
  wait(prefs.load());
  ASSERT_TRUE(wait(prefs.flush()));
  // The complete .tmp is newer than the backup and wins. The cut-off file must not replace the
  // good .bak.
  EXPECT_EQ(content(), R"({"tavlo.a":2})");
  EXPECT_EQ(content(".bak"), R"({"tavlo.a":1})");
}

TEST_F(PreferencesOnDisk, MovesADamagedFileAsideAndTakesTheBackup) {
  for (const char* damage : {"", "[]", R"({"tavlo.a":)"}) {
    // The name of the file set aside contains the time, so each round needs its own.
    Clock::advance(1s);
    put("", damage);
    put(".bak", R"({"tavlo.a":1})");
    DurablePrefsStore next(path);
    wait(next.load());
    ASSERT_TRUE(wait(next.flush()));
    EXPECT_EQ(content(), R"({"tavlo.a":1})");
    EXPECT_EQ(Files::read(path + ".corrupt-" + QString::number(Clock::nowMs())).valueOr("?"),
              damage);
  }
}

TEST_F(PreferencesOnDisk, NeverOverwritesAFileThatWasLockedAtTheStart) {
  put("", R"({"tavlo.new":2,"tavlo.old":2})");
  put(".bak", R"({"tavlo.old":1})");
  {
    const Lock lock(path);
    hurry(prefs.load());
    // The backup stands in while the file is locked, but saving is refused, as it would lose
    // "new". Once free, the file's values are merged with the change, so "old" is 2 and not the
    // backup's 1.
    EXPECT_EQ(prefs.integer("old"), 1);
    prefs.setInteger("mine", 3);
    EXPECT_FALSE(wait(prefs.flush()));
  }
  EXPECT_TRUE(wait(prefs.flush()));
  EXPECT_EQ(content(), R"({"tavlo.mine":3,"tavlo.new":2,"tavlo.old":2})");
}

TEST_F(PreferencesOnDisk, TriesAgainByItselfWhenTheFileIsFree) {
  wait(prefs.load());
  prefs.setInteger("a", 1);
  {
    const Lock lock(path);
    EXPECT_FALSE(hurry(prefs.flush()));
  }
  // No further change or flush is made; the failed write is repeated after two seconds.
  Clock::advance(2s);
  EXPECT_TRUE(waitUntil([&] { return content() == R"({"tavlo.a":1})"; }));
}

#ifndef Q_OS_WIN
TEST_F(PreferencesOnDisk, AFullDiskLeavesTheFileAndLosesNoChange) {
  put("", R"({"tavlo.a":1})");
  wait(prefs.load());
  prefs.setText("b", QString(5000, u'x'));

  rlimit usual{};
  getrlimit(RLIMIT_FSIZE, &usual);
  // Files may grow to 1000 bytes, so writing the 5000 characters fails. Keeping the hard limit
  // allows the soft one to be raised again.
  const rlimit full{1000, usual.rlim_max};
  // By default this signal ends the process; ignored, it lets the write return an error.
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  const bool saved = wait(prefs.flush());
  setrlimit(RLIMIT_FSIZE, &usual);

  EXPECT_FALSE(saved);
  EXPECT_EQ(content(), R"({"tavlo.a":1})");
  bool isTold = false;
  QObject::connect(&StorageReports::get(), &StorageReports::savingResumed, [&] { isTold = true; });
  EXPECT_TRUE(wait(prefs.flush()));
  EXPECT_GT(content().size(), 5000);
  EXPECT_TRUE(waitUntil([&] { return isTold; }));
}
#endif

} // namespace
