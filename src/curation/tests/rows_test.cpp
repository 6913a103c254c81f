/*
 * Tests the rows that the home is built from: charts, genre tiles, collections, children's heroes,
 * new titles and launch picks. The first group runs against the peers and a stored catalog, with
 * the online lists set by the test where their content matters. The tests at the end call plain
 * functions with values made on the spot. Expected orders are often written as one string of ids.
 */
#include "curation/collections.h"
#include "curation/genre_tiles.h"
#include "curation/kids_heroes.h"
#include "curation/launch_something.h"
#include "curation/list_nudge.h"
#include "curation/recently_added.h"
#include "curation/seasonal_collection.h"
#include "curation/tests/fixture.h"
#include "curation/top_ten.h"
#include "metadata/series_posters.h"

using testing::Contains;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Not;

namespace {

class CuratedRowsOf : public CurationTest {
protected:
  Cards topTen() { return wait(TopTen::of(panel.id, MediaKind::vod, Audience::current())); }
  QList<GenreTile> tiles() { return wait(GenreTiles::load(panel.id, Audience::current())); }
  /// The movie database's list, all of one year.
  void list(const QString& match, const QStringList& titles) {
    Json results = Json::array();
    for (const QString& title : titles) results.push_back({{"title", title}, {"year", 2004}});
    peers.setFault(match, {.body = json::bytes({{"results", results}, {"complete", true}})});
  }

  const QStringList five{"Alba", "Brume", "Cedar", "Dune", "Echo"};
};

// Runs the ids together, which tells the order at a glance as long as each is one character.
QString idsOf(const Cards& cards) {
  QString ids;
  for (const VariantGroup& card : cards) ids += card.item.id;
  return ids;
}

// With the default stamp of 0 the card counts as one that doesn't tell when it came.
VariantGroup cardAdded(const char* id, int stamp = 0) {
  return {{.id = id, .name = id, .raw = Json{{"added", std::to_string(stamp)}}}, {}};
}

// One household is looked at in three ways: as Anna, as Anna with two categories hidden, and as
// Milo. Each change must show in the rows at once, with no new import.
TEST_F(CuratedRowsOf, theDemoHouseholdFollowWhoIsLooking) {
  importAll();
  const Cards chart = topTen();
  ASSERT_EQ(chart.size(), 10);
  EXPECT_THAT(tiles(), Contains(Field(&GenreTile::label, "Comedy")));
  EXPECT_EQ(wait(RecentlyAdded::of(panel.id, Audience::current())).size(), 20);
  EXPECT_THAT(wait(Collections::of(panel.id, "minis", Audience::current())), Not(IsEmpty()));

  CategoryPrefs prefs;
  prefs.hidden = {chart.first().item.categoryId, "103"};
  store.arrangements().setCategoryPrefs(MediaKind::vod, prefs);
  EXPECT_THAT(topTen(), Not(Contains(chart.first())));
  EXPECT_THAT(tiles(), Not(Contains(Field(&GenreTile::label, "Comedy"))));

  store.profiles().select("milo");
  EXPECT_THAT(tiles(), ElementsAre(Field(&GenreTile::label, "Animation"),
                                   Field(&GenreTile::label, "Family")));
  const auto newest = [this] { return wait(RecentlyAdded::films(panel.id, Audience::current())); };
  EXPECT_THAT(newest(), Not(IsEmpty()));
  store.parental().setKidsCatOverride("milo", "Kids & Animation", false);
  EXPECT_THAT(newest(), IsEmpty()) << "what merely isn't closed is not offered";
  // The chart was asked for twice, with different hidden categories, but the online list was
  // fetched once: the filtering is done on this side.
  EXPECT_EQ(peers.count("/tmdb/trending"), 1);
}

// The best film, rated 9, has no cover, so the tile is filled by the next three. The label also
// shows that a German category name is recognised.
TEST_F(CuratedRowsOf, aGenreKeepItsTileWhenItsBestFilmHasNoPicture) {
  Cards films;
  for (const int rating : {9, 8, 7, 6}) {
    const QString id = QString::number(rating);
    const MediaItem film{.id = id, .name = "Film " + id, .rating = rating, .categoryId = "1"};
    films.append({film, {film}});
    if (rating < 9) films.last().item.cover = "http://covers/" + id;
  }
  ASSERT_TRUE(wait(CatalogDb::replaceAll(panel.id, MediaKind::vod, {{"1", "KOMÖDIE"}}, films)));
  ASSERT_THAT(tiles(), ElementsAre(Field(&GenreTile::label, "Comedy")));
  EXPECT_EQ(tiles().first().covers.join(u' '), "http://covers/8 http://covers/7 http://covers/6");
}

// The stock is in reverse, so Alba has id 5 and Echo id 1: "54321" is the order of the online
// list, not of the catalog. In the second part only four films are left, and the series named Echo
// must not count as the fifth.
TEST_F(CuratedRowsOf, aChartNeedFiveTitlesOfTheirKindAndFollowAnImport) {
  list("/tmdb/trending", five);
  stock(MediaKind::vod, {"Echo", "Dune", "Cedar", "Brume", "Alba"});
  EXPECT_EQ(idsOf(topTen()), "54321");

  stock(MediaKind::vod, five.mid(0, 4));
  stock(MediaKind::series, {"Nothing", "Nil", "None", "Nought", "Echo"});
  EXPECT_THAT(topTen(), IsEmpty());
}

// The first collection asked for, "palmes", comes back empty, so the next one is tried. The online
// list dates everything 2004: Gaia of 2005 is near enough, while Fargo of 2006 is taken for
// another film. That leaves six of seven.
TEST_F(CuratedRowsOf, theDayAreTheNextCollectionThatTheSourceCanFillWithoutRemakes) {
  list("/tmdb/collection", {});
  list("name=twist", five + QStringList{"Fargo", "Gaia"});
  stock(MediaKind::vod, five + QStringList{"Fargo (2006)", "Gaia (2005)"});
  const auto today = wait(Collections::ofTheDay(panel.id, Audience::current(), {2026, 1, 6}));
  ASSERT_TRUE(today);
  EXPECT_EQ(today->title(), "Twist endings");
  EXPECT_EQ(today->titles.size(), 6);
  EXPECT_EQ(today->titles.last().ref.title, "Gaia");
  EXPECT_EQ(peers.requests("/tmdb/collection").first().query("name"), "palmes");
}

// The catalog has the Spanish and German names, yet the heroes are found and shown under those of
// the interface's language. Changing the language is enough to change them.
TEST_F(CuratedRowsOf, heroesAreFoundByAnyOfTheirNames) {
  stock(MediaKind::series, {"Bluey", "La Patrulla Canina", "Die Schlümpfe"});
  store.profiles().select("milo");
  const auto names = [&] {
    QStringList all;
    for (const KidsHero& hero : wait(KidsHeroes::of(panel.id, Audience::current())))
      all << hero.name;
    return all.join(", ");
  };
  EXPECT_EQ(names(), "PAW Patrol, Bluey, The Smurfs");
  I18n::setLang(AppLang::fr);
  EXPECT_EQ(names(), "Pat' Patrouille, Bluey, Les Schtroumpfs");
}

// The episode's id begins with its series' id, 1. The first attempt finds no catalog and must not
// be remembered as final, or the cover would stay "still" after the import.
TEST_F(CuratedRowsOf, episodesGetTheirSeriesCoverOnceItIsImported) {
  auto& posters = SeriesPosters::get();
  const WatchEntry episode{.id = "1_7", .kind = MediaKind::series, .cover = "still"};
  wait(posters.resolve({episode}, panel.id));
  EXPECT_EQ(posters.coverFor(episode, panel.id), "still");
  stock(MediaKind::series, {"Dark"});
  wait(posters.resolve({episode}, panel.id));
  EXPECT_EQ(posters.coverFor(episode, panel.id), "http://covers/1");
}

TEST(CuratedTexts, giveTheReasonAndTheSeason) {
  I18n::setLang(AppLang::fr);
  EXPECT_EQ(Collections::reason("gems", {.rating = 7.84}), "★ 7,8 · peu connu");
  EXPECT_EQ(Collections::reason("minis", {.episodes = 6, .minutes = 305}), "6 épisodes · 5 h 05");
  EXPECT_EQ(Collections::reason("cult90", {.year = "1994"}), "1994");
  EXPECT_EQ(listNudgeSince(59), "depuis 8 semaines");

  // Mostly the first and last days of the seasons and the days just outside them. An empty id
  // stands for no season.
  const std::tuple<int, int, const char*> days[] = {
      {10, 9, ""}, {10, 10, "halloween"}, {11, 2, "halloween"}, {11, 3, ""}, {1, 6, "christmas"},
      {1, 7, ""},  {2, 14, "valentine"},  {8, 31, "summer"}};
  for (const auto& [month, day, id] : days)
    EXPECT_EQ(SeasonalCollection::current({2026, month, day}).value_or(SeasonalCollection()).id,
              id);
}

TEST(RecentlyAddedRow, goesByDateUnlessOneIsMissing) {
  const Cards series{cardAdded("x", 9), cardAdded("y", 5), cardAdded("z", 4)};
  // Films a and y's series share the stamp 5, and the film goes first.
  EXPECT_EQ(idsOf(RecentlyAdded::merge({cardAdded("a", 5), cardAdded("b", 1)}, series)), "xayzb");
  EXPECT_EQ(idsOf(RecentlyAdded::merge({cardAdded("a", 5), cardAdded("b")}, series)), "axbyz");
}

// Each thing that must stay out has its own reason: "seen" by id, "passed" by title whatever its
// case, the second "new" as a duplicate, and "old" as begun 15 days ago. What remains is two begun
// titles with a new one between them.
TEST(LaunchPicks, mixWhatWasBegunWithWhatIsNew) {
  I18n::setLang(AppLang::en);
  const QDateTime evening({2026, 3, 30}, {21, 59});
  const auto begun = [&](const char* title, MediaKind kind, int daysAgo) {
    return WatchEntry{.kind = kind,
                      .title = title,
                      .positionSeconds = 10,
                      .durationSeconds = 100,
                      .updatedAt = evening.addDays(-daysAgo).toMSecsSinceEpoch()};
  };
  const LaunchSomething::Choice choice{.candidates = {{cardAdded("seen")},
                                                      {cardAdded("passed")},
                                                      {cardAdded("new")},
                                                      {cardAdded("new")}},
                                       .recent = {begun("film", MediaKind::vod, 0),
                                                  begun("episode", MediaKind::series, 1),
                                                  begun("old", MediaKind::vod, 15)},
                                       .excludedIds = {"seen"},
                                       .passedTitles = {"PASSED"}};
  const auto titled = [](const char* title) { return Field(&LaunchPick::title, title); };

  const auto picks = LaunchSomething::build(choice, evening);
  EXPECT_THAT(picks, ElementsAre(titled("film"), titled("new"), titled("episode")));
  // 10 of 100 seconds were watched, and the 90 left are told as 2 minutes.
  EXPECT_EQ(picks.last().reason, "Started yesterday · 2 min left");
  // A minute after 21:59 it is 22:00, and from then on the episode goes before the film.
  EXPECT_THAT(LaunchSomething::build(choice, evening.addSecs(60)),
              ElementsAre(titled("episode"), titled("new"), titled("film")));
}

} // namespace
