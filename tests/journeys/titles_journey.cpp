/*
 * Takes the running program through the pages of films and series, from opening a card to playing,
 * leaving and resuming it, and on to cast pages, double features, versions and trailers. A test
 * builds a Cinema, lets begin move in one source and start the program, and opens a card that
 * first has looked up. From there it steers by key presses and by the text of the focused control,
 * and looks into a page's objects through onTop. Since first also fills the catalog database, it
 * has to run before a test queries CatalogDb::page.
 */
#include "cards/open_title.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "details/film/film_page.h"
#include "details/person/person_page.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"
#include "support/testing.h"
#include "ui/theme/perf.h"

namespace {

using Offer = Peers::Source (*)(const Peers&);
// Providers are passed as functions and not as sources, because a source comes from the Peers
// inside a Cinema, and that exists only once the test runs, while the suite's parameters are fixed
// before.
Peers::Source thePanel(const Peers& peers) { return peers.panel(); }
Peers::Source thePortal(const Peers& peers) { return peers.portal(); }
Peers::Source thePlaylist(const Peers& peers) { return peers.playlist(); }

/// The program with one source.
struct Cinema : Journey {
  Cinema() : Journey({.size = {.films = 120, .series = 20}}) {}

  // Moving in comes before start, so that the program finds its source, viewer and settings when
  // it comes up. What a test wants missing from the beginning must therefore be arranged before
  // this call.
  void begin(Offer offer = thePanel, const Profile& viewer = profileNamed("Anna")) {
    moveIn({.sources = {sourceOf(offer(peers))},
            .profiles = {viewer},
            .settings = {{"start_screen", "live"}}});
    start();
    EXPECT_TRUE(waitForPage("shell"));
  }

  /// The card of the household's first film or series.
  VariantGroup first(MediaKind kind) {
    // Needs a program that has been started, as the current source is dereferenced. The groups are
    // fetched from the provider and written to the database with their categories, so a query
    // right after this finds them.
    const Source source = *Store::get().sources().current();
    const Cards cards = *wait(Catalog(source).catalogGroups(kind));
    EXPECT_TRUE(wait(
        CatalogDb::replaceAll(source.id, kind, *wait(Catalog(source).categories(kind)), cards)));
    const auto& titles =
        kind == MediaKind::vod ? peers.household().films : peers.household().series;
    // The household knows a work by its title and not by a provider's id, so the title finds the
    // card. Without a card there is nothing to return, and the exception ends the test.
    const auto found = std::ranges::find(cards, titles.first().work,
                                         [](auto& card) { return card.item.cardTitle(); });
    if (found == cards.end()) throw std::runtime_error("the first title has no card");
    return *found;
  }
  // The task is detached, so this does not wait for the page to be complete. Whatever a test needs
  // from the page has to be waited for.
  void open(const VariantGroup& card) { detach(openTitle(TitleRequest::of(card))); }

  // Half a second short of the target is enough. A closed player counts too, since a target just
  // before the end may let the title finish before its position is read; it is asked first because
  // onScreen needs an open player.
  bool playsTo(double second) const {
    if (!waitForPage("player") || !startsPlaying()) return false;
    onScreen().engine()->seek(second, true);
    return runUntil([=] { return !openedPlayer() || onScreen().position() >= second - 0.5; });
  }
  // One Back need not close the player itself, so up to three are pressed. The loop stops once the
  // player is gone, or a further Back would leave the page beneath it.
  [[nodiscard]] bool leavesPlayer() {
    for (int press = 0; press < 3 && openedPlayer(); ++press) this->press("Back");
    return !openedPlayer();
  }
  bool focuses(const QString& name) const {
    return runUntil([&] { return focused() == name; });
  }
};

// Searches the page on top at the moment of the call, which must already hold such an object:
// findChild gives null otherwise. A reference taken from here lasts no longer than the page.
template <class Controller> Controller& onTop() {
  return *Pages::get().top()->findChild<Controller*>();
}

struct EveryProvider : testing::TestWithParam<Offer> {};
// Names are found by position, so they must keep the order of the testing::Values below: index 1
// is thePortal and gives "Portal". A provider added there needs its name at the same place here.
std::string providerName(const testing::TestParamInfo<Offer>& run) {
  return std::array{"Panel", "Portal", "Playlist"}[run.index];
}
INSTANTIATE_TEST_SUITE_P(Titles, EveryProvider, testing::Values(thePanel, thePortal, thePlaylist),
                         providerName);

TEST_P(EveryProvider, AFilmIsPlayedLeftAndResumed) {
  Cinema tv;
  tv.begin(GetParam());
  tv.open(tv.first(MediaKind::vod));
  ASSERT_TRUE(tv.waitForFocus("Watch"));
  // The similar films may come later than the focus on Watch, and the picture should have them.
  ASSERT_TRUE(waitUntil([] { return onTop<FilmPage>().rails()->similar()->count() > 0; }));
  tv.picture("film-" + GetParam()(tv.peers).type);

  tv.press("OK");
  ASSERT_TRUE(tv.playsTo(70));
  ASSERT_TRUE(tv.leavesPlayer());
  // Left at about 70 seconds, the film is offered from its first full minute. The last check asks
  // for 60 or more, which leaves the program ten seconds to step back when it resumes.
  ASSERT_TRUE(tv.focuses("Resume · 1min"));
  ASSERT_TRUE(tv.choose("More"));
  tv.picture("film-options-" + GetParam()(tv.peers).type);
  EXPECT_EQ(tv.press("Back"), "More");
  ASSERT_TRUE(tv.choose("Resume · 1min"));
  ASSERT_TRUE(tv.waitForPage("player") && startsPlaying());
  EXPECT_GE(onScreen().second(), 60);
}

TEST_P(EveryProvider, ASeriesGoesFromItsFirstEpisodeToTheSecond) {
  Cinema tv;
  tv.begin(GetParam());
  tv.open(tv.first(MediaKind::series));
  ASSERT_TRUE(tv.waitForFocus("Play S1E1"));
  tv.picture("series-" + GetParam()(tv.peers).type);
  tv.press("OK");
  // Starting 1.5 seconds before the end lets the episode run out quickly. The player is left once
  // the history has a finished series entry, because the page is then expected to offer S1E2 in
  // place of S1E1.
  ASSERT_TRUE(tv.playsTo(Peers::episodeSeconds - 1.5));
  ASSERT_TRUE(
      runUntil([] { return !Store::get().history().finishedIds(MediaKind::series).isEmpty(); }));
  ASSERT_TRUE(tv.leavesPlayer());
  ASSERT_TRUE(tv.focuses("Play S1E2"));

  ASSERT_TRUE(tv.choose("Episodes"));
  // Choosing Episodes may focus a season or an episode straight away. From a season two more steps
  // are needed, so that in both cases the next Down lands on E2.
  if (tv.focused().startsWith("Season ")) tv.press("Down*2"); // past the season's download
  EXPECT_TRUE(tv.press("Down").startsWith("E2 "));
  EXPECT_TRUE(tv.waitFor("Watched"));
  tv.picture("series-episodes-" + GetParam()(tv.peers).type);
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("player") && startsPlaying());
  EXPECT_TRUE(onScreen().request().title.contains("S1E2"));
  ASSERT_TRUE(tv.leavesPlayer());
  EXPECT_TRUE(tv.focused().startsWith("E2 "));
}

TEST(Titles, WithoutABackendThePagesAreCompleteAndOfferNothingThatWouldFail) {
  Cinema tv;
  // Comes before begin, so that the program has no backend from its first moment on. The count at
  // the end then covers the start as well as both pages.
  tv.withoutBackend();
  tv.begin();
  const auto told = DemoHousehold::details(tv.peers.household().films.first());
  tv.open(tv.first(MediaKind::vod));
  EXPECT_TRUE(tv.waitFor(told.plot) && tv.sees(told.director));
  EXPECT_FALSE(tv.sees("Trailer") || tv.sees("Be the first to rate"));
  tv.picture("film-no-backend");
  ASSERT_TRUE(tv.choose("Synopsis"));
  tv.picture("synopsis");
  EXPECT_EQ(tv.press("Back"), "Synopsis");

  tv.open(tv.first(MediaKind::series));
  ASSERT_TRUE(tv.waitForFocus("Play S1E1"));
  EXPECT_FALSE(tv.sees("AI recap") || tv.sees("Trailer"));
  const auto episode = DemoHousehold::episodes(tv.peers.household().series.first()).first();
  EXPECT_TRUE(tv.goTo("E1 " + episode.title)) << "the panel calls it by series and numbers too";
  tv.picture("series-no-backend");
  EXPECT_EQ(tv.peers.count("/backend"), 0);
}

TEST(Titles, ABackendThatIsLateOrTalksRubbishCostsOnlyWhatItWouldHaveAdded) {
  Cinema tv;
  tv.begin();
  // The replies fail in different ways: one breaks off before its closing brace, one is no JSON at
  // all, and one is valid JSON with an object for a name and a number for a list. The artwork gets
  // no reply, which tests the waiting and not the reading.
  tv.peers.serve("/backend/tmdb/match",
                 R"({"found": true, "tmdb_id": [], "cast": 7, "similar": "x")");
  tv.peers.serve("/backend/ratings", "<html>Gateway</html>");
  tv.peers.serve("/backend/tmdb/person", R"({"name": {}, "credits": 3})");
  tv.peers.setFault("/backend/artwork", {.silent = true});
  const VariantGroup film = tv.first(MediaKind::vod);
  tv.open(film);
  EXPECT_TRUE(tv.waitFor(DemoHousehold::details(tv.peers.household().films.first()).plot));
  // By now the page must have given up on the silent artwork and settled for having no backdrop.
  // The next line checks that the film's title and the invitation to rate are there all the same.
  Clock::advance(2s);
  EXPECT_TRUE(onTop<FilmPage>().artwork()->lacksBackdrop());
  EXPECT_TRUE(tv.sees(film.item.cardTitle()) && tv.sees("Be the first to rate"));

  openPerson(1, "Ana Lopez", {});
  EXPECT_TRUE(tv.waitFor("Details unavailable"));
  // With no details to show, OK leads back from the person to the film, where Watch has the focus
  // again. The OK after it therefore plays the film.
  EXPECT_EQ(tv.press("OK"), "Watch");
  tv.press("OK");
  EXPECT_TRUE(tv.waitForPage("player") && startsPlaying());
}

TEST(Titles, AChildFindsNoRefusedTitleInARailOrAFilmography) {
  Cinema tv;
  tv.begin(thePanel, profileNamed("Milo", /*kids=*/true));
  const VariantGroup film = tv.first(MediaKind::vod);
  const QString sourceId = Store::get().sources().current()->id;
  // Both queries read what first has just stored. The limit of 500 lies well above the 120 films
  // asked for, so neither list is cut short and they differ by their audience alone.
  const Cards all =
      *wait(CatalogDb::page(sourceId, MediaKind::vod, Audience::unrestricted(), {.limit = 500}));
  const Cards fit =
      *wait(CatalogDb::page(sourceId, MediaKind::vod, Audience::current(), {.limit = 500}));
  // Without a refused film the checks below would pass even if the program filtered nothing.
  ASSERT_LT(fit.size(), all.size());
  // The backend recommends the whole catalog, refused films included, both as similar titles and
  // as the actor's credits. Leaving them out is thus up to the program.
  Json everything = Json::array();
  for (const VariantGroup& card : all)
    everything.push_back({{"title", card.item.cardTitle()}, {"rating", 7}});
  tv.peers.serve("/backend/tmdb/match",
                 json::bytes({{"found", true},
                              {"tmdb_id", 1},
                              {"similar", everything},
                              {"cast", Json::array({{{"id", 1}, {"name", "Ana Lopez"}}})}}));
  tv.peers.serve("/backend/tmdb/person",
                 json::bytes({{"name", "Ana Lopez"}, {"credits", everything}}));
  // The wait for a first row matters, because all_of is true of an empty list and would prove
  // nothing. An id that is missing from fit counts 0, which fails the check. The cast is
  // unchecked, so the model passed in must be a TitleRows.
  const auto offersOnlyWhatFits = [&](RowsModelBase* model) {
    return waitUntil([&] { return model->count() > 0; }) &&
           std::ranges::all_of(static_cast<TitleRows*>(model)->rows(), [&](const TitleRow& row) {
             return std::ranges::count(fit, row.item.id, [](auto& card) { return card.item.id; });
           });
  };

  tv.open(film);
  EXPECT_TRUE(offersOnlyWhatFits(onTop<FilmPage>().rails()->similar()));
  EXPECT_FALSE(onTop<FilmPage>().doubleFeature()->companion());
  ASSERT_TRUE(tv.choose("Ana Lopez"));
  EXPECT_TRUE(offersOnlyWhatFits(onTop<PersonPage>().titles()));
}

TEST(Titles, ACastLeadsToOtherFilmsAndBackAndADoubleFeaturePlaysOn) {
  Cinema tv;
  tv.begin();
  tv.open(tv.first(MediaKind::vod));
  ASSERT_TRUE(waitUntil([] { return onTop<FilmPage>().doubleFeature()->companion().has_value(); }));
  ASSERT_TRUE(tv.goTo("Synopsis"));
  // press returns the text that has the focus afterwards. The actor's name is kept here, and a
  // title further down, to check the way back.
  const QString actor = tv.press("Down");
  tv.press("OK");
  ASSERT_TRUE(tv.waitFor("Essential titles"));
  tv.picture("person");
  EXPECT_TRUE(tv.sees("Born")) << "the page begins at its top";
  const QString title = tv.press("Down*3");
  tv.picture("person-titles");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("fiche_vod"));
  // walk joins the focus after each Back: the first returns to the title on the person's page, the
  // second to the actor on the film's page. Both pages must have remembered where the viewer was.
  EXPECT_EQ(tv.walk("Back Back"), title + " > " + actor);

  tv.press("Down Down");
  EXPECT_TRUE(tv.waitFor(" in all"));
  tv.picture("film-foot");
  // Read before playing, because onTop looks into the page on top, and that is the player once the
  // double feature has begun.
  const QString second = onTop<FilmPage>().doubleFeature()->companion()->item.id;
  ASSERT_TRUE(tv.choose("Double feature"));
  ASSERT_TRUE(tv.playsTo(Peers::filmSeconds - 1.5));
  ASSERT_TRUE(runUntil([&] { return tv.sees("Double feature · in "); }));
  tv.picture("double-feature");
  // There may be no player for a moment between the two films, so openedPlayer is asked again in
  // each round before onScreen is used.
  EXPECT_TRUE(runUntil([&] {
    return openedPlayer() && onScreen().request().ids.contains(second) && onScreen().isOpened();
  }));
}

TEST(Titles, AFilmOfAListPlaysInTheVersionThatWasPicked) {
  Cinema tv;
  tv.begin();
  // Called for its side effect: it fills the database that the next line reads.
  tv.first(MediaKind::vod);
  const Cards cards = *wait(CatalogDb::page("xtream", MediaKind::vod, Audience::current(), {}));
  // The film with the most versions gives the best chance of another one to pick. Among equals max
  // takes the first.
  const VariantGroup film =
      std::ranges::max(cards, {}, [](auto& card) { return card.versions.size(); });
  ASSERT_TRUE(
      wait(Store::get().lists().addAll(MediaList::sharedId, {film.item, cards.last().item})));
  Pages::get().push("list_detail", {{"listId", MediaList::sharedId}});
  ASSERT_TRUE(tv.waitForFocus(film.item.cardTitle()));
  tv.picture("list");

  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("Watch") && tv.waitFor(" GB"));
  const VersionChoice& versions = *onTop<FilmPage>().versions();
  const QString usual = versions.selected().id;
  // Up leads from Watch to the versions. If OK there hits the version already selected, its right
  // neighbour is taken. The assertion after it is needed because with the usual version the
  // address would prove nothing.
  tv.press("Up OK");
  if (versions.selected().id == usual) tv.press("Right OK");
  ASSERT_NE(versions.selected().id, usual);
  tv.picture("film-versions");
  // The slash and the dot enclose the whole id: for 57 this looks for "/57.", which neither
  // "/157." nor "/578." contains.
  const QString picked = u'/' + versions.selected().id + u'.';
  ASSERT_TRUE(tv.choose("Watch"));
  ASSERT_TRUE(tv.waitForPage("player") && startsPlaying());
  EXPECT_TRUE(onScreen().request().url.contains(picked));
}

TEST(Titles, ATrailerPlaysBehindThePageAndOnItsOwnScreen) {
  Cinema tv;
  tv.begin();
  // With the clock standing still, the delay before the trailer passes when the test advances it,
  // and not while the page is still loading. The details must have been found before that step.
  Clock::freeze();
  Perf::applyMode("high", false);
  tv.open(tv.first(MediaKind::vod));
  ASSERT_TRUE(tv.waitFor("/10"));
  FilmPage& page = onTop<FilmPage>();
  ASSERT_TRUE(waitUntil([&] { return page.facts()->detail().found; }));
  Clock::advance(FilmPage::autoTrailerDelay);
  ASSERT_TRUE(waitUntil([&] { return page.autoTrailer()->isShowing(); }));
  tv.picture("film-trailer-behind");
  ASSERT_TRUE(tv.choose("Trailer front & center"));
  tv.picture("film-trailer-front");
  tv.press("Back");
  EXPECT_EQ(Pages::get().top()->name(), "fiche_vod");

  // In this mode nothing plays behind the page, so Trailer opens a player of its own, and onTop
  // finds it on the page now on top.
  Perf::applyMode("low", false);
  ASSERT_TRUE(tv.choose("Trailer"));
  EXPECT_FALSE(page.autoTrailer()->engine());
  auto& trailer = onTop<TrailerPlayback>();
  ASSERT_TRUE(waitUntil([&] { return trailer.isShowing() && trailer.position() > 1; }));
  EXPECT_TRUE(trailer.engine()->hasPicture());
  EXPECT_GT(tv.peers.count("sound.m4a"), 0);
  tv.picture("trailer");
  EXPECT_EQ(tv.press("Back"), "Trailer");
  // Counted over both showings: the second one makes do with the list of streams that the first
  // one fetched.
  EXPECT_EQ(tv.peers.count("streams.mpd"), 1);
}

} // namespace
