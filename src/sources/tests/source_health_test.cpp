#include "sources/source_health.h"

#include "store/store.h"
#include "support/testing.h"

namespace {

struct Health : testing::Test {
  Health() {
    wait(Store::get().init());
    Clock::freeze();
    Clock::set(QDate(2025, 3, 7).startOfDay().addSecs(1800));
    SourceHealth::init();
  }
  static void open(int times, int failing) {
    for (int i = 0; i < times; ++i) SourceHealth::opened("a", i >= failing);
  }
  static QString stored() {
    return Store::get().preferences().text("tavlo_srchealth_v1").value_or("");
  }
};

TEST_F(Health, StoresPlausibleFiguresAfterAQuietMoment) {
  SourceHealth::opened("a", true, 800);
  SourceHealth::opened("a", true, 120'000);
  SourceHealth::opened("a", false, 500);
  SourceHealth::speed("a", 1500.6);
  SourceHealth::speed("a", 2'000'001);
  EXPECT_EQ(stored(), "");
  Clock::advance(5s);
  EXPECT_EQ(stored(), R"({"a":{"2025-03-07":[3,1,800,1,1501,1]}})");

  SourceHealth::init();
  const auto summary = SourceHealth::summary("a");
  EXPECT_EQ(summary.availabilityPct(), 67);
  EXPECT_EQ(summary.avgTtffMs, 800);
  EXPECT_EQ(summary.days.last().mbps, 1.501);
}

TEST_F(Health, ComparesTheLastWeekWithThoseBeforeAndForgetsOlderDays) {
  open(10, 0);
  Clock::set(Clock::now().addDays(29));
  EXPECT_EQ(SourceHealth::summary("a").trendPct(), std::nullopt);
  open(10, 2);
  EXPECT_EQ(SourceHealth::summary("a").trendPct(), -20);

  Clock::set(Clock::now().addDays(1));
  SourceHealth::flush();
  EXPECT_EQ(stored(), R"({"a":{"2025-04-05":[10,2,0,0,0,0]}})");
}

TEST_F(Health, ReadsWhatItCanOfADamagedRecord) {
  Store::get().preferences().setText(
      "tavlo_srchealth_v1",
      R"({"b":7,"a":{"2025-03-06":[9,9,9,9,9],"2025-03-07":[4,"1",0,0,0,0]}})");
  SourceHealth::init();
  EXPECT_EQ(SourceHealth::summary("a").opens, 4);
  EXPECT_EQ(SourceHealth::summary("a").fails, 0);
}

} // namespace
