/*
 * Follows taste from its sources to its effects: a quiz, a loved film and a friend's
 * recommendation each have to change what the home or the evening's proposals offer, and the
 * statistics have to lead on to the recap and the rank. Most tests import the films first, because
 * the proposals are drawn from that catalogue. They work through the pages like a viewer and
 * compare with the functions behind them, such as tonightCandidates and TasteProfile.
 */
#include "account/user_account.h"
#include "cards/open_title.h"
#include "catalog/catalog_import.h"
#include "home/home_section.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/lived_in.h"
#include "metadata/tmdb.h"
#include "player/testing/watching.h"
#include "store/store.h"
#include "support/testing.h"
#include "taste/candidate_pool.h"
#include "taste/taste_profile.h"
#include "taste/tonight/tonight_candidates.h"
#include "ui/pages/pages.h"

namespace {

// The root page must contain a HomeSection, so this may be called only with the home open.
bool homeHasRow(const QString& title) {
  auto& rows = *Pages::get().root()->findChild<HomeSection*>()->rows();
  // match needs the number of the role, so it is looked up by its name. By default it compares
  // beginnings and ignores case, so a longer title with the same start counts as well.
  return !rows.match(rows.index(0, 0), rows.roleNames().key("title"), title).isEmpty();
}

void startWithFilms(Journey& tv, const char* screen = "live") {
  const Source panel = sourceOf(tv.peers.panel());
  tv.moveIn({.sources = {panel}, .settings = {{"start_screen", screen}}});
  tv.start();
  // Waits for the whole import, so the catalogue is filled before a test asks for candidates.
  ASSERT_TRUE(wait(CatalogImport::get().run(panel, MediaKind::vod)).succeeded());
}

// Uses ASSERT, which only leaves this function; callers wrap it in ASSERT_NO_FATAL_FAILURE to stop
// as well.
void openFromSettings(Journey& tv, const QString& line, const QString& page) {
  ASSERT_TRUE(tv.choose("Settings"));
  ASSERT_TRUE(tv.waitFor("Edit profile"));
  ASSERT_TRUE(tv.goTo("Edit profile"));
  // The condition itself presses Down, so each poll goes one line further until the wanted one has
  // the focus.
  ASSERT_TRUE(waitUntil([&] { return tv.press("Down") == line; }));
  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage(page));
}

TEST(TasteEvening, TheQuizNarrowsTonightsProposalsAndADuelPicksTheFilm) {
  Journey tv({.size = {.films = 120}});
  tv.withoutBackend();
  ASSERT_NO_FATAL_FAILURE(startWithFilms(tv));
  // Counted before the quiz, as the measure for what it takes away.
  const qsizetype before = wait(tonightCandidates({FilmGenre::Comedy})).cards.size();

  ASSERT_NO_FATAL_FAILURE(openFromSettings(tv, "Fine-tune my taste", "taste_match"));
  ASSERT_TRUE(tv.waitForFocus("Love it"));
  tv.picture("taste-quiz");
  // Turns down the comedies and passes over the rest as unseen, so the titles passed are comedies
  // and the count below is about one genre. It ends when "Done" gets the focus.
  while (tv.focused() != "Done")
    ASSERT_TRUE(tv.choose(tv.texts().contains("Comedy") ? "Not for me" : "Never seen"));
  tv.picture("taste-quiz-done");
  tv.press("OK");
  const qsizetype passed = TasteProfile::passedTitles().size();
  EXPECT_GT(passed, 0);
  // With 20 comedies before and 3 turned down, at most 17 may be left. The check above makes sure
  // that something was turned down, or this would prove nothing.
  EXPECT_LE(wait(tonightCandidates({FilmGenre::Comedy})).cards.size(), before - passed);

  Pages::get().push("tonight");
  ASSERT_TRUE(tv.waitForFocus("A laugh"));
  tv.picture("tonight-mood");
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("Alone"));
  ASSERT_TRUE(tv.choose("With the family"));
  ASSERT_TRUE(tv.waitForFocus("Under 1h45"));
  ASSERT_TRUE(tv.choose("The whole evening"));
  ASSERT_TRUE(tv.waitForFocus("Watch"));
  EXPECT_FALSE(tv.sees("Trailer")) << "it could only fail without a backend";
  tv.picture("tonight-proposal");

  ASSERT_TRUE(tv.choose("Compare 4 picks"));
  ASSERT_TRUE(tv.waitFor("Duel 1/3"));
  tv.picture("tonight-duel");
  tv.press("Right");
  const QString winner = tv.focused();
  // Three OKs decide three duels. The first takes the film on the right; Left then goes to the
  // side where that winner is expected next, and the last two OKs keep it.
  tv.press("OK Left OK OK");
  ASSERT_TRUE(tv.waitForFocus("Open details"));
  tv.picture("tonight-winner");
  ASSERT_TRUE(tv.choose("Back"));
  ASSERT_TRUE(tv.waitFor(winner));
  // Winning a duel is no verdict on a film, so it must not feed the taste profile.
  EXPECT_EQ(TasteProfile::lastLoved(), QString()) << "it was only chosen";
  ASSERT_TRUE(tv.choose("Watch"));
  ASSERT_TRUE(runUntil(openedPlayer));
  EXPECT_TRUE(startsPlaying());
}

TEST(TasteEvening, TheHomeOffersWhatIsLikeTheLastLovedFilm) {
  Journey tv;
  ASSERT_NO_FATAL_FAILURE(startWithFilms(tv, "home"));
  const Cards films = *wait(CandidatePool(MediaKind::vod).bestRated(20));
  // Not each film has similar ones. The first of the 20 best rated with at least 8 is taken, so
  // that the row has enough to show.
  const auto loved = std::ranges::find_if(films, [](const VariantGroup& film) {
    return wait(Tmdb::match(film.item.name, {}, "movie")).similar.size() >= 8;
  });
  // Without such a film the lines below would read past the end of the list.
  ASSERT_NE(loved, films.end());
  TasteProfile::recordTitle(loved->item.name, true);
  EXPECT_TRUE(runUntil([&] { return homeHasRow("Because you liked " + loved->item.name); }, 10));
}

TEST(TasteEvening, ARecommendedFilmReachesTheFriendsHome) {
  Journey tv({.size = {.films = 120}});
  ASSERT_NO_FATAL_FAILURE(startWithFilms(tv, "home"));
  ASSERT_TRUE(wait(UserAccount::get().setAccount("anna", "anna@example.com")));
  detach(openTitle(TitleRequest::of(wait(tonightCandidates({})).cards.first())));
  ASSERT_TRUE(tv.waitForFocus("Watch") && tv.choose("More") && tv.choose("Recommend to someone"));
  ASSERT_TRUE(tv.waitForPage("recommend"));
  // The address is unfinished, so "Send" must not be reachable yet.
  tv.fill("ben@example");
  EXPECT_FALSE(tv.goTo("Send"));
  ASSERT_TRUE(tv.goTo("alex@example.com"));
  // The capital letter is deliberate: the recommendation has to reach "ben" all the same.
  tv.fill("Ben@example.com");
  ASSERT_TRUE(tv.waitForFocus("Send"));
  tv.picture("recommend");
  tv.press("OK");
  ASSERT_TRUE(tv.waitFor("Sent."));
  // Back to the home, whose rows are checked next.
  Pages::get().closeAbove();

  // Ben's household, as far as the backend can tell.
  ASSERT_TRUE(wait(UserAccount::get().setAccount("ben", "anna@example.com")));
  EXPECT_TRUE(runUntil([] { return homeHasRow("For you, from friends"); }, 10));
}

TEST(Statistics, LeadToTheRecapAndTheRank) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  liveALittle(Store::get(), tv.peers);
  // 5900 of 6000 s, so about 98 % of the film has been watched.
  Store::get().history().saveProgress(
      {.id = "1", .title = "Salt Meridian", .positionSeconds = 5900, .durationSeconds = 6000}, {},
      5900);
  ASSERT_NO_FATAL_FAILURE(openFromSettings(tv, "My statistics", "stats"));
  EXPECT_TRUE(tv.waitFor("New!"));
  tv.picture("stats");

  tv.press("OK");
  // Five slides lead on with "Next"; the sixth is the last and offers to share instead.
  for (int slide = 1; slide < 6; ++slide) {
    ASSERT_TRUE(tv.waitForFocus("Next"));
    tv.picture(u"recap-%1"_qs.arg(slide));
    tv.press("OK");
  }
  tv.picture("recap-6");
  // Tried again until it works, as the button may not be there at once.
  ASSERT_TRUE(waitUntil([&] { return tv.choose("Share my year"); }));
  EXPECT_TRUE(tv.waitFor("Summary copied"));
  ASSERT_TRUE(tv.choose("Done"));
  ASSERT_TRUE(tv.waitForPage("stats"));

  // The first request for the rank fails, so the page has to offer another try; with the fault
  // cleared, that same page must then fill.
  tv.peers.setFault("/rank/", {.status = 500});
  ASSERT_TRUE(tv.choose("My rank"));
  ASSERT_TRUE(tv.waitForFocus("Retry"));
  tv.peers.clearFaults();
  tv.press("OK");
  ASSERT_TRUE(tv.waitForFocus("Global leaderboard"));
  EXPECT_TRUE(tv.waitFor("Odile"));
  tv.picture("rank");
  // Taking part is a choice of the user, and the setting must follow it at once.
  ASSERT_TRUE(tv.choose("Take part in the global leaderboard"));
  EXPECT_TRUE(Store::get().display().rankReporting());
}

} // namespace
