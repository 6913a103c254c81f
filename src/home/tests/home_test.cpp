/*
 * Pins down the small decisions behind the home: the order of its rows, movie night, the memory of
 * last year, the saga to complete and the greeting. Time is handed in, and histories are counted
 * back from one fixed Friday evening, so the day of the run doesn't matter.
 */
#include "home/home_header.h"
#include "home/layout/home_layout.h"
#include "home/rows/home_feeds.h"
#include "home/rows/viewing_habits.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

namespace {

const QDateTime friday({2026, 10, 9}, {20, 0});

// Days are of 24 hours. A clock change shifts an entry by an hour, which from 20:00 still leaves
// it on the same date.
QList<WatchEntry> watchedDaysAgo(std::initializer_list<int> days) {
  QList<WatchEntry> history;
  for (const int ago : days)
    history.append(
        {.id = QString::number(ago), .updatedAt = friday.toMSecsSinceEpoch() - ago * 86'400'000LL});
  return history;
}

TEST(HomeLayout, AStoredOrderIsCompletedAfterTheCatalogue) {
  EXPECT_EQ(HomeLayout::completed({"unknown"}), HomeLayout::standard().order);
  // The second "explore" is dropped, and the rows that were not stored follow.
  EXPECT_EQ(HomeLayout::completed({"explore", "hero", "explore"}).join(' '),
            "explore hero continue surprise nudge mylist heroes top10 because recentchannels "
            "favchannels recentadded gems weekend recos sports tonight saga collection nostalgia "
            "genres");
  EXPECT_EQ(HomeLayout::completed({"continue"}).last(), "hero");
}

TEST(ViewingHabits, MovieNightIsTheEveningOfTheBusiestDay) {
  // Three Fridays against three Saturdays: the day has to equal the maximum, not to beat it.
  EXPECT_TRUE(isMovieNight(watchedDaysAgo({7, 14, 21, 6, 13, 20}), friday)) << "a tie counts";
  // All Fridays, but four entries are too few.
  EXPECT_FALSE(isMovieNight(watchedDaysAgo({7, 14, 21, 28}), friday));
  // Five entries, yet no day has more than two.
  EXPECT_FALSE(isMovieNight(watchedDaysAgo({7, 14, 6, 13, 5}), friday));
  const auto fridays = watchedDaysAgo({7, 14, 21, 28, 35});
  EXPECT_FALSE(isMovieNight(fridays, friday.addDays(1)));
  EXPECT_FALSE(isMovieNight(fridays, {friday.date(), {16, 59}}));
}

TEST(ViewingHabits, TheMemoryIsTheOldestOfAboutAYearAgo) {
  EXPECT_EQ(watchedAYearAgo(watchedDaysAgo({2, 310, 400, 430}), friday)->id, "400");
  EXPECT_FALSE(watchedAYearAgo(watchedDaysAgo({300, 430}), friday));
}

TEST(SagaToComplete, IsTheFirstWithTwoFilmsSeenAndOneLeft) {
  const auto saga = [](const QString& title, const QStringList& ids) {
    Saga made{.title = title};
    for (const auto& id : ids) made.cards.append({.item = {.id = id}});
    return made;
  };
  // "begun" has only one film seen and "done" has none left.
  const auto found = SagaToComplete::among(
      {saga("begun", {"1", "9"}), saga("done", {"1", "2"}), saga("open", {"1", "8", "2"})},
      {"1", "2"});
  EXPECT_EQ(found.title, "open");
  EXPECT_EQ(found.seen, 2);
  ASSERT_EQ(found.left.size(), 1);
  EXPECT_EQ(found.left[0].item.id, "8");
}

TEST(HomeHeader, GreetsByTheHour) {
  I18n::setLang(AppLang::en);
  EXPECT_EQ(HomeHeader::greetingAt({5, 59}, {}), "Good evening");
  EXPECT_EQ(HomeHeader::greetingAt({6, 0}, "Léa"), "Hello, Léa");
  EXPECT_EQ(HomeHeader::greetingAt({18, 0}, "Léa"), "Good evening, Léa");
}

} // namespace
