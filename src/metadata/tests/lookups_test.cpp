#include "base/endpoints.h"
#include "base/files.h"
#include "media/quality.h"
#include "metadata/artwork_lookup.h"
#include "metadata/poster_colors.h"
#include "metadata/series_recap.h"
#include "metadata/tmdb.h"
#include "peers/peers.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

using testing::ElementsAre;
using testing::EndsWith;
using testing::IsEmpty;

namespace {

class Lookups : public testing::Test {
protected:
  Lookups() { Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()}); }

  void answerWith(const QByteArray& body) { peers.setFault("/backend/", {.body = body}); }
  // Cuts the common "/backend" off each target, so that the expectations start at the route.
  QStringList asked() const {
    QStringList targets;
    for (const auto& request : peers.requests()) targets << request.target.mid(qstrlen("/backend"));
    return targets;
  }

  // Must stay above `film` and `item`: members are initialised in the order of their declaration,
  // and both take their values from it.
  Peers peers{{.size = {.films = 60, .series = 4}}};
  const DemoHousehold::Title& film = peers.household().films.first();
  const MediaItem item{.id = "1", .name = film.name};
};

TEST_F(Lookups, aTitleCostsOneRequestHoweverManyAsk) {
  auto first = Tmdb::matchItem(item);
  // Capitals and trailing blanks don't change the key, so this joins the request that `first` has
  // under way.
  auto second = Tmdb::match(film.work.toUpper() + "  ", Quality::yearOf(item), "movie");
  const TmdbDetail detail = wait(std::move(first));
  EXPECT_EQ(detail.title, film.work);
  EXPECT_FALSE(detail.cast.isEmpty());
  EXPECT_EQ(wait(std::move(second)), detail);
  EXPECT_EQ(Tmdb::known(item), detail);
  EXPECT_EQ(wait(Tmdb::matchItem(item)), detail);
  EXPECT_EQ(peers.count(), 1);
}

TEST_F(Lookups, nothingIsAskedWithoutATitleAndNothingAwaitedWithoutABackend) {
  // A title made of nothing but a language tag is no title, and a single letter is too short for a
  // search of people.
  EXPECT_FALSE(wait(Tmdb::match(" VOSTFR ", {}, "movie")).found);
  EXPECT_TRUE(wait(Artwork::fetch(" ", {}, "movie")).isEmpty());
  EXPECT_THAT(wait(Tmdb::searchPeople(" a ")), IsEmpty());
  Endpoints::set({});
  // The tasks must be ready without any waiting, so that a screen can fill its first frame.
  EXPECT_TRUE(Tmdb::matchItem(item).isReady());
  EXPECT_TRUE(Artwork::forItem(item).isReady());
  EXPECT_TRUE(Tmdb::trending(MediaKind::vod).isReady());
  EXPECT_EQ(peers.count(), 0);
}

// Without a title the key ends in the IMDb id, "series||tt1" and "series||tt2". If it didn't, the
// second question would get the first one's answer.
TEST_F(Lookups, namelessTitlesAreToldApartByTheirImdbId) {
  answerWith(R"({"found": true, "tmdb_id": 1})");
  EXPECT_EQ(wait(Tmdb::match("", "", "tv", {.imdb = "tt1"})).tmdbId, 1);
  answerWith(R"({"found": true, "tmdb_id": 2})");
  EXPECT_EQ(wait(Tmdb::match("", "", "tv", {.imdb = "tt2"})).tmdbId, 2);
  EXPECT_EQ(asked().last(), "/tmdb/match?title=&kind=tv&imdb=tt2");
}

TEST_F(Lookups, aFailureIsAskedAgainAfterAMinuteAndAnAnswerNever) {
  // The flag says whether the title is asked again after a minute. A 404, a page that isn't JSON
  // and a `found` of the wrong type all count as an answer of "unknown", whereas a cast of the
  // wrong type counts as a failure.
  const std::pair<Fault, bool> cases[] = {
      {{.status = 503}, true},
      {{.status = 429}, true},
      {{.cutAfter = 3}, true},
      {{.body = R"({"found":true,"tmdb_id":1,"cast":{}})"}, true},
      {{.status = 404}, false},
      {{.body = "<html>"}, false},
      {{.body = R"({"found":"true","tmdb_id":1})"}, false}};
  QString title = "Title ";
  for (const auto& [fault, isFailure] : cases) {
    // Each row gets a longer title and with it a key of its own, so no row meets what an earlier
    // one left in memory.
    title += u'x';
    peers.setFault("/tmdb/match", fault);
    EXPECT_FALSE(wait(Tmdb::match(title, {}, "movie")).found);
    peers.clearRequests();
    wait(Tmdb::match(title, {}, "movie"));
    // Within the minute, failures and answers alike are served from memory.
    EXPECT_EQ(peers.count(), 0) << title;
    Clock::advance(61s);
    wait(Tmdb::match(title, {}, "movie"));
    EXPECT_EQ(peers.count() > 0, isFailure) << title;
  }
}

TEST_F(Lookups, aTitleThatIsOpenedDoesNotWaitOutAFailure) {
  // The fault strikes once. The clock stands still in between, so the second call succeeds only
  // because `persist` passes over the remembered failure.
  peers.setFault("/tmdb/match", {.status = 503, .times = 1});
  EXPECT_FALSE(wait(Tmdb::tryMatchItem(item)));
  EXPECT_TRUE(wait(Tmdb::matchItem(item, true)).found);
}

TEST_F(Lookups, anotherYearOrPartIsNoMatchAndIsNotKept) {
  answerWith(R"({"found": true, "tmdb_id": 7, "title": "Rocky 2", "year": 1979, "imdb": "tt9"})");
  const auto matches = [](const char* title, const char* year, const char* imdb = "") {
    return wait(Tmdb::match(title, year, "movie", {.imdb = imdb, .persist = true})).found;
  };
  // 1981 is two years from 1979, and "Rocky" lacks the 2 of the answer. The next one passes on its
  // equal IMDb id despite an eleven-year gap. The last is one year off, and its 3000 is too long
  // to count as the number of a part.
  EXPECT_FALSE(matches("Rocky 2", "1981"));
  EXPECT_FALSE(matches("Rocky", "1979"));
  EXPECT_TRUE(matches("Rocky II", "1990", "tt9"));
  EXPECT_TRUE(matches("Rocky 2 3000", "1980"));

  const auto isKept = [](const QString& key) {
    return wait(Store::get().cache().readMap("tmdbfiche3_" + key)).has_value();
  };
  // The write is detached, so it has to be waited for. The refused title was asked earlier, which
  // is why its absence can be checked right after.
  EXPECT_TRUE(waitUntil([&] { return isKept("movie|1980|rocky 2 3000"); }));
  EXPECT_FALSE(isKept("movie|1981|rocky 2"));
}

TEST_F(Lookups, anEarlierRunLeavesDetailsAndIds) {
  const QString ids = Paths::data("tmdb_ids_v3.json");
  // Both stores are filled before the first question, since the ids are read from their file only
  // once.
  ASSERT_TRUE(Files::writeAtomic(ids, R"({"movie||zulu":5,"movie|1995|heat":949})"));
  wait(Store::get().cache().write("tmdbfiche3_series||dark", {{"found", true}, {"tmdb_id", 70}}));

  EXPECT_EQ(wait(Tmdb::match("Dark", {}, "tv")).tmdbId, 70);
  wait(Tmdb::match("Heat", "1995", "movie"));
  // "Dark" came from the disk and caused no request; "Heat" was asked with the id from the file.
  EXPECT_THAT(asked(), ElementsAre("/tmdb/match?title=Heat&year=1995&kind=movie&id=949"));

  // Saving is put off by 4 s. The stored answer for "Dark" has taught its id 70, under "series"
  // although the question said "tv", and the unused "zulu" must survive the rewriting.
  Clock::advance(4s);
  EXPECT_TRUE(waitUntil([&] {
    return Files::read(ids).valueOr({}) ==
           R"({"movie||zulu":5,"movie|1995|heat":949,"series||dark":70})";
  }));
}

TEST_F(Lookups, artworkTriesShorterTitlesAndComesOnceTheNetworkIsBack) {
  // The tries go from the full title with its year, to the title without the year, to the title
  // without its number.
  EXPECT_TRUE(wait(Artwork::fetch("Mission 7 2023", "2023", "movie")).isEmpty());
  EXPECT_THAT(asked(), ElementsAre("/artwork?title=Mission%207%202023&year=2023&kind=movie",
                                   "/artwork?title=Mission%207&kind=movie",
                                   "/artwork?title=Mission&kind=movie"));

  const QString sequel = film.work + " Part 2";
  // The fault strikes once, so a shorter title tried right after it would have found the poster.
  // The empty result shows that a failure ends the attempt, and the second one that it is
  // remembered.
  peers.setFault("/artwork", {.status = 502, .times = 1});
  EXPECT_TRUE(wait(Artwork::fetch(sequel, {}, "movie")).isEmpty());
  EXPECT_TRUE(wait(Artwork::fetch(sequel, {}, "movie")).isEmpty());
  Clock::advance(61s);
  EXPECT_EQ(wait(Artwork::fetch(sequel, {}, "movie")).poster, peers.address() + film.poster());
}

TEST_F(Lookups, aYearOfTheNameIsNotTheFilms) {
  // A number in the name is the year only if it is in brackets or the item's own data agree.
  // Otherwise it stays in the title, as 2000 and 1941 do here.
  const std::tuple<QString, Json, const char*> rows[] = {
      {"┃EN┃ Death Race 2000", {}, "title=Death%20Race%202000"},
      {"┃EN┃ Death Race 2000 (1975)", {}, "title=Death%20Race%202000&year=1975"},
      {"1941 HDCAM", {{"releasedate", "1979-12-14"}}, "title=1941&year=1979"},
      {"Inception 2010", {{"year", "2010"}}, "title=Inception&year=2010"}};
  for (const auto& [name, raw, query] : rows) {
    wait(Tmdb::matchItem({.name = name, .raw = raw}));
    EXPECT_EQ(asked().last(), u"/tmdb/match?%1&kind=movie"_qs.arg(query));
  }
}

TEST_F(Lookups, aCastLeadsToAPersonWhoseCreditsLeadBack) {
  const TmdbCast lead = wait(Tmdb::matchItem(item)).cast.first();
  const auto person = wait(Tmdb::person(lead.id));
  ASSERT_TRUE(person);
  EXPECT_EQ(person->credits.first().alt, film.work);
  EXPECT_EQ(wait(Tmdb::searchPeople(lead.name)).first().id, lead.id);
}

TEST_F(Lookups, listsAreKeptOnlyWhenTheyAreWhole) {
  // A `results` that isn't a list is no chart and isn't kept. In the next answer just the stray 3
  // is skipped, so that one is kept.
  answerWith(R"({"results": 3})");
  EXPECT_THAT(wait(Tmdb::trending(MediaKind::vod)), IsEmpty());
  answerWith(R"({"results": [3, {"title": "Heat", "year": 1995, "rating": "8"}]})");
  const TmdbRef heat{.title = "Heat", .year = "1995"};
  EXPECT_THAT(wait(Tmdb::trending(MediaKind::vod)), ElementsAre(heat));
  // This answer doesn't say `complete`, so it is handed out but not remembered; the later call
  // asks again and gets the whole collection.
  EXPECT_THAT(wait(Tmdb::collection("gems")).titles, ElementsAre(heat));

  peers.clearFaults();
  EXPECT_THAT(wait(Tmdb::trending(MediaKind::vod)), ElementsAre(heat));
  EXPECT_TRUE(wait(Tmdb::collection("gems")).complete);
  // One hour more than the chart is kept for.
  Clock::advance(25h);
  EXPECT_GT(wait(Tmdb::trending(MediaKind::vod)).size(), 1);
}

TEST_F(Lookups, aRecapTellsOnlyWhatLiesBeforeTheEpisode) {
  I18n::setLang(AppLang::nl);
  const SeriesRecap::Seasons seasons{
      {1, {{.number = 2, .overview = "Two."}, {.number = 1, .name = "Pilot", .overview = " One."}}},
      {2, {{.number = 1}, {.number = 2, .overview = "A spoiler."}}}};
  // Only S1E1 lies before this episode, and one summary isn't enough. The count of one request
  // below also proves that nothing was sent here.
  EXPECT_EQ(wait(SeriesRecap::build("Dark", seasons, 1, 2)), std::nullopt);
  for (int time = 0; time < 2; ++time)
    EXPECT_EQ(wait(SeriesRecap::build("Dark", seasons, 2, 2)), "One. Two.");

  ASSERT_EQ(peers.count(), 1);
  const Json messages = json::parse(peers.requests().first().body)->at("messages");
  EXPECT_THAT(messages[0]["content"].get<std::string>(), EndsWith("in Dutch."));
  // The episodes were given out of order and come sorted. S2E1 has no summary and drops out, and
  // S2E2 is the episode about to be watched.
  EXPECT_THAT(messages[1]["content"].get<std::string>(),
              EndsWith("before it:\n\nS1E1 « Pilot » : One.\nS1E2 : Two."));
}

TEST_F(Lookups, aCardGetsItsTintWhenItWantsItAndLosesItWithItsPoster) {
  PosterTint tint;
  tint.setProperty("address", QString(peers.address() + film.poster()));
  EXPECT_FALSE(tint.isKnown());
  // The poster is fetched only from here on; the address alone starts nothing.
  tint.setProperty("wanted", true);
  ASSERT_TRUE(waitUntil([&] { return tint.isKnown(); }));
  EXPECT_EQ(peers.count(), 1);
  // A new address must drop the old colour at once, or the card would wear the tint of another
  // poster.
  tint.setProperty("address", "file:///poster.jpg");
  EXPECT_FALSE(tint.isKnown());
}

} // namespace
