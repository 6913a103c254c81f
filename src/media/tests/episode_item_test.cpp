/*
 * Checks how episodes are identified, ordered, numbered and titled, mostly through EpisodeItem's
 * static functions. The tests are independent of each other and use small lists written in place.
 * The larger ones are tables that pair an input with its expected result, where neighbouring rows
 * often differ in the one detail that changes the outcome.
 */
#include "media/episode_item.h"

#include "media/episode_number.h"
#include "media/episode_numbering.h"
#include "support/testing.h"

TEST(EpisodeItem, AnIdIsSplitAtItsLastUnderscore) {
  EXPECT_EQ(EpisodeItem::seriesOf("12_34_567"), "12_34");
  // Without an underscore, or with nothing on one side of it, the id comes back whole.
  for (const QString id : {"1234", "_1234", "1234_"}) EXPECT_EQ(EpisodeItem::seriesOf(id), id);
}

TEST(EpisodeItem, EpisodesFollowBySeasonAndNumber) {
  const QList<Episode> list{{.id = "c", .season = 2, .episodeNum = 1},
                            {.id = "b", .season = 1, .episodeNum = 10},
                            {.id = "a", .season = 1, .episodeNum = 2}};
  // The list is out of order on purpose: S1E2 leads to S1E10 and then to S2E1, so numbers are
  // compared as numbers and not as text.
  EXPECT_EQ(EpisodeItem::after(list, "a").value().id, "b");
  EXPECT_EQ(EpisodeItem::after(list, "b").value().id, "c");
  EXPECT_FALSE(EpisodeItem::after(list, "c"));
  EXPECT_FALSE(EpisodeItem::after(list, "unknown"));

  const QList<Episode> withSpecials =
      list + QList<Episode>{{.id = "s1", .episodeNum = 1}, {.id = "s2", .episodeNum = 2}};
  // The third argument lists ids to pass over on the way from the specials into the seasons: with
  // a and b in it, s2 leads to c. It does not keep s1 from leading to s2.
  EXPECT_EQ(EpisodeItem::after(withSpecials, "s1", {"s2"}).value().id, "s2");
  EXPECT_EQ(EpisodeItem::after(withSpecials, "s2").value().id, "a");
  EXPECT_EQ(EpisodeItem::after(withSpecials, "s2", {"a", "b"}).value().id, "c");
  EXPECT_FALSE(EpisodeItem::after(withSpecials, "s2", {"a", "b", "c"}));
}

TEST(EpisodeItem, TheHistoryKeepsTheYearOfASeriesThroughItsEpisodes) {
  const Episode next{.id = "2", .title = "Lies", .season = 1, .episodeNum = 2};
  const MediaItem first{.kind = MediaKind::series,
                        .id = "7_1",
                        .name = "Dark — S1E1 · Secrets",
                        .raw = Json{{"year", "2017"}}};
  // This copy has no raw fields, so the year survives only in its name. Both forms must lead to
  // the same next episode.
  const MediaItem kept{.kind = first.kind, .id = first.id, .name = first.datedTitle()};
  EXPECT_EQ(kept.name, "Dark (2017) — S1E1 · Secrets");
  for (const MediaItem& sibling : {first, kept}) {
    const MediaItem item = EpisodeItem::itemFor(next, sibling);
    EXPECT_EQ(item.name, "Dark — S1E2 · Lies");
    EXPECT_EQ(item.datedTitle(), "Dark (2017) — S1E2 · Lies");
  }
  // A year in the episode's own title stays where it is and is not taken for that of the series.
  EXPECT_EQ(
      MediaItem({.kind = first.kind, .id = "7_9", .name = "Dark — S1E9 · May (1990)"}).datedTitle(),
      "Dark — S1E9 · May (1990)");
}

TEST(EpisodeItem, WhatHasNoNumberGetsTheOneInItsTitleOrOfItsPlace) {
  using Titles = QStringList; // "3|Secrets" has the number 3
  // A place already taken moves the title on: beside numbers 1 and 2, "Lies" gets 3 and "Rest" 4.
  // "24 Hours" is not read as 24 and gets 4, since 3 is taken.
  const std::pair<Titles, QList<int>> cases[] = {
      {{"Secrets", "Lies", "Truths"}, {1, 2, 3}},
      {{"Dark - S01E02", "Dark - Épisode 1", "Folge 4"}, {2, 1, 4}},
      {{"03 - Secrets", "2", "24 Hours"}, {3, 2, 4}},
      {{"1|Secrets", "Lies", "2|Truths", "Rest"}, {1, 3, 2, 4}},
      {{"Pilot", "1|Secrets", "2|Lies"}, {0, 1, 2}},
      {{"Only one"}, {1}},
  };
  for (const auto& [titles, numbers] : cases) {
    // An episode of another season stands in front, so a place counted over the whole list would
    // come out one too high.
    QList<Episode> episodes{{.season = 2, .episodeNum = 1}};
    // Multiplying by contains gives 0, no number, where there is no bar: the title "2" must not
    // set its number here but have it read by numberEpisodes.
    for (const QString& title : titles)
      episodes.append({.title = title.section(u'|', -1),
                       .season = 1,
                       .episodeNum = title.section(u'|', 0, 0).toInt() * title.contains(u'|')});
    numberEpisodes(episodes);
    QList<int> found;
    for (const Episode& episode : episodes.sliced(1)) found << episode.episodeNum;
    EXPECT_EQ(found, numbers) << titles.join(u", ");
  }
}

TEST(EpisodeItem, APrettyTitleKeepsOnlyANameThatSaysSomething) {
  // A name goes when it only repeats the series or the number: for episode 3, "3" is dropped and
  // "42" stays.
  const std::pair<QString, QString> cases[] = {
      {"Dark — S01E03 · VF - Dark S01E03", "Dark — S1 E3"},
      {"Dark — S1E3 · Épisode 3", "Dark — S1 E3"},
      {"Dark (2017) — S1E3 · Dark", "Dark (2017) — S1 E3"},
      {"Dark — S1E3 · Dark (2017) TRUEFRENCH 1080p S01 E03", "Dark — S1 E3"},
      {"Dark — S1E3 · FR| Secrets", "Dark — S1 E3 · Secrets"},
      {"Dark — S1E3 · FR - Dark (2017) - S01E03 - Secrets", "Dark — S1 E3 · Secrets"},
      {"Dark — S1E3 · S01 E03 Secrets", "Dark — S1 E3 · Secrets"},
      {"Dark — S1E3 · S01E03E04 - Double", "Dark — S1 E3 · Double"},
      {"Dark — S1E3 · 3", "Dark — S1 E3"},
      {"Dark — S1E3 · 42", "Dark — S1 E3 · 42"},
      {"Dark — S1E3 · After S1E2", "Dark — S1 E3 · After S1E2"},
      {"Кухня — S1E3 · Ужин", "Кухня — S1 E3 · Ужин"},
      {"Dune — Part Two", "Dune — Part Two"},
  };
  for (const auto& [title, pretty] : cases) EXPECT_EQ(EpisodeItem::prettyTitle(title), pretty);
}
