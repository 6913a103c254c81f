/*
 * Tests what a profile keeps about its titles: history, seen marks, offers of next episodes,
 * favourites, lists, ratings, the diary, channel data and the reminder. The objects under test
 * share one household, home, so a change made through one shows up in another, and the current
 * source and profile decide which stored entries they see. Removals are checked through the
 * tombstones in home. Order depends on time, so watch() and offer() move the clock on before they
 * save. Stored text is compared literally where its exact form matters.
 */
#include "fixture.h"
#include "store/personal/arrangements.h"
#include "store/personal/channel_data.h"
#include "store/personal/list_reminder.h"
#include "store/personal/playback_notes.h"
#include "store/personal/profile_notes.h"

namespace {

// The base class is constructed first, so home exists by the time the members below are
// initialised from it.
struct PersonalData : HouseholdTest {
  // The ids in versions are other versions of the same title, whose entries the new one replaces.
  // The second added to the clock gives successive entries different times, which makes their
  // newest-first order certain.
  void watch(const QString& id, int position, int duration = 100, MediaKind kind = MediaKind::vod,
             const QSet<QString>& versions = {}) {
    Clock::advance(1s);
    history.saveProgress(
        {.id = id, .kind = kind, .positionSeconds = position, .durationSeconds = duration},
        versions);
  }
  void offer(const QString& id) {
    Clock::advance(1s);
    history.saveUpNext({.id = id, .kind = MediaKind::series}, home.sources.currentId(), false);
  }
  bool isDeleted(const QString& key) const { return home.tombstones.isDeleted(key); }

  WatchHistory history{home};
  Favorites favorites{home};
  CustomLists lists{home};
  ChannelData channels{home};
};

TEST_F(PersonalData, HistoryKeepsAHundredTitlesAndOneVersionOfEach) {
  // Ids 0 to 100 make 101 titles, one above the limit, so the oldest, "0", drops out.
  for (int id = 0; id <= 100; ++id) watch(QString::number(id), 10);
  EXPECT_EQ(history.entries().size(), 100);
  EXPECT_FALSE(history.resumeFor("0"));

  watch("100", 10, 100, MediaKind::series);
  // "100" is now kept both as a film and as a series. Named as a version of "4k", the film is
  // replaced and gets a tombstone; the "100" still listed is the series.
  watch("4k", 20, 100, MediaKind::vod, {"100"});
  EXPECT_THAT(idsOf(history.entries().first(3)), ElementsAre("4k", "100", "99"));
  EXPECT_TRUE(isDeleted("h|s1.test|default|vod|100"));
  // Watching a removed title again has to lift its tombstone, or the new entry would still count
  // as deleted.
  watch("100", 30);
  EXPECT_FALSE(isDeleted("h|s1.test|default|vod|100"));
  EXPECT_EQ(notifications, 0);
}

TEST_F(PersonalData, WhatIsKeptStaysUnderItsIdWhereAProviderGivesNewOnes) {
  const auto named = [](const QString& id, const QString& name) {
    return MediaItem{.kind = MediaKind::vod, .id = id, .name = name};
  };
  const MediaItem batman = named("38", "Batman"), amen = named("1", "Amen");
  favorites.toggle(named("1", "Batman"));
  watch("1", 10);
  // The provider now gives "38" to what was "1". The stored entries keep their old id and are
  // translated when read, so Batman is found as "38", while Amen, which has the id "1" today, is
  // not taken for it.
  home.titleIds.learn("s1", MediaKind::vod, {{"1", "38"}});
  EXPECT_TRUE(favorites.contains(batman));
  EXPECT_FALSE(favorites.contains(amen));
  EXPECT_THAT(idsOf(history.entries()), ElementsAre("38"));

  favorites.toggle(amen); // under whose id of today "Batman" is kept
  EXPECT_THAT(idsOf(favorites.items()), ElementsAre("1", "38"));
  // The plain "1" is still occupied by Batman in storage, so Amen is kept under an id of its own,
  // made from the id and the title.
  EXPECT_TRUE(stored("tavlo_fav_s1_default_v1").contains(uR"("id":"1'amen")"));
  // Both kept ids can be translated separately: "1" leads to "1" again and "1'amen" to "7", so the
  // two favourites stay apart.
  home.titleIds.learn("s1", MediaKind::vod, {{"1", "1"}, {"1'amen", "7"}});
  EXPECT_THAT(idsOf(favorites.items()), ElementsAre("7", "1"));

  // A device that met the title under its new id has kept it under that.
  home.titleIds.learn("s1", MediaKind::vod, {{"1", "38"}, {"38", "38"}});
  // Batman is kept under "1" here but may be kept under "38" elsewhere, so removing it must leave
  // tombstones for both ids.
  favorites.toggle(batman);
  history.remove("38", MediaKind::vod);
  for (const QString key : {"f|s1.test|default|vod|1", "f|s1.test|default|vod|38",
                            "h|s1.test|default|vod|1", "h|s1.test|default|vod|38"})
    EXPECT_TRUE(isDeleted(key)) << key.toStdString();
}

TEST_F(PersonalData, AnEpisodeGoesWithItsSeriesUntilItsOwnIdIsKnown) {
  watch("5_11", 10, 100, MediaKind::series);
  // Only the new id of the series is known, so the episode moves along as "9_~11"; the ~ marks a
  // number that still comes from the old id.
  home.titleIds.learn("s1", MediaKind::series, {{"5", "9"}});
  EXPECT_THAT(idsOf(history.entries()), ElementsAre("9_~11"));
  // Progress saved under the provisional id must reach the same entry. Once "5_11" is known to be
  // "9_12", a single entry remains, with the later position 20.
  watch("9_~11", 20, 100, MediaKind::series);
  home.titleIds.learn("s1", MediaKind::series, {{"5_11", "9_12"}});
  EXPECT_THAT(idsOf(history.entries()), ElementsAre("9_12"));
  EXPECT_EQ(history.entries().first().positionSeconds, 20);
}

TEST_F(PersonalData, ASeasonThatIsMarkedIsKeptApartAsAWhole) {
  watch("5_11", 10, 100, MediaKind::series);
  home.titleIds.learn("s1", MediaKind::series, {{"5", "9"}});
  const quint64 before = home.titleIds.revision();
  QList<MediaItem> season;
  // These episodes belong to Amen, which has the id "5" today, while the "5_11" in the history
  // belongs to the series that is now "9". Marking them must not touch that older entry.
  for (const char* id : {"5_11", "5_12", "5_13"})
    season.append({.kind = MediaKind::series, .id = id, .name = "Amen — S1E1"});
  history.markSeen(season, true);
  // The whole season raises the revision by one, not by one per episode.
  EXPECT_EQ(home.titleIds.revision(), before + 1) << "hundreds must not be learned one by one";
  EXPECT_EQ(history.seenIds(MediaKind::series), (QSet<QString>{"5_11", "5_12", "5_13"}));
  EXPECT_EQ(history.entries().first().positionSeconds, 10) << "of the series that was there before";

  // Episode 12 has an id of its own and becomes "7_3". Episodes 11 and 13 know only their series'
  // new id and become "7_~11" and "7_~13".
  home.titleIds.learn("s1", MediaKind::series, {{"5'amen", "7"}, {"5'amen_12", "7_3"}});
  EXPECT_EQ(history.seenIds(MediaKind::series), (QSet<QString>{"7_~11", "7_3", "7_~13"}));
  history.markSeen({{.kind = MediaKind::series, .id = "7_3"}}, false);
  // The tombstone carries the id under which the mark is stored, not the "7_3" by which it was
  // removed.
  EXPECT_TRUE(isDeleted("s|s1.test|default|series|5'amen_12"));
}

TEST_F(PersonalData, ContinueWatchingHoldsWhatWasBegunAndWhatIsOffered) {
  // With a length of 100, position 5 is too little to count as begun and 6 is enough; 92 is still
  // unfinished and 93 is finished. Without a length a film cannot be finished by position, so
  // "endless" stays, and live channels are left out.
  watch("glance", 5);
  watch("begun", 6);
  watch("nearly", 92);
  watch("done", 93);
  watch("endless", 600, 0);
  watch("channel", 600, 0, MediaKind::live);
  offer("7_4");
  // "7_5" takes the place of "7_4", as a series has one offer at a time. The offer "8_2" gives way
  // to "8_1", which is watched after it.
  offer("7_5");
  offer("8_2");
  watch("8_1", 50, 100, MediaKind::series);
  EXPECT_THAT(idsOf(history.continueWatching()),
              ElementsAre("8_1", "7_5", "endless", "nearly", "begun"));
  EXPECT_EQ(history.finishedIds(MediaKind::vod), QSet<QString>{"done"});

  // The added source becomes the current one, so finishedIds() no longer sees "done" from s1,
  // whereas continueWatchingAll() joins both sources. Another profile sees none of it.
  home.sources.add(panel("s2"));
  EXPECT_THAT(history.finishedIds(MediaKind::vod), IsEmpty());
  watch("other", 50);
  EXPECT_THAT(idsOf(history.continueWatchingAll().first(2)), ElementsAre("other", "8_1"));
  watchAs({.id = "p"});
  EXPECT_THAT(history.continueWatchingAll(), IsEmpty());
}

TEST_F(PersonalData, OfAnEpisodeThatWasBegunAndTheNextOneTheLaterStandsThere) {
  watch("7_2", 10, 100, MediaKind::series);
  watch("7_3", 20, 100, MediaKind::series);
  offer("7_5");
  offer("8_2");
  // One card per series, the latest: the offer "7_5" is newer than the begun "7_3". Watching "7_3"
  // again turns that round and also puts it ahead of "8_2".
  EXPECT_THAT(idsOf(history.continueWatching()), ElementsAre("8_2", "7_5"));
  watch("7_3", 30, 100, MediaKind::series);
  EXPECT_THAT(idsOf(history.continueWatching()), ElementsAre("7_3", "8_2"));
}

TEST_F(PersonalData, ANewOfferWinsOverThatOfADeviceWhoseClockIsAhead) {
  const qint64 ahead = Clock::nowMs() + 3'600'000;
  const auto offerAt = [&](const QString& id, qint64 at) {
    history.saveUpNext({.id = id, .kind = MediaKind::series, .updatedAt = at}, "s1", false);
    return history.upNextOffers().first().updatedAt;
  };
  offerAt("7_4", ahead);
  // The new offer carries the present time, an hour behind the stored one. It must be stamped
  // later than that, or the old offer would win when the two are compared.
  EXPECT_GT(offerAt("7_5", Clock::nowMs()), ahead);
}

TEST_F(PersonalData, ProgressGoesToTheSourceThatPlays) {
  home.sources.add(panel("s2"));
  history.saveProgress({.id = "7", .positionSeconds = 60, .sourceId = "s1"});
  history.saveProgress({.id = "8", .positionSeconds = 60, .sourceId = "gone"});
  // The current source is s2, and nothing was meant for it. An entry that names s1 goes there, and
  // one for an unknown source is dropped instead of landing on the current one.
  EXPECT_THAT(history.entries(), IsEmpty());
  EXPECT_THAT(idsOf(history.entries("s1")), ElementsAre("7"));
}

TEST_F(PersonalData, OnlyADismissedOfferLeavesATombstone) {
  for (const char* id : {"1_1", "2_1", "3_1"}) offer(id);
  // Watching an offered episode uses the offer up, which is no deletion; remove() dismisses the
  // offer and so leaves a tombstone.
  watch("1_1", 10, 100, MediaKind::series);
  history.remove("2_1", MediaKind::series);
  EXPECT_THAT(idsOf(history.upNextOffers()), ElementsAre("3_1"));
  EXPECT_FALSE(isDeleted("u|s1.test|default|series|1_1"));
  EXPECT_TRUE(isDeleted("u|s1.test|default|series|2_1"));

  // A seen mark and a recent channel are added so that clear() has these to empty as well:
  // afterwards no key of this source and profile is left.
  history.markSeen({{.kind = MediaKind::series, .id = "4_1"}}, true);
  channels.noteRecent(channel("1"));
  history.clear();
  EXPECT_TRUE(isDeleted("u|s1.test|default|series|3_1"));
  EXPECT_TRUE(isDeleted("h|s1.test|default|series|1_1"));
  EXPECT_THAT(prefs.keys().filter("_s1_default"), IsEmpty());
}

TEST_F(PersonalData, MarkingAsSeenFinishesAndUnmarkingForgets) {
  watch("1_1", 300, 0, MediaKind::series);
  history.markSeen(
      {{.kind = MediaKind::series, .id = "1_1"}, {.kind = MediaKind::series, .id = "1_2"}}, true);
  // The entry had no length, so finishing it takes the position reached, 300, as its length.
  EXPECT_EQ(history.resumeFor("1_1")->durationSeconds, 300);
  EXPECT_EQ(stored("tavlo_seen_s1_default_v1"),
            R"({"series":{"1_1":1700000002,"1_2":1700000002}})");
  // "1_2" is already marked as seen, so an offer of it is not kept.
  offer("1_2");
  EXPECT_THAT(history.upNextOffers(), IsEmpty());

  history.markSeen({{.kind = MediaKind::series, .id = "1_1"}}, false);
  EXPECT_EQ(history.finishedIds(MediaKind::series), QSet<QString>{"1_2"});
  EXPECT_TRUE(isDeleted("h|s1.test|default|series|1_1"));
}

TEST_F(PersonalData, APlaylistsEpisodeIsTheSameWhateverItWasTakenFor) {
  watch("m3u_old_1", 95, 100, MediaKind::series);
  watch("m3u_2", 95); // as a film
  watch("m3u_old_3", 50, 100, MediaKind::series);
  // What identifies a playlist's episode is the last part of its id: "m3u_old_1" counts as "1" and
  // "m3u_2", though saved as a film, as "2". Episode 3 stands at 50 of 100 and is not finished.
  EXPECT_EQ(history.finishedEpisodes(), (QSet<QString>{"1", "2"}));
  EXPECT_EQ(history.resumeFor("m3u_new_3")->positionSeconds, 50);
  offer("m3u_new_3");
  // "m3u_new_3" is the episode already begun as "m3u_old_3", so offering it adds nothing.
  EXPECT_THAT(history.upNextOffers(), IsEmpty());

  watch("m3u_new_3", 60, 100, MediaKind::series);
  EXPECT_THAT(idsOf(history.entries()), ElementsAre("m3u_new_3", "m3u_2", "m3u_old_1"));
  // Unmarking under the new ids must reach the entries saved under old ones, even the one saved as
  // a film.
  history.markSeen({{.kind = MediaKind::series, .id = "m3u_new_1"},
                    {.kind = MediaKind::series, .id = "m3u_new_2"}},
                   false);
  EXPECT_THAT(history.finishedEpisodes(), IsEmpty());
  EXPECT_THAT(idsOf(history.entries()), ElementsAre("m3u_new_3"));
}

TEST_F(PersonalData, WhatWasWatchedToTheEndStaysSeenAfterAHundredOthers) {
  watch("7_1", 95, 100, MediaKind::series);
  watch("7_2", 50, 100, MediaKind::series);
  watch("8", 95);
  // These 99 titles bring the total to 102. The two finished ones leave the history but stay known
  // as seen, while the half-watched "7_2" keeps its place although it is older than "8".
  for (int id = 100; id < 199; ++id) watch(QString::number(id), 10);
  EXPECT_EQ(history.entries().size(), 100);
  EXPECT_EQ(history.resumeFor("7_2")->positionSeconds, 50);
  EXPECT_EQ(history.finishedIds(MediaKind::series), QSet<QString>{"7_1"});
  EXPECT_EQ(history.finishedIds(MediaKind::vod), QSet<QString>{"8"});
  // A series counts as finished here through its episode "7_1". The finished "8" is a film and
  // says nothing about a series with the same id.
  EXPECT_TRUE(history.hasFinished(item(MediaKind::series, "7")));
  EXPECT_FALSE(history.hasFinished(item(MediaKind::series, "8")));
}

TEST(WatchHistory, WhatWasSeenLeavesItsOlderHalfFirst) {
  // A title that was seen is an "s", one that was left halfway an "h"; the newest comes first.
  for (const auto& [all, kept] :
       {std::pair("hhh", "hhh"), {"sshshs", "sshh"}, {"shhhhh", "shhh"}}) {
    QList<WatchEntry> entries;
    for (const char* title = all; *title; ++title)
      entries.append({.id = QChar(*title),
                      .positionSeconds = *title == 's' ? 95 : 50,
                      .durationSeconds = 100});
    // The list is shortened in place and what was taken out is returned. "sshshs" is two over the
    // limit of 4: the older two of its four seen titles go, leaving "sshh". In "shhhhh" the single
    // seen title stays, and the two oldest halfway ones go instead.
    const auto surplus = WatchHistory::takeSurplus(entries, 4);
    EXPECT_EQ(idsOf(entries).join(u""), kept) << all;
    EXPECT_EQ(entries.size() + surplus.size(), qsizetype(strlen(all)));
  }
}

TEST_F(PersonalData, ASeenTitleStaysSeenWhenItPlaysOnceMore) {
  watch("sd", 95);
  // Recorded before the new progress replaces the entry of "sd"; the finished state then remains
  // under "sd" while "4k" is being watched from the start.
  history.keepFinished({.id = "4k"}, {"sd"});
  watch("4k", 10, 100, MediaKind::vod, {"sd"});
  EXPECT_EQ(history.finishedIds(MediaKind::vod), QSet<QString>{"sd"});
  EXPECT_THAT(idsOf(history.continueWatching()), ElementsAre("4k"));
  history.markSeen({film("sd"), film("4k")}, false);
  EXPECT_THAT(history.finishedIds(MediaKind::vod), IsEmpty());
}

TEST_F(PersonalData, TheDiaryBeginsWithTheHistoryAndKnowsNothingOfWhatWasSleptThrough) {
  prefs.setText("tavlo_hist_s1_default_v1",
                R"([{"itemId":"1","title":"EN - Salt (1985) 4K","pos":90,"dur":100,
                     "updatedAt":1600000000000},
                    {"itemId":"2","title":"Salt (1985) HD","pos":5,"dur":100,
                     "updatedAt":1600000001000}])");
  const Diary diary(home);
  const auto told = [&] {
    QStringList lines;
    for (const DiaryEntry& entry : diary.entries())
      lines << u"%1 %2 %3"_qs.arg(entry.title, entry.episode, QString::number(entry.seconds));
    return lines;
  };
  // Both entries clean up to the same title, so their positions add up: 90 + 5 = 95. The two
  // spaces surround an empty episode.
  EXPECT_THAT(told(), ElementsAre("Salt (1985)  95"));

  for (const char* number : {"1", "2"}) {
    Clock::advance(1s);
    // The last argument, 60, is the time watched, which is what the diary counts; no position is
    // given. The title is split into the name "Dark" and the episode, without prefix, year or part
    // name.
    history.saveProgress({.id = u"7_"_qs + number,
                          .kind = MediaKind::series,
                          .title = u"|FR| Dark (2017) — S1E%1 · Part"_qs.arg(number)},
                         {}, 60);
  }
  EXPECT_THAT(told(), ElementsAre("Dark S1E2 60", "Dark S1E1 60", "Salt (1985)  95"));
  history.forgetEpisodes({{"7_2", MediaKind::series}}, {});
  EXPECT_THAT(told(), ElementsAre("Dark S1E1 60", "Salt (1985)  95"));
}

TEST_F(PersonalData, ClearingTakesAlsoWhatTheDiaryHasOfItsTitlesFromEarlierVersions) {
  // A second account on the same host: a diary record that names the host alone could belong to
  // either.
  Source neighbour = panel("s2");
  neighbour.url = panel().url;
  neighbour.user = "milo";
  home.sources.add(neighbour);
  home.sources.select("s1");
  // Only the host stood there then.
  prefs.setText("tavlo_diary_2023-10_default_v1",
                R"({"1a2b3c4d s1.test":{"vod|Salt":{"3":[1696300000,60]},
                                        "vod|Heat":{"3":[1696300100,60]}}})");
  history.saveProgress({.id = "1", .title = "Salt", .positionSeconds = 60}, {}, 60);
  const Diary diary(home);
  // Two old records and the new one for Salt. clear() takes both for Salt, because this source's
  // history has that title, and leaves Heat, which it does not have.
  EXPECT_EQ(diary.entries().size(), 3);
  history.clear();
  ASSERT_EQ(diary.entries().size(), 1);
  EXPECT_EQ(diary.entries()[0].title, "Heat");
}

TEST_F(PersonalData, OneBadEntryCostsOnlyItselfAndABadListIsKept) {
  prefs.setText("tavlo_hist_s1_default_v1", R"([{"itemId":"1"},7,{"itemId":"2","updatedAt":9}])");
  // The 7 is skipped, and the entry without a time sorts behind the one with a time.
  EXPECT_THAT(idsOf(history.entries()), ElementsAre("2", "1"));
  prefs.setText("tavlo_fav_s1_default_v1", "{}");
  favorites.toggle(film("1"));
  // An object is no list of favourites, so its text is set aside under another key before the
  // toggle writes a new list over it.
  EXPECT_EQ(stored("tavlo_unreadable_tavlo_fav_s1_default_v1"), "{}");
}

TEST_F(PersonalData, AFavouriteCountsForAllVersionsOfItsKind) {
  MediaItem card = film("a");
  // The card "a" also stands for the versions "b" and "c". Toggling it therefore removes the film
  // "b" and returns false instead of adding "a"; the channel "b" is of another kind and stays.
  card.raw.setText("_ids", u"b,c");
  favorites.toggle(film("b"));
  favorites.toggle(channel("b"));
  EXPECT_TRUE(favorites.contains(card));
  EXPECT_FALSE(favorites.toggle(card));
  EXPECT_THAT(favorites.items(), ElementsAre(channel("b")));
  EXPECT_TRUE(isDeleted("f|s1.test|default|vod|b"));

  home.sources.add(panel("s2"));
  for (const char* id : {"7", "9", "3"}) favorites.toggle(channel(id));
  // The order mixes a number and a string, and both must match their channels. "9" is not named in
  // it and comes last.
  home.settings.set("live_fav_order", Json::array({7, "3"}));
  EXPECT_THAT(idsOf(favorites.liveChannels()), ElementsAre("7", "3", "9"));
  // Each removal names its source: "b" goes from s1, but "9" stays, as it is kept under s2 and not
  // under "gone". The three channels of s2 are left.
  favorites.remove({{channel("b"), "s1"}, {channel("9"), "gone"}});
  EXPECT_EQ(favorites.ofAllSources().size(), 3);
}

TEST_F(PersonalData, QuickListChangesAllArrive) {
  const QString id = hurry(lists.create("Mine", "⭐"))->id;
  // The changes are started without waiting for one another, so each must build on the result of
  // the one before, or the last write would undo the others. idle() waits until they are done.
  detach(lists.toggle(id, film("b")));
  detach(lists.toggle(MediaList::sharedId, film("c")));
  detach(lists.toggle(MediaList::sharedId, film("b")));
  detach(lists.addAll(id, {film("a"), film("b"), film("a"), channel("tv")}));
  hurry(lists.idle());
  // New titles go in front in the order given. The second "a" and the "b" already listed add
  // nothing.
  EXPECT_THAT(idsOf(lists.all().last().items), ElementsAre("a", "tv", "b"));
  // "b" is in both lists but appears once, and the channel is left out.
  EXPECT_THAT(idsOf(lists.homeItems()), ElementsAre("a", "b", "c"));

  ASSERT_TRUE(hurry(lists.toggle(MediaList::sharedId, film("c"))));
  ASSERT_TRUE(hurry(lists.remove(id)));
  EXPECT_TRUE(isDeleted("li|__shared__|__shared__|vod|c"));
  EXPECT_TRUE(isDeleted("l|default|" + id));
  EXPECT_EQ(stored("tavlo_lists_default_v1"), "[]");
  EXPECT_TRUE(stored("tavlo_lists_default_v1_previous").contains("Mine"));
}

TEST_F(PersonalData, AListTellsTheTitlesOfSeveralSourcesApart) {
  // Every title made here has the id "413", so name and year alone decide whether two are the
  // same.
  const auto named = [](const char* name, const char* year = "") {
    MediaItem item{.id = "413", .name = name};
    if (*year) item.raw.setText("year", QString(year));
    return item;
  };
  const QString id = MediaList::sharedId;
  ASSERT_TRUE(hurry(lists.toggle(id, named("Nikita", "1990"))));
  // Prefixes, quality marks and case are ignored, and a missing year matches. A different year or
  // name makes it another title despite the equal id.
  const std::pair<MediaItem, bool> cases[] = {{named("FR| Nikita (1990) FHD"), true},
                                              {named("nikita"), true},
                                              {named("Nikita", "2010"), false},
                                              {named("Hart's War"), false}};
  for (const auto& [item, isListed] : cases)
    EXPECT_EQ(lists.contains(id, item), isListed) << item.name;

  // "Nikita HD" is already there as "Nikita", so only "Hart's War" is added.
  ASSERT_TRUE(hurry(lists.addAll(id, {named("Hart's War"), named("Nikita HD")})));
  EXPECT_EQ(lists.homeItems().size(), 2);
  ASSERT_TRUE(hurry(lists.toggle(id, named("Nikita HD"))));
  EXPECT_THAT(lists.homeItems(), ElementsAre(named("Hart's War")));
  EXPECT_FALSE(isDeleted("li|__shared__|__shared__|vod|413")) << "another device would lose both";
  // The tombstone includes the title, since "413" by itself would also delete "Hart's War".
  EXPECT_TRUE(isDeleted("li|__shared__|__shared__|vod|413|nikita"));
}

TEST_F(PersonalData, AListChangeThatFailsLeavesNoTrace) {
  const QString id = hurry(lists.create("Mine", {}))->id;
  const QString before = stored("tavlo_lists_default_v1");
  // From here the store refuses writes. The removal must report that and leave neither a changed
  // list nor a tombstone, which would delete the list on other devices.
  prefs.accepts = false;
  EXPECT_EQ(hurry(lists.remove(id)).failure().kind, Failure::Storage);
  EXPECT_EQ(stored("tavlo_lists_default_v1"), before);
  EXPECT_FALSE(isDeleted("l|default|" + id));

  prefs.accepts = true;
  prefs.setText("tavlo_lists_default_v1", R"([{"id":"1"},7])");
  // Reading skips the bad entry, but a change would write the list back without it, so the change
  // is refused.
  EXPECT_EQ(hurry(lists.create("New", {})).failure().kind, Failure::Unreadable);
  EXPECT_THAT(idsOf(lists.all()), ElementsAre("__shared__", "1"));
}

TEST_F(PersonalData, TheReminderNamesTheOldestTitleThatWasNeverBegun) {
  using std::chrono::days;
  ListReminder reminder(home, favorites, lists, history);
  // Stored directly, so that it has no date of saving, unlike the favourites toggled below.
  prefs.setJson("tavlo_fav_s1_default_v1", storedItems({film("undated")}));
  for (const MediaItem& saved : {channel("tv"), item(MediaKind::series, "5"), film("old")})
    favorites.toggle(saved);
  watch("5_1", 10, 100, MediaKind::series);
  EXPECT_FALSE(reminder.find());
  Clock::advance(days(6));
  EXPECT_FALSE(reminder.find());
  Clock::advance(days(1));
  // Seven days have to pass before a title is named. The channel is passed over and series "5" was
  // begun with "5_1", so "old" comes first and "undated" follows once "old" has been watched.
  EXPECT_EQ(reminder.find().value().item.id, "old");
  watch("old", 10);
  EXPECT_EQ(reminder.find().value().item.id, "undated");
}

TEST_F(PersonalData, TheReminderKnowsWhatWasWatchedOnAnotherSource) {
  ListReminder reminder(home, favorites, lists, history);
  ASSERT_TRUE(hurry(lists.toggle(MediaList::sharedId, {.id = "413", .name = "Hart's War"})));
  const auto watchOn = [&](const char* source, const char* id, const char* title) {
    history.saveProgress({.id = id,
                          .title = title,
                          .positionSeconds = 99,
                          .durationSeconds = 100,
                          .sourceId = source});
  };
  home.sources.add(panel("s2"));
  // The same id under a different title does not count as having watched "Hart's War".
  watchOn("s1", "413", "FR| Nikita (1990)");
  Clock::advance(std::chrono::days(8));
  EXPECT_TRUE(reminder.find());
  // Here id and source differ, but the cleaned title matches, so the listed title now counts as
  // watched.
  watchOn("s2", "77", "EN - Hart's War (2002) FHD");
  home.sources.select("s1");
  EXPECT_FALSE(reminder.find());
}

TEST_F(PersonalData, RecentChannelsAndGroups) {
  // 21 channels against a limit of 20. Noting "5" again moves it to the front instead of adding it
  // twice, and the film is ignored.
  for (int id = 0; id <= 20; ++id) channels.noteRecent(channel(QString::number(id)));
  channels.noteRecent(channel("5"));
  channels.noteRecent(film("film"));
  EXPECT_EQ(channels.recent().size(), 20);
  EXPECT_THAT(idsOf(channels.recent().first(2)), ElementsAre("5", "20"));
  settle();
  EXPECT_EQ(notifications, 0);

  const QString first = channels.createGroup(" ").id;
  // Both groups are created at the same frozen time, yet need different ids; otherwise deleting
  // the second would take the first as well.
  const QString second = channels.createGroup("Same moment").id;
  EXPECT_TRUE(channels.toggleInGroup(first, channel("1")));
  EXPECT_FALSE(channels.toggleInGroup(first, channel("1")));
  channels.deleteGroup(second);
  EXPECT_EQ(stored("tavlo_livegrp_s1_default_v1"),
            R"([{"id":"loyw3v28","name":"Groupe","channels":[]}])");
}

TEST_F(PersonalData, VolumesAreBoundedAndNormalOnesAreNotKept) {
  // 98.6 is rounded to 99 and 250 is cut to 200. 100.6 counts as normal, so it clears the 200 kept
  // just before.
  for (const auto& [percent, read] :
       {std::pair<double, std::optional<double>>(98.6, 99), {250, 200}, {100.6, std::nullopt}}) {
    channels.setVolume(channel("1"), percent);
    EXPECT_EQ(channels.volume("1"), read);
  }
  for (int id = 0; id < 300; ++id) channels.setVolume(channel(QString::number(id)), 50);
  // Setting "0" again makes it one of the recent ones, so when "new" exceeds the limit of 300 it
  // is "1" that drops out.
  channels.setVolume(channel("0"), 60);
  channels.setVolume(channel("new"), 70);
  EXPECT_EQ(channels.volume("0"), 60);
  EXPECT_EQ(channels.volume("1"), std::nullopt);
}

TEST_F(PersonalData, SmallValuesAreStoredInTheirFixedForms) {
  ProfileNotes notes(home);
  PlaybackNotes playback(home);
  notes.rememberBadges({"first"});
  watchAs({.id = "p", .name = "Ann"});
  notes.setMyRating("Dune", 4);
  // "a" is too short to be kept, and " ab " is trimmed and moves the earlier "ab" to the front.
  for (const char* query : {"ab", "a", "cd", " ab "}) notes.addRecentSearch(query);
  notes.setCatalogRows({{"x"}, {"y"}});
  const MediaItem series{.kind = MediaKind::series, .id = "5", .name = "Dark"};
  playback.rememberSeriesTrack("s1", series, PlaybackNotes::Track::Audio, {"fr", "VF"});
  playback.rememberSeriesTrack("s1", series, PlaybackNotes::Track::Subtitles, {"en", ""});
  channels.setVolume(channel("7"), 80);
  channels.setEpgShiftMinutes(channel("7"), -30);

  // The keys show what each value belongs to: volumes and guide shifts hold for the source under
  // every profile, while tracks, searches and rows carry the profile's id.
  const std::pair<const char*, const char*> forms[] = {
      {"tavlo_badges_default_v1", R"({"first":1700000000000})"},
      {"tavlo_profile_ratings_v1", R"({"p":{"Dune":4}})"},
      {"tavlo_search_recent_p", R"(["ab","cd"])"},
      {"tavlo_homerows_p_v1", R"({"order":["x"],"hidden":["y"]})"},
      {"tavlo_series_tracks_s1_p_v1", R"({"5":{"a":{"l":"fr","t":"VF"},"s":{"l":"en","t":""}}})"},
      {"tavlo_chvol_s1_v1", R"({"7":80})"},
      {"tavlo_epg_shift_s1_v1", R"({"7":-30})"},
  };
  for (const auto& [key, text] : forms) EXPECT_EQ(stored(key), text);
  EXPECT_THAT(notes.householdRatings("Dune"), ElementsAre(ProfileNotes::Rating{"Ann", 4}));
  EXPECT_EQ(playback.seriesTrack("s1", "5", PlaybackNotes::Track::Audio).value().label, "VF");
  EXPECT_EQ(channels.epgShiftMinutes("7"), -30);
}

TEST_F(PersonalData, ARatingSurvivesBetterCleaningOfItsTitle) {
  home.prefs.setJson("tavlo_profile_ratings_v1",
                     Json::parse(R"({"p":{"┃FR┃ Up":4,"Heat HDCAM":3,"Heat":5}})"));
  watchAs({.id = "p"});
  const ProfileNotes notes(home);
  // Stored titles are cleaned again when looked up, so "Up" finds its old key. Where two keys
  // clean up to "Heat", the exact one wins over "Heat HDCAM".
  EXPECT_EQ(notes.myRating("Up"), 4);
  EXPECT_EQ(notes.myRating("Heat"), 5);
}

TEST_F(PersonalData, ASlowSourceIsForgivenAfterAWeek) {
  PlaybackNotes playback(home);
  playback.noteSlowSource("s1");
  // One millisecond short of seven days the source still counts as slow; at exactly seven days it
  // no longer does.
  Clock::advance(std::chrono::days(7) - 1ms);
  EXPECT_TRUE(playback.slowSourceRecently("s1"));
  Clock::advance(1ms);
  EXPECT_FALSE(playback.slowSourceRecently("s1"));
}

TEST_F(PersonalData, ArrangementsBelongToTheProviderAccount) {
  Arrangements arrangements(home);
  arrangements.renameChannel(channel("1"), "Mine");
  arrangements.setCategoryPrefs(MediaKind::vod, {.hidden = {"3"}});
  EXPECT_THAT(home.settings.dirty().paths("cat_prefs_v1"),
              ElementsAre(panel().syncKey() + "/vod/h/3"));

  Source sameAccount = panel();
  // Another source id but the same account, so it shares the arrangements, which are stored under
  // syncKey() and not under the id.
  sameAccount.id = "again";
  home.sources.add(sameAccount);
  EXPECT_EQ(arrangements.channelName(channel("1")), "Mine");
  EXPECT_EQ(arrangements.channelName(film("1")), "Title 1");
  EXPECT_EQ(arrangements.categoryPrefs(MediaKind::vod).hidden, QStringList{"3"});
  // Empty preferences remove the account's entry instead of storing an empty one.
  arrangements.setCategoryPrefs(MediaKind::vod, {});
  EXPECT_EQ(json::dump(home.settings.value("cat_prefs_v1")), "{}");

  home.sources.add(panel("s2"));
  EXPECT_EQ(arrangements.channelName(channel("1")), "Title 1");
}

} // namespace
