/*
 * Parses small JSON answers into MediaMeta and compares the label and seconds or the whole record,
 * so in the latter case a field that picks up an unexpected value fails the test too.
 */
#include "media/media_meta.h"
#include "support/testing.h"

namespace {

MediaMeta metaOf(const char* info) { return MediaMeta::fromInfo(*json::parse(info)); }

TEST(MediaMeta, ReadsALengthInEveryFormThatProvidersUse) {
  // The label and the seconds can have different sources: with 45 minutes and 2712 seconds given,
  // the label is "45 min" and the seconds are 2712, not 45 × 60 = 2700.
  const std::tuple<const char*, QString, int> cases[] = {
      {R"({"duration": "01:52:10"})", "1h52", 6730},
      {R"({"duration": "00:05:00"})", "5 min", 300},
      {R"({"episode_run_time": "130.0"})", "2h10", 7800},
      {R"({"episode_run_time": 45, "duration_secs": 2712})", "45 min", 2712},
      {R"({"duration_secs": "5400"})", "1h30", 5400},
      {R"({"duration": "95 min"})", "95 min", 0},
      {R"({"episode_run_time": "2000000000"})", "", 0},
  };
  for (const auto& [info, label, seconds] : cases) {
    EXPECT_EQ(metaOf(info).duration, label) << info;
    EXPECT_EQ(metaOf(info).seconds, seconds) << info;
  }
}

TEST(MediaMeta, FallsBackOnOtherNamesAndDropsWhatSaysNothing) {
  EXPECT_EQ(metaOf(R"({"cast": " ", "actors": "Ana &amp; Bo", "director": [], "rating": 8.5,
                       "genre": "N/A", "releasedate": "", "release_date": "2019-07-24 10:00"})"),
            (MediaMeta{.cast = "Ana & Bo", .releaseDate = "24/07/2019", .rating = 8.5}));
  // Text that is no date is cut to its first ten characters.
  EXPECT_EQ(metaOf(R"({"rating": "N/A", "releaseDate": "early summer 2019"})"),
            MediaMeta{.releaseDate = "early summ"});
  EXPECT_EQ(metaOf("[]"), MediaMeta{});
}

} // namespace
