/*
 * Tests what follows a kept title over time: news of episodes and 4K versions, ids and names that
 * change, offers of the next episode, and the move to another source. The peers stand in for the
 * provider, so a test sets what the panel answers or stocks the stored catalog, moves the clock or
 * changes the profile, and then looks at the store, the notices or the number of requests. Several
 * tests act twice, because the second run must stay silent.
 */
#include "catalog/catalog_db.h"
#include "catalog/kept_ids.h"
#include "catalog/provider_info.h"
#include "curation/carry_over.h"
#include "curation/kept_names.h"
#include "curation/new_episodes.h"
#include "curation/tests/fixture.h"
#include "curation/up_next_catch_up.h"
#include "curation/watch_next.h"
#include "media/quality.h"
#include "notices/testing/desktop.h"
#include "store/personal/keys.h"
#include "store/playback_presence.h"

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;

namespace {

class Following : public CurationTest {
protected:
  // Any series asked about gets this same answer: one season whose episode ids equal their
  // numbers. Calling it again with a higher count is how a series grows.
  void listEpisodes(int count) {
    Json season = Json::array();
    for (int number = 1; number <= count; ++number)
      season.push_back({{"id", number}, {"episode_num", number}, {"title", "Episode"}});
    peers.setFault("get_series_info", {.body = json::bytes({{"episodes", {{"1", season}}}})});
  }
  // Five hours are beyond the four that check() demands between two runs, so this check isn't
  // skipped.
  void checkLater() {
    Clock::set(Clock::now().addSecs(5 * 3600));
    wait(NewEpisodes::get().check());
  }
  // The duration is 100, so `seconds` reads as a percentage: 99 is as good as finished, 30 is in
  // the middle.
  void watch(const QString& id, qint64 seconds, int daysAgo = 0) {
    store.history().saveProgress({.id = id,
                                  .kind = MediaKind::series,
                                  .title = "Dark — S1E1",
                                  .positionSeconds = seconds,
                                  .durationSeconds = 100,
                                  .updatedAt = Clock::now().addDays(-daysAgo).toMSecsSinceEpoch()});
  }

  const MediaItem dark{.kind = MediaKind::series, .id = "1", .name = "FR - Dark (2017)"};
};

// The first check only learns that there are two episodes. The third episode is announced by the
// next check that is allowed to run, and the one after that finds nothing new. The flag is set,
// asked for and cleared under three different spellings of the name.
TEST_F(Following, aNewEpisodeIsAnnouncedOnceAndFlaggedUntilTheSeriesIsOpened) {
  const Desktop desktop;
  NewEpisodes& news = NewEpisodes::get();
  store.favorites().toggle(dark);
  listEpisodes(2);
  checkLater();
  listEpisodes(3);
  // The clock hasn't moved since the last check, so this one returns before it asks for the longer
  // list.
  wait(news.check()); // too soon
  EXPECT_FALSE(news.isFlagged("Dark"));

  checkLater();
  checkLater();
  EXPECT_THAT(desktop.shown(), ElementsAre("New episode 🎬: Dark has a new episode available."));
  EXPECT_TRUE(news.isFlagged("|MULTI| Dark 4K"));
  news.markSeen("DARK — S1E3");
  EXPECT_FALSE(news.isFlagged("Dark"));
  EXPECT_FALSE(store.preferences().contains("tavlo_ep_new_v1"));
}

// Id 1 now belongs to the VOSTFR version, while the kept item's raw name says that it was the FR
// one. The name must win over the id, which leads to 2.
TEST_F(Following, aKeptVersionIsFoundWhereItsIdIsAnotherVersionsOfTheFilm) {
  const Cards cards = Quality::dedupe(
      {{.id = "1", .name = "VOSTFR - Dune (2021)"}, {.id = "2", .name = "FR - Dune (2021)"}});
  ASSERT_TRUE(wait(CatalogDb::replaceAll(panel.id, MediaKind::vod, {}, cards)));
  const MediaItem kept{.id = "1", .name = "Dune", .raw = Json{{"name", "FR - Dune (2021)"}}};
  const auto today = wait(CatalogDb::idsToday(panel.id, MediaKind::vod, {kept}, {}));
  ASSERT_TRUE(today);
  EXPECT_EQ(today->ids.value("1"), "2");
}

// A download knows its film's id and that of the version it took. For Heat these are 3 and 4: the
// film leads to today's card, 13, and the version to the one with the same name, 14. Dune goes to
// 11, whose name is the very one recorded, and not to the SD version.
TEST_F(Following, aDownloadIsFoundWhereTheIdOfItsFilmIsGone) {
  const auto record = [this](const QString& id, const QString& title, const MediaItem& version) {
    return Json{{"id", id.toStdString()},
                {"src", panel.id.toStdString()},
                {"title", title.toStdString()},
                {"kind", "vod"},
                {"stream", version.toStored()}};
  };
  store.preferences().setJson(
      Keys::downloads(), Json::array({record("1", "Dune", {.id = "1", .name = "|MULTI| Dune 4K"}),
                                      record("3", "Heat", {.id = "4", .name = "Heat (1995) SD"})}));
  const Cards cards = Quality::dedupe({{.id = "11", .name = "|MULTI| Dune 4K"},
                                       {.id = "12", .name = "Dune (2021) SD"},
                                       {.id = "13", .name = "Heat (1995) HD"},
                                       {.id = "14", .name = "Heat (1995) SD"}});
  ASSERT_TRUE(wait(CatalogDb::replaceAll(panel.id, MediaKind::vod, {}, cards)));
  wait(KeptIds::followTitles(panel, MediaKind::vod));
  for (const auto& [kept, today] : {std::pair("1", "11"), {"3", "13"}, {"4", "14"}})
    EXPECT_EQ(store.titleIds().today(panel.id, MediaKind::vod, kept), today);
}

// Series 1 is in the catalog but has no episode 99, and series 7 isn't there at all. Neither can
// ever be named, so without a memory of the attempt each of the three runs would ask again.
TEST_F(Following, whatAnEarlierVersionKeptByItsIdAloneIsAskedForOnce) {
  stock(MediaKind::series, {"Dark"});
  listEpisodes(2);
  const Json marks{{"1_1", 1700000000}, {"1_99", 1700000000}, {"7_1", 1700000000}};
  store.preferences().setJson(Keys::of(Keys::seen, panel.id, "anna"), {{"series", marks}});
  for (int day = 0; day < 3; ++day) wait(KeptIds::nameWhatHasNone(panel));
  EXPECT_EQ(peers.count("get_series_info"), 1) << "an episode is gone, and so is a whole series";
}

TEST_F(Following, anotherHouseholdOfTheDeviceHasNewsOfItsOwn) {
  store.preferences().setJson("tavlo_ep_new_v1", Json::array({"Dark"}));
  EXPECT_TRUE(NewEpisodes::get().isFlagged("Dark"));
  store.preferences().setJson("tavlo_ep_new_v1", Json::array({"Moor"}));
  // The preference was written directly, past NewEpisodes, so its flags still tell of Dark until
  // this signal makes it read the list again.
  emit store.dataReplaced();
  EXPECT_FALSE(NewEpisodes::get().isFlagged("Dark"));
  EXPECT_TRUE(NewEpisodes::get().isFlagged("Moor"));
}

// The second source has a favourite with the same id, 1, and nine episodes. Measured against the
// two of the first source it would look like seven new ones, so counts must be kept apart by
// source.
TEST_F(Following, anotherSourceWithTheSameIdsBringsNoNewsAndAPlayerNoRequest) {
  store.favorites().toggle(dark);
  listEpisodes(2);
  checkLater();
  store.sources().add(sourceOf(peers.panel(Account::OneConnection), "second"));
  store.sources().select("second");
  store.favorites().toggle(dark);
  listEpisodes(9);
  checkLater();
  EXPECT_FALSE(NewEpisodes::get().isFlagged("Dark"));

  PlaybackPresence::get().opened();
  checkLater();
  // One request for each source. The last check was called directly, without the wait for players
  // to close, and still sent none.
  EXPECT_EQ(peers.count("get_series_info"), 2);
}

// The check falls due after two minutes, finds a player open and tries again every 15 seconds, for
// two hours here. Once the player closes, a single further interval is enough. The check runs
// detached, so the request has to be waited for.
TEST_F(Following, whoeverWatchesFromTheStartHearsOfNewEpisodesAfterwards) {
  Clock::freeze();
  store.favorites().toggle(dark);
  listEpisodes(2);
  PlaybackPresence::get().opened();
  NewEpisodes::get().scheduleCheck();
  Clock::advance(2h);
  EXPECT_EQ(peers.count("get_series_info"), 0);
  PlaybackPresence::get().closed();
  Clock::advance(15s);
  EXPECT_TRUE(waitUntil([this] { return peers.count("get_series_info") == 1; }));
}

// The favourites have names for ids while the stock counts from 1, so they can be found by name
// only. Heat alone passes into 4K between the checks: Dune was there from the start, and Alba only
// reaches FHD.
TEST_F(Following, aSavedFilmIsAnnouncedWhenItReaches4k) {
  const Desktop desktop;
  for (const char* name : {"Heat", "Dune", "Alba"})
    store.favorites().toggle({.id = name, .name = name});
  stock(MediaKind::vod, {"Heat FHD", "Dune 4K", "Alba"});
  checkLater();
  stock(MediaKind::vod, {"Heat 4K", "Dune 4K", "Alba FHD"});
  checkLater();
  EXPECT_THAT(desktop.shown(), ElementsAre("Now in 4K ✨: Heat is now available in 4K."));
}

// Only "due" qualifies: "old" was watched 31 days ago, "begun" has its second episode under way,
// and "over" has no fourth. "late" would qualify just as well, so the 0 of the second run shows
// that the work isn't done again so soon.
TEST_F(Following, finishedSeriesGetTheirNextEpisodeOnce) {
  listEpisodes(3);
  watch("old_1", 99, 31);
  watch("begun_2", 30, 2);
  watch("begun_1", 99);
  watch("over_3", 99);
  watch("due_1", 99);
  EXPECT_EQ(wait(UpNextCatchUp::run()), 1);
  EXPECT_THAT(store.history().upNextOffers(), ElementsAre(Field(&WatchEntry::id, "due_2")));
  watch("late_1", 99);
  EXPECT_EQ(wait(UpNextCatchUp::run()), 0);
}

// A QCoro task starts at once, so the run has begun for Anna when the profile changes. What it
// finds must not be written for Milo.
TEST_F(Following, offersOfOneProfileNeverReachTheNext) {
  listEpisodes(3);
  watch("due_1", 99);
  auto run = UpNextCatchUp::run();
  store.profiles().select("milo");
  EXPECT_EQ(wait(std::move(run)), 0);
  EXPECT_THAT(store.history().upNextOffers(), IsEmpty());
}

// The finished episode is forgotten while the run is waiting, so the history has to be looked at
// again before an offer is saved.
TEST_F(Following, anEpisodeThatIsForgottenMeanwhileBringsNoOffer) {
  listEpisodes(3);
  watch("due_1", 99);
  auto run = UpNextCatchUp::run();
  store.history().forgetEpisodes({{"due_1", MediaKind::series}}, {});
  EXPECT_EQ(wait(std::move(run)), 0);
  EXPECT_THAT(store.history().upNextOffers(), IsEmpty());
}

TEST_F(Following, favouritesAndPlacesAreFoundAgainInANewSource) {
  stock(MediaKind::vod, {"Heat", "Dune"});
  stock(MediaKind::series, {"Alba"});
  store.favorites().toggle({.id = "2", .name = "Dune"});
  store.sources().add(sourceOf(peers.playlist()));
  store.sources().select("m3u");
  for (const char* name : {"FR - Heat 4K", "Dune", "Alba", "Gone"})
    store.favorites().toggle({.id = name, .name = name});
  store.favorites().toggle({.kind = MediaKind::live, .id = "9", .name = "Heat"});
  store.profiles().select("milo");
  store.history().saveProgress(
      {.id = "77", .title = "Heat FHD", .url = "http://old/77.mkv", .positionSeconds = 2400});
  store.sources().select(panel.id);

  // Five things count: Anna's four films and Milo's place; the live channel is left out. Her Heat
  // and his place in it are matched. Dune is already a favourite here, Alba exists only as a
  // series, and Gone isn't in the catalog.
  const CarriedOver carried = *wait(carryOverFrom("m3u"));
  EXPECT_EQ(carried.matched, 2);
  EXPECT_EQ(carried.total, 5);
  const auto place = store.history().resumeFor("1");
  ASSERT_TRUE(place);
  EXPECT_EQ(place->positionSeconds, 2400);
  // The old address belongs to the former source, so it must not come along.
  EXPECT_EQ(place->url, "");
  store.profiles().select("anna");
  EXPECT_THAT(store.favorites().items(),
              ElementsAre(Field(&MediaItem::id, "2"), Field(&MediaItem::id, "1")));
  const CarriedOver again = *wait(carryOverFrom("m3u"));
  // The same call again moves nothing and finds three present: Heat, Dune and the place.
  EXPECT_EQ(std::pair(again.matched, again.present), std::pair(0, 3));
  EXPECT_FALSE(again.isEarly);
  wait(CatalogDb::clear(panel.id));
  EXPECT_TRUE(wait(carryOverFrom("m3u"))->isEarly);
}

// The kept "Twin Moon" has no year, but its card in the old catalog is written with 2021, which
// picks id 2 over the film of 1984. Heat's year is known from the place, 1995, and the panel has
// only the film of 1986, so neither its heart nor its place moves: one match out of three.
TEST_F(Following, onlyAFilmOfTheSameYearIsCarriedOver) {
  stock(MediaKind::vod, {"Twin Moon (1984)", "Twin Moon (2021)", "Heat (1986)"});
  store.sources().add(sourceOf(peers.playlist()));
  store.sources().select("m3u");
  const MediaItem moon{.id = "7", .name = "Twin Moon", .raw = Json{{"name", "Twin Moon (2021)"}}};
  ASSERT_TRUE(wait(CatalogDb::replaceAll("m3u", MediaKind::vod, {}, {{moon, {moon}}})));
  store.favorites().toggle({.id = "7", .name = "Twin Moon"});
  store.favorites().toggle({.id = "8", .name = "Heat"});
  store.history().saveProgress({.id = "8", .title = "Heat (1995) FHD", .positionSeconds = 2400});
  store.sources().select(panel.id);

  const CarriedOver carried = *wait(carryOverFrom("m3u"));
  EXPECT_EQ(std::pair(carried.matched, carried.total), std::pair(1, 3));
  EXPECT_THAT(store.favorites().items(), ElementsAre(Field(&MediaItem::id, "2")));
}

// Saving a new list would destroy text that might still be recovered, so nothing is counted and
// the damaged text stays exactly as it was.
TEST_F(Following, whatCannotBeReadIsNotOverwrittenByWhatIsCarriedOver) {
  stock(MediaKind::vod, {"Heat"});
  store.sources().add(sourceOf(peers.playlist()));
  store.sources().select("m3u");
  store.favorites().toggle({.id = "7", .name = "Heat"});
  store.sources().select(panel.id);
  store.preferences().setText("tavlo_fav_xtream_anna_v1", "[{damaged");
  const CarriedOver carried = *wait(carryOverFrom("m3u"));
  EXPECT_EQ(std::pair(carried.matched, carried.present), std::pair(0, 0));
  EXPECT_EQ(store.preferences().text("tavlo_fav_xtream_anna_v1"), "[{damaged");
}

// A kept name gives way to the card's when the two plainly mean the same title, as "Marshals" and
// "US Marshals" do. "Another film" shares only its id with Heat and keeps its name. The shared
// list is renewed along with the favourites.
TEST_F(Following, keptTitlesTakeTheNamesOfTheirCards) {
  stock(MediaKind::vod, {"Paper Lanterns", "US Marshals", "Heat"});
  for (const auto& [id, name] :
       {std::pair{"1", "SUBS Paper Lanterns"}, {"2", "Marshals"}, {"3", "Another film"}})
    store.favorites().toggle({.id = id, .name = name});
  stock(MediaKind::series, {"Dark (S01)"});
  const MediaItem series{.kind = MediaKind::series, .id = "1", .name = "Dark Saison 1"};
  const MediaItem film{.id = "2", .name = "Marshals"};
  ASSERT_TRUE(wait(store.lists().addAll(MediaList::sharedId, {series, film})));
  wait(renewKeptNames(panel.id));
  EXPECT_THAT(store.favorites().items(), ElementsAre(Field(&MediaItem::name, "Another film"),
                                                     Field(&MediaItem::name, "US Marshals"),
                                                     Field(&MediaItem::name, "Paper Lanterns")));
  EXPECT_THAT(store.lists().homeItems(), ElementsAre(Field(&MediaItem::name, "Dark (S01)"),
                                                     Field(&MediaItem::name, "US Marshals")));
}

// Ratings are kept by title. The written name "D+ - Paper Lanterns" ties the old title to the new
// one, so its 4 stars move. "Saw VI" is neither "Saw" nor "VI", though it looks like both put
// together; the sum of 0 shows that neither got its 5.
TEST_F(Following, starsFollowATitleThatHasLostItsSellersMark) {
  const auto card = [](const QString& id, const QString& name, const QString& written) {
    const MediaItem film{.id = id, .name = name, .raw = Json{{"name", written}}};
    return VariantGroup{film, {film}};
  };
  ASSERT_TRUE(wait(CatalogDb::replaceAll(panel.id, MediaKind::vod, {},
                                         {card("1", "Paper Lanterns", "D+ - Paper Lanterns"),
                                          card("2", "Saw", "Saw (2004)"), card("3", "VI", "VI")})));
  store.profileNotes().setMyRating("D+ Paper Lanterns", 4);
  store.profileNotes().setMyRating("Saw VI", 5);
  wait(renewKeptNames(panel.id));
  EXPECT_EQ(store.profileNotes().myRating("Paper Lanterns"), 4);
  EXPECT_EQ(store.profileNotes().myRating("Saw") + store.profileNotes().myRating("VI"), 0);
}

// A request is still good at exactly 180 seconds and gone at 181. Taking it empties it, so a
// second taker gets nothing.
TEST(WatchNextRequest, isServedOnceAndOnlyForThreeMinutes) {
  Clock::freeze();
  WatchNext& request = WatchNext::get();
  request.place("7");
  Clock::advance(180s);
  EXPECT_EQ(request.takePending(), "7");
  EXPECT_EQ(request.takePending(), std::nullopt);
  request.place("8");
  Clock::advance(181s);
  EXPECT_EQ(request.takePending(), std::nullopt);
}

} // namespace
