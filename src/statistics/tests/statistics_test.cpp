/*
 * Feeds small histories to the shared store at chosen local times and compares what the
 * statistics, badges, challenges and recap make of them. `watch` sets the clock and leaves it
 * there, so a test that needs another "today" sets it again before it creates a controller. The
 * controllers read the same store as the fixture.
 */
#include "statistics/overview/statistics.h"
#include "statistics/recap/yearly_recap.h"
#include "store/personal/personal_shelf.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

#include <ctime>

namespace {

QDateTime localTime(const QString& text) { return QDateTime::fromString(text, "yyyy-MM-dd HH:mm"); }

QStringList valuesOf(const QVariantList& figures) {
  QStringList values;
  for (const QVariant& figure : figures) values << figure.value<Figure>().value;
  return values;
}

/// In Paris, where the clocks went forward on 30 March 2025.
class StatisticsTest : public testing::Test {
protected:
  StatisticsTest() {
    // Has to be set before any local time is parsed. `tzset` makes the C library take over the new
    // rule.
    qputenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3");
    tzset();
    I18n::setLang(AppLang::en);
    wait(store.init());
    store.sources().add({.id = "one", .name = "One"});
    store.sources().select("one");
    EXPECT_TRUE(wait(store.profiles().add({.id = "anna", .name = "Anna"})));
    store.profiles().select("anna");
  }

  /// So many minutes of a hundred. An id with "_" is an episode's.
  void watch(const QString& when, const QString& id, const QString& title, int minutes) {
    Clock::set(localTime(when));
    store.history().saveProgress({.id = id,
                                  .kind = id.contains(u'_') ? MediaKind::series : MediaKind::vod,
                                  .title = title,
                                  .positionSeconds = minutes * 60,
                                  .durationSeconds = 6000},
                                 {}, minutes * 60);
  }

  Store& store = Store::get();
};

// Six of the eight entries are dated 2025, with 336 minutes or 5.6 hours. Four titles count as
// finished, two of them in 2025; the episode left at 92 of 100 minutes doesn't.
TEST_F(StatisticsTest, ASmallHistoryAcrossNewYearAndAChangeOfTheClocks) {
  watch("2024-12-30 21:00", "1", "Salt (1985)", 96);
  watch("2024-12-31 23:50", "2", "Ember (1969)", 96);
  watch("2025-01-01 00:10", "3", "Frost", 96);
  watch("2025-01-02 08:00", "4", "Frost", 12);
  watch("2025-03-29 23:30", "7_1", "Harbour — S1E1", 92);
  watch("2025-03-30 20:10", "7_2", "Harbour — S1E2", 100);
  watch("2025-03-30 23:40", "5", "Dune Road", 30);
  watch("2025-03-31 00:20", "8_1", "Moor — S1E1", 6);
  Clock::set(localTime("2025-04-01 00:15"));

  const Statistics stats;
  EXPECT_EQ(valuesOf(stats.yearFigures()), QStringList({"5.6", "2", "6"}));
  // 100 and 30 minutes on 30 March. The six minutes after midnight belong to the 31st.
  EXPECT_EQ(stats.recordNight(), "Record night: 30/3 — 2.2h");
  // The streak covers 29 to 31 March and still stands, though nothing has been watched on 1 April
  // yet. The week's 228 minutes are 3.8 hours.
  EXPECT_EQ(valuesOf(stats.tiles()), QStringList({"3", "3.8h", "4", "2"}));
  EXPECT_EQ(valuesOf(stats.records()), QStringList({"Harbour (2×)", "23h – 24h", "30/12/2024"}));
  // The last place is today's. Each day is divided by the fullest, which has 130 minutes.
  EXPECT_EQ(stats.activity().mid(51), QVariantList({0.0, 92.0 / 130, 1.0, 6.0 / 130, 0.0}));

  const auto currents = [](const QList<Goal>& goals) {
    QList<int> all;
    for (const Goal& goal : goals) all << goal.current;
    return all;
  };
  EXPECT_EQ(currents(Badges::of(Viewing::current())), QList({3, 3, 1, 1, 1, 2, 1, 8}));
  store.profileNotes().setMyRating("Frost", 4);
  EXPECT_EQ(currents(monthlyChallenges(Viewing::current(), {2025, 1, 9})), QList({2, 2, 1}));
  EXPECT_EQ(currents(monthlyChallenges(Viewing::current(), {2025, 4, 1})), QList({0, 0, 0}));

  // The four days around New Year are no streak of this year.
  const YearlyRecap recap;
  EXPECT_EQ(recap.summary(), "My 2025 on Tavlo (Anna): 5.6 h watched, 2 titles finished, "
                             "3 days in a row — champion: Harbour");
  // Films have 96 + 12 + 30 = 138 of the 336 minutes.
  EXPECT_EQ(recap.filmShare(), 41);
}

TEST_F(StatisticsTest, TheRecapPrefersPrimeTimeAmongEqualHours) {
  watch("2025-05-01 08:00", "1", "Salt", 10);
  watch("2025-05-01 20:00", "2", "Ember", 10);
  // `Statistics` gives the earlier of two equal hours, unlike the recap.
  EXPECT_EQ(valuesOf(Statistics().records()).first(), "8h – 9h");
  EXPECT_EQ(valuesOf(YearlyRecap().records()).at(1), "20h – 21h");
}

TEST_F(StatisticsTest, ABadgeIsNewOnceAndOutlivesItsReason) {
  watch("2025-05-01 20:00", "1", "Salt", 96);
  watch("2025-05-01 22:00", "2", "Ember", 10);
  // This temporary object finds the badge and leaves it in the store, so `later` counts it as
  // earned but no longer as new, even with the finished film forgotten.
  EXPECT_TRUE(Statistics().hasNewBadges());
  store.diary().forget({.title = "Salt"});
  const Statistics later;
  EXPECT_EQ(valuesOf(later.yearFigures()).at(1), "0");
  EXPECT_FALSE(later.hasNewBadges());
  EXPECT_EQ(later.earnedCount(), 1);
}

TEST_F(StatisticsTest, WhatADeviceWithoutADiaryHasShownCounts) {
  watch("2025-05-01 20:00", "1", "Salt", 96);
  Clock::set(localTime("2025-05-02 20:00"));
  // Puts the entry straight on the shelf instead of going through `saveProgress`. Its position of
  // 96 minutes counts as time watched: 192 minutes with the other film, or 3.2 hours.
  PersonalShelf(store.preferences(), *store.sources().current(), "anna")
      .addHistory(
          {{.id = "2", .title = "Ember", .positionSeconds = 5760, .durationSeconds = 6000}});
  EXPECT_EQ(valuesOf(Statistics().yearFigures()), QStringList({"3.2", "2", "2"}));
}

TEST(Viewing, ARunIncludesBothEndsOfItsSpan) {
  const qint64 span = Millis(72h).count();
  // The times run from newest to oldest. One millisecond more puts the oldest out of reach of the
  // newest, which leaves a run of two.
  EXPECT_EQ(Viewing({{.time = span}, {.time = 5}, {.time = 0}}).bestRun(72h), 3);
  EXPECT_EQ(Viewing({{.time = span + 1}, {.time = 5}, {.time = 0}}).bestRun(72h), 2);
}

} // namespace
