/*
 * Checks that a layout comes back unchanged from its stored form, and that JSON of another shape
 * is rejected or read as empty.
 */
#include "multiscreen/multiview_layout.h"

#include "support/testing.h"

TEST(MultiviewLayout, KeepsEmptyPositionsThroughItsStoredForm) {
  const MediaItem news{.kind = MediaKind::live, .id = "7", .name = "News"};
  const MultiviewLayout layout{true, 2, {std::nullopt, std::nullopt, news, std::nullopt}};
  EXPECT_EQ(MultiviewLayout::read(layout.toJson()), layout);
  EXPECT_FALSE(layout.isEmpty());
}

TEST(MultiviewLayout, OffersNothingOfAnotherShape) {
  for (const char* stored : {R"("text")", "[]", R"({"channels": {}})", R"({"audio": "1"})"})
    EXPECT_FALSE(MultiviewLayout::read(*json::parse(stored))) << stored;
  // Neither 3 nor null is an object, so both give empty positions; 1 is no boolean, and the
  // missing audio becomes -1.
  const auto odd = MultiviewLayout::read(*json::parse(R"({"main": 1, "channels": [3, null]})"));
  EXPECT_EQ(odd, (MultiviewLayout{false, -1, {std::nullopt, std::nullopt}}));
  EXPECT_TRUE(odd.value().isEmpty());
}
