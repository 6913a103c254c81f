/*
 * Drives the cache and the limiter by hand on answers that the tests resolve when they choose. The
 * cache fixture freezes the clock and records each question that really gets asked; the limiter
 * fixture records who was let in or turned away, and holds the places.
 */
#include "base/cache.h"
#include "base/limiter.h"
#include "base/result.h"
#include "support/testing.h"

using testing::ElementsAre;

namespace {

struct CacheTest : testing::Test {
  CacheTest() { Clock::freeze(); }
  QCoro::Task<Result<int>> ask(int key) {
    return cache->get(key, [this] { return asTask(asked.emplace_back()); });
  }
  // Resolves the newest question, so the key must be unanswered, and if it is already being asked,
  // that question must be the last one.
  void learn(int key, Result<int> answer) {
    auto call = ask(key);
    asked.back().resolve(std::move(answer));
    std::ignore = wait(std::move(call));
  }

  // Room for two keys; a value is kept for an hour, a failure for a minute.
  std::optional<Cache<int, Result<int>>> cache{std::in_place, 2, Keep::results(1h, 1min)};
  std::vector<Pending<Result<int>>> asked;
};

struct LimiterTest : testing::Test {
  void enter(Limiter& limiter, int who, std::function<bool()> wanted = {}) {
    whenDone(asTask(limiter.enter(std::move(wanted))), [this, who](Limiter::Place place) {
      told.push_back(place ? who : -who);
      if (place) places[who] = std::move(place);
    });
    settle();
  }
  void leave(int who) {
    places.erase(who);
    settle();
  }

  std::vector<int> told; ///< negative: turned away
  std::map<int, Limiter::Place> places;
};

} // namespace

TEST_F(CacheTest, CallersShareOneAnswerAndAFailureIsForgottenSooner) {
  auto first = ask(1);
  learn(1, 10);
  EXPECT_EQ(*wait(std::move(first)), 10);
  learn(2, Failure(Failure::Server));
  EXPECT_FALSE(wait(ask(2)));
  // Four calls, two questions: the second caller for key 1 joined the first, and the failure of
  // key 2 was served from the cache.
  EXPECT_EQ(asked.size(), 2u);

  Clock::advance(1min);
  EXPECT_TRUE(cache->find(1));
  EXPECT_FALSE(cache->find(2));
  Clock::advance(59min);
  EXPECT_FALSE(cache->find(1));
}

TEST_F(CacheTest, TheOldestKeyGoesThoughItWasReadAndStoredAgain) {
  learn(1, 10);
  learn(2, 20);
  // Neither storing again nor reading makes key 1 younger, so the third key pushes it out.
  cache->put(1, 11);
  EXPECT_EQ(*wait(ask(1)), 11);
  learn(3, 30);
  EXPECT_FALSE(cache->find(1));
  EXPECT_TRUE(cache->find(2));
}

TEST_F(CacheTest, AnOutdatedAnswerReachesItsCallerButIsNotKept) {
  auto outdated = ask(1);
  cache->clear();
  // Clearing has cut key 1 off from the question under way, so this asks a second one. It outlives
  // the cache below and must still be answered.
  auto orphan = ask(1);
  asked[0].resolve(10);
  EXPECT_EQ(*wait(std::move(outdated)), 10);
  EXPECT_FALSE(cache->find(1));

  cache.reset();
  asked[1].resolve(11);
  EXPECT_EQ(*wait(std::move(orphan)), 11);
}

TEST_F(LimiterTest, GivesPlacesInTurnAndSkipsWhoNoLongerWantsOne) {
  bool wanted = true;
  {
    Limiter limiter(2);
    for (const int who : {1, 2, 3, 4, 5})
      enter(limiter, who, [&, who] { return who != 3 || wanted; });
    EXPECT_THAT(told, ElementsAre(1, 2));
    wanted = false;
    // Frees a place: 3 no longer wants it and is turned away, so 4 gets it. The end of the limiter
    // then turns 5 away.
    leave(1);
  }
  // This place is given back after its limiter is gone, which must do no harm.
  leave(2);
  EXPECT_THAT(told, ElementsAre(1, 2, -3, 4, -5));
}

TEST_F(LimiterTest, CanServeTheNewestFirstAndBoundItsQueue) {
  Limiter limiter({.places = [] { return 1; }, .order = Limiter::NewestFirst, .mostWaiting = 2});
  // 1 gets the place, 2 and 3 wait, and 4 makes one too many, so the oldest, 2, is turned away.
  // Then 4 goes before 3.
  for (const int who : {1, 2, 3, 4}) enter(limiter, who);
  leave(1);
  leave(4);
  EXPECT_THAT(told, ElementsAre(1, -2, 4, 3));
}
