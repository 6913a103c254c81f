/*
 * Checks with two instances over the same data folder that the second is refused while the first
 * holds the claim, and that its attempt reaches the first one's callback.
 */
#include "base/files.h"
#include "base/single_instance.h"
#include "support/testing.h"

TEST(SingleInstance, ASecondOneKnocksAndStaysOutUntilTheFirstHasGone) {
  int knocks = 0;
  // Optional, so that reset() can destroy it midway and free the claim.
  std::optional<SingleInstance> first(std::in_place, Paths::data(), [&] { ++knocks; });
  SingleInstance second(Paths::data(), [] {});
  ASSERT_TRUE(first->claim(0ms));
  EXPECT_FALSE(second.claim(0ms));
  EXPECT_TRUE(waitUntil([&] { return knocks == 1; }));
  first.reset();
  EXPECT_TRUE(second.claim(0ms));
}
