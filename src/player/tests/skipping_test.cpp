/*
 * Checks how skippable spans are found in chapter lists and in the replies of two segment
 * databases, and how subtitle search results and diary entries are read. Chapter cases go through
 * timelineOf, whose fixed length of 2400 seconds underlies the expected ends and fractions. The
 * lookup case points both database endpoints at one Peers object before it asks anything.
 */
#include "base/endpoints.h"
#include "peers/peers.h"
#include "player/ending/series_wrap.h"
#include "player/skipping/intro_db.h"
#include "player/subtitles/open_subtitles.h"
#include "support/testing.h"
#include "support/waits.h"

namespace {

using Span = std::optional<IntroChapter>;

ChapterTimeline timelineOf(const QList<Chapter>& chapters) {
  return ChapterTimeline::from(chapters, 2400);
}

} // namespace

TEST(Chapters, AreKnownByTheirEnglishAndFrenchTitles) {
  for (const char* title : {"01 - Intro", "Opening  Theme", "OP 2", "Générique d’ouverture"})
    EXPECT_EQ(timelineOf({{0, title}, {60, ""}}).intro, Span({0, 60})) << title;
  for (const char* title : {"Previously on Dark", "Résumé des épisodes précédents"})
    EXPECT_EQ(timelineOf({{0, title}, {60, ""}}).recap, Span({0, 60})) << title;
  // The last chapter has no successor, so its span ends at the full length, 2400; the same title
  // at 900 must not win.
  for (const char* title : {"End Credits", "ED1", "Générique de fin", "Outro"})
    EXPECT_EQ(timelineOf({{900, title}, {2300, title}}).credits, Span({2300, 2400})) << title;

  const auto numbered = timelineOf({{0, "Chapter 1"}, {600, " The pass "}, {1200, "chap. 3"}});
  // Marks are fractions of the length, 600 / 2400 = 0.25, and the chapter at 0 gets none.
  EXPECT_EQ(numbered.marks, (QList{0.25, 0.5}));
  EXPECT_EQ(numbered.nameAt(599), "");
  // 1300 lies in "chap. 3", which is only a number, so the last real name still holds.
  EXPECT_EQ(numbered.nameAt(1300), "The pass");
}

TEST(Chapters, AnIntroIsShortEarlyAndInOrder) {
  // In order: a 2-second intro gives way to the next one; a start just below zero becomes 0, but
  // one at -2 yields no intro; 200 seconds is too long; 600 is too late; and starts that run
  // backwards, 90 then 60, yield none.
  const std::pair<QList<Chapter>, Span> cases[] = {
      {{{0, "Intro"}, {2, "Intro"}, {50, ""}}, {{2, 50}}},
      {{{-0.02, "Intro"}, {40, ""}}, {{0, 40}}},
      {{{-2, ""}, {40, "Intro"}, {80, ""}}, {}},
      {{{0, "Intro"}, {200, ""}}, {}},
      {{{0, ""}, {600, "Intro"}, {660, ""}}, {}},
      {{{0, ""}, {90, ""}, {60, "Intro"}, {100, ""}}, {}}};
  for (const auto& [chapters, intro] : cases) EXPECT_EQ(timelineOf(chapters).intro, intro);
}

TEST(Chapters, AreReadOneByOneFromAnEngineWithoutAList) {
  // The second chapter has no title entry, so its title reads as empty, yet its time must still
  // end the intro.
  const QHash<QString, QString> engine{{"chapter-list/count", "2"},
                                       {"chapter-list/0/time", "0"},
                                       {"chapter-list/0/title", "Intro"},
                                       {"chapter-list/1/time", "30.5"}};
  const auto read = [&](const QString& name) {
    const Pending<QString> value;
    value.resolve(engine.value(name));
    return asTask(value);
  };
  EXPECT_EQ(wait(ChapterTimeline::read(2400, [] { return true; }, read)).intro, Span({0, 30.5}));
}

TEST(SegmentDatabases, ImplausibleAndDoubtfulSpansAreLeftOut) {
  // Times come in milliseconds and a missing start means 0. The first four intros fail, the fourth
  // because its start is a string, which leaves 5 to 60 seconds. A length of 280 seconds is
  // refused for an intro but allowed for a recap.
  const Json first = *json::parse(R"({
    "intro": [{"end_ms": 2500}, {"end_ms": 280000}, {"start_ms": 1190000, "end_ms": 1210000},
              {"start_ms": "5", "end_ms": 9000}, {"start_ms": 5000, "end_ms": 60000}],
    "recap": [{"end_ms": 280000}]})");
  EXPECT_EQ(IntroDb::parseTheIntroDb(first, 2400),
            (IntroSegments{Span({5, 60}), Span({0, 280}), "theintrodb"}));
  const Json second = *json::parse(R"({"intro": {"end_ms": 60000, "confidence": 0.4}})");
  EXPECT_EQ(IntroDb::parseIntroDb(second, 2400), IntroSegments());
}

TEST(SegmentDatabases, AMatchMustFitTheEpisode) {
  EXPECT_EQ(IntroDb::episodeOf("Dark s2 e5"), IntroDb::episodeOf("Dark 2x05"));
  EXPECT_FALSE(IntroDb::episodeOf("Dark 1920x1080"));

  TmdbDetail dark{.title = "Dark", .runtime = 45, .year = "2017", .seasons = {{1, 10}}};
  // With a runtime known, 45 minutes against 2400 seconds (40 minutes) fits even under another
  // title, while 1800 seconds (30 minutes) does not.
  EXPECT_TRUE(IntroDb::fits(dark, "Other", {1, 10}, 2400));
  EXPECT_FALSE(IntroDb::fits(dark, "Dark", {1, 10}, 1800));
  EXPECT_FALSE(IntroDb::fits(dark, "Dark", {1, 11}, 2400));
  EXPECT_FALSE(IntroDb::fits(dark, "Dark", {2, 1}, 2400));
  // Without a runtime the title decides: case is ignored, a year in it must agree, and the length
  // of 60 seconds no longer matters.
  dark.runtime = 0;
  EXPECT_TRUE(IntroDb::fits(dark, "DARK (2017)", {1, 1}, 60));
  EXPECT_FALSE(IntroDb::fits(dark, "Dark (1999)", {1, 1}, 60));
}

TEST(SegmentDatabases, TheSecondFillsInWhatTheFirstLacksAndNeitherIsAskedTwice) {
  Peers peers({.size = {.films = 1, .series = 1}});
  Endpoints::set({.segments = peers.address(), .moreSegments = peers.address()});
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(wait(IntroDb::lookup({7, "tt7"}, {1, 2}, 24)),
              (IntroSegments{Span({4, 12}), Span({0, 4}), "theintrodb+introdb"}));
    EXPECT_EQ(wait(IntroDb::lookup({7, "tt7"}, {1, 1}, 24)).src, "theintrodb");
  }
  // Two episodes in two databases make four requests; asking afresh in the second round would make
  // eight.
  EXPECT_EQ(peers.count(), 4);
}

TEST(OnlineSubtitles, ResultsWithoutAFileAreSkipped) {
  // The bare 3 and the entry without a file_id are dropped, while an id given as a string still
  // counts.
  const Json reply = *json::parse(R"({"data": [
    3, {"attributes": {"language": "de", "files": [{}]}},
    {"attributes": {"language": "en", "files": [{"file_id": "4711"}]}},
    {"attributes": {"language": "fr", "feature_details": {"title": "Dark"},
                    "files": [{"file_id": 5}]}}]})");
  EXPECT_EQ(OpenSubtitles::resultsIn(reply),
            (QList<SubResult>{{"EN", 4711, "en"}, {"FR · Dark", 5, "fr"}}));
}

TEST(SeriesWrap, CountsTheEpisodesOfOneSeries) {
  const auto episode = [](const char* series, const char* number, qint64 seconds) {
    return DiaryEntry{
        .kind = MediaKind::series, .title = series, .episode = number, .seconds = seconds};
  };
  const auto wrap =
      SeriesWrap::of("Dark — S3E8 · Paradise",
                     {episode("Dark", "S1E1", 1800), episode("Dark", "S1E1", 1800),
                      episode("DARK", "S1E2", 3930), episode("Dark Matter", "S1E1", 60)});
  EXPECT_EQ(wrap.name, "Dark");
  // S1E1 counts once though watched twice, S1E2 counts despite the capitals, and S3E8 from the
  // title is the third. Both viewings add time: 7530 seconds are 125.5 minutes, cut to 125.
  EXPECT_EQ(wrap.episodes, 3);
  EXPECT_EQ(wrap.minutes, 125);

  // The diary leaves out what may be a series' year.
  const QString last = u"Cosmos 1999 — S2E24 · End"_qs;
  const QString noted = Diary::titleOf({.kind = MediaKind::series, .title = last});
  // The entry under the diary's shorter title must still count beside S2E24, which makes two.
  EXPECT_EQ(SeriesWrap::of(last, {episode(qPrintable(noted), "S1E1", 1800)}).episodes, 2);
}
