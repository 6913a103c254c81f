/*
 * Checks how byte counts are written at the edges between Ko, Mo and Go.
 */
#include "base/system_info.h"
#include "support/testing.h"

TEST(SystemInfo, printsByteCounts) {
  // One byte below an edge keeps the smaller unit and rounds up: 1'048'575 / 1024 is 1023.999,
  // hence "1024 Ko".
  const std::pair<qint64, QString> cases[] = {
      {0, "0 Ko"}, {1'048'575, "1024 Ko"}, {1'073'741'823, "1024 Mo"}, {1'073'741'824, "1.0 Go"}};
  for (const auto& [bytes, text] : cases) EXPECT_EQ(SystemInfo::human(bytes), text);
}
