/*
 * Checks how taste is learned and put to use: scored genres and passed titles steer the
 * candidates, the quiz and the evening's proposals, while duels, recommendations and ranking are
 * tried beside them. `TasteTest` points the store at `Peers`, which answers as backend and
 * provider, and selects the profile "anna". A test mostly fills the panel's films with stock() or
 * an import, drives a controller by its answers, then waits with waitUntil(), since the
 * controllers work asynchronously. What is learned belongs to the selected profile, so switching
 * profiles changes what is read back.
 */
#include "base/endpoints.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "catalog/provider_info.h"
#include "media/media_meta.h"
#include "peers/peers.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "taste/candidate_pool.h"
#include "taste/friends/recommendations.h"
#include "taste/quiz/taste_quiz.h"
#include "taste/rank.h"
#include "taste/taste_profile.h"
#include "taste/tonight/duel.h"
#include "taste/tonight/tonight.h"
#include "ui/texts/i18n.h"

namespace {

class TasteTest : public testing::Test {
protected:
  // Ends with "anna" selected, so a test that needs another profile has to switch by itself. The
  // language is English, which is why the quiz is expected to say "Comedy" while the profile's
  // summary stays French.
  TasteTest() {
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
    I18n::setLang(AppLang::en);
    wait(store.init());
    store.sources().add(panel);
    store.sources().select(panel.id);
    EXPECT_TRUE(wait(store.profiles().add({.id = "anna", .name = "Anna"})));
    EXPECT_TRUE(wait(store.profiles().add({.id = "ben", .name = "Ben"})));
    store.profiles().select("anna");
  }

  /// Each film is its category and its name.
  Cards stock(const QList<std::pair<QString, QString>>& films) {
    // Replaces the panel's films with these, so a second call in one test starts from a new
    // catalogue. The category's text serves as both its id and its name.
    QList<Category> categories;
    QList<MediaItem> items;
    for (const auto& [category, name] : films) {
      if (!categories.contains(Category{category, category}))
        categories.append({category, category});
      // Ids count up from 900000 in the order of the list, so two films of one name still differ.
      const QString id = QString::number(900'000 + items.size());
      items.append(
          {.id = id, .name = name, .cover = "http://covers/" + id, .categoryId = category});
      items.last().raw.setText("name", name);
    }
    const Cards cards = Quality::dedupe(items, true);
    EXPECT_TRUE(wait(CatalogDb::replaceAll(panel.id, MediaKind::vod, categories, cards)));
    return cards;
  }

  // Sorted, because tonightCandidates() shuffles what it finds and a test could not compare it
  // otherwise.
  static QStringList proposedFor(const TonightWish& wish) {
    QStringList names;
    for (const VariantGroup& card : wait(tonightCandidates(wish)).cards) names << card.item.name;
    names.sort();
    return names;
  }

  Peers peers;
  // Built from `peers`, so it has to stay declared after it: members are initialised in the order
  // of declaration.
  const Source panel = sourceOf(peers.panel());
  Store& store = Store::get();
};

TEST_F(TasteTest, TheProfileKeepsTheLatestTitlesAndRanksGenres) {
  EXPECT_EQ(TasteProfile::summary(), "");
  // Sixteen titles go in and 15 are kept, so F1 drops out and F2 becomes the oldest. The spaces
  // around each name show that titles are cleaned before they are stored.
  for (int film = 1; film <= 16; ++film) TasteProfile::recordTitle(u" F%1 "_qs.arg(film), false);
  EXPECT_EQ(TasteProfile::passedTitles().first(), "F2");
  // F15 was passed a moment ago. Loving it takes it off the passed list, which is why the summary
  // jumps from F16 to F14.
  TasteProfile::recordTitle("F15", true);
  // The blank genre is dropped. Comédie and Action get 3 each and keep the order in which they
  // came.
  TasteProfile::recordGenres({"Comédie", " ", "Action"}, 3);
  TasteProfile::recordGenres({"Horreur"}, -2);
  TasteProfile::recordGenres({"Drame"});
  EXPECT_EQ(
      TasteProfile::summary(),
      "Genres préférés : Comédie, Action, Drame. A aimé récemment : F15. Aime moins : Horreur. "
      "N'a pas accroché : F16, F14, F13, F12.");
  EXPECT_EQ(TasteProfile::matchPercent({"ACTION & Adventure", "Drame"}), 97);
  // Drame has 1 point against 3 for the favourites, so it lands between the bounds of 55 and 97.
  // Horreur is below zero and gives 0.
  EXPECT_EQ(TasteProfile::matchPercent({"Drame"}), 69);
  EXPECT_EQ(TasteProfile::matchPercent({"Horreur"}), 0);
}

TEST_F(TasteTest, AGenreHasOneScoreUnderAllItsNames) {
  // The stored text already holds one genre under two names: 6 and 2 become 8, and the -1 for
  // "comedy" below leaves 7.
  store.preferences().setText("tavlo_taste_anna_v1",
                              R"({"genres":{"Comedy":6,"Western":1,"Comédie":2}})");
  TasteProfile::recordGenres({"comedy", "Science Fiction"}, -1);
  // Joins the -1 that "Science Fiction" has just received, which makes 2 and puts it ahead of
  // Western with 1.
  TasteProfile::recordGenres({"Ciencia ficción"}, 3);
  EXPECT_EQ(TasteProfile::topGenres(), QStringList({"Comédie", "Science-fiction", "Western"}));
  EXPECT_EQ(TasteProfile::genreScores().first().score, 7);
  EXPECT_EQ(TasteProfile::matchPercent({"Komödie"}), 97);
}

TEST_F(TasteTest, AnInheritedTasteStaysClearedAndProfilesKeepTheirOwn) {
  // This key names no profile. Each profile without a taste of its own reads it, until it has one.
  store.preferences().setText("tavlo_taste_v1", R"({"loved":["Old"]})");
  EXPECT_EQ(TasteProfile::lastLoved(), "Old");
  // The reset must leave a mark of its own for anna: if it merely removed her entry, the shared
  // "Old" would show again. Ben still inherits it.
  TasteProfile::reset();
  EXPECT_EQ(TasteProfile::lastLoved(), "");
  store.profiles().select("ben");
  EXPECT_EQ(TasteProfile::lastLoved(), "Old");
}

TEST_F(TasteTest, AFamilyEveningProposesNothingForAdults) {
  // The names try the adult mark as a word, before and after the number, and in brackets.
  // "Sussexer" has the letters of such a word inside a longer one and must stay.
  stock({{"Comédies", "Sunday Lunch"},
         {"Comédies", "Nuit érotique"},
         {"Comédies", "Late Show 18+"},
         {"Comédies", "Pour adultes seulement"},
         {"Comédies", "Pool Party (+18)"},
         {"Comédies", "Sussexer"},
         {"Comédie VOST", "Subtitled"},
         {"Drames", "Tears"}});
  EXPECT_EQ(proposedFor({FilmGenre::Comedy, true}), QStringList({"Sunday Lunch", "Sussexer"}));
  // Without the family flag the same film is proposed, so it is the flag that keeps it out and not
  // the genre.
  EXPECT_TRUE(proposedFor({FilmGenre::Comedy}).contains("Nuit érotique"));
}

TEST_F(TasteTest, FilmsThatWereSeenAreNotProposed) {
  const Cards films = stock({{"Comédies", "Sunday Lunch"}, {"Comédies", "Monday Lunch"}});
  store.history().markSeen({films.first().item}, true);
  EXPECT_EQ(proposedFor({}), QStringList(films.last().item.name));
  // With room for just one film, the seen one must not use up the place: it has to be left out
  // before the limit is applied.
  const auto unseen = wait(CandidatePool(MediaKind::vod).bestUnseen(1));
  EXPECT_EQ(unseen->size(), 1) << "others take their place";
}

TEST_F(TasteTest, AMoodIsServedByAnySellersCategoriesOrSaysThatItIsnt) {
  // Sellers write the same genre in other languages, with signs and quality marks around it.
  // Netflix names no genre, so the quiz finds two films to ask about and not three.
  for (const QString& comedies : {u"DE ★ KOMÖDIE HD"_qs, u"IT | COMMEDIE MULTI"_qs}) {
    stock({{comedies, "Sunday Lunch"}, {"Drama HD", "Tears"}, {"Netflix", "Boom"}});
    EXPECT_EQ(proposedFor({FilmGenre::Comedy}), QStringList("Sunday Lunch")) << comedies;
    TasteQuiz quiz;
    EXPECT_TRUE(waitUntil([&] { return quiz.count() == 2; })) << comedies;
  }
  // Now no category fits the mood. The evening falls back to any title and says so, while the quiz
  // has nothing to ask, though it knows that there is a catalogue.
  stock({{"Netflix", "Boom"}});
  const TonightFinds any = wait(tonightCandidates({FilmGenre::Comedy}));
  EXPECT_TRUE(any.isOffMood);
  EXPECT_EQ(any.cards.size(), 1);
  TasteQuiz quiz;
  ASSERT_TRUE(waitUntil([&] { return quiz.stage() == TasteQuiz::Empty; }));
  EXPECT_TRUE(quiz.property("hasCatalog").toBool());
}

TEST_F(TasteTest, WhatTheQuizPassesIsNoLongerProposed) {
  stock({{"Comédies", "Sunday Lunch"}, {"Drames", "Tears"}, {"Action FHD", "Boom"}});
  TasteQuiz quiz;
  ASSERT_TRUE(waitUntil([&] { return quiz.stage() == TasteQuiz::Asking; }));
  EXPECT_EQ(quiz.count(), 2);
  // Passes the drama and loves the rest, so Tears disappears from the proposals and Comedy leads
  // the genres.
  while (quiz.stage() == TasteQuiz::Asking)
    quiz.answer(quiz.genre() == "Drama" ? TasteQuiz::Passed : TasteQuiz::Loved);
  EXPECT_EQ(quiz.topGenres(), "Comedy");
  EXPECT_EQ(proposedFor({}), QStringList{"Sunday Lunch"});
}

TEST_F(TasteTest, WhoAsksBeforeTheFilmsAreStoredIsServedOnceTheyAre) {
  TasteQuiz quiz;
  Tonight tonight;
  // The answers are places in the lists: the eighth mood, alone, the whole evening. In other tests
  // a last answer of 0 means a short evening.
  for (const int answer : {7, 0, 1}) tonight.questions()->answer(answer);
  // Both have to reach `Empty` before the import starts; otherwise the test would not show that
  // the stored films wake them without another answer.
  ASSERT_TRUE(waitUntil(
      [&] { return quiz.stage() == TasteQuiz::Empty && tonight.stage() == Tonight::Empty; }));
  ASSERT_TRUE(wait(CatalogImport::get().run(panel, MediaKind::vod)).succeeded());
  EXPECT_TRUE(waitUntil(
      [&] { return quiz.stage() == TasteQuiz::Asking && tonight.stage() == Tonight::Proposing; }));
}

TEST_F(TasteTest, AChildIsToldWhenWhatFitsIsClosed) {
  stock({{"Drama", "Tears"}});
  ASSERT_TRUE(wait(store.profiles().add({.id = "milo", .kids = true})));
  // The child's profile must be the selected one before the evening is answered, as the candidates
  // are read for the current audience.
  store.profiles().select("milo");
  Tonight tonight;
  for (const int answer : {7, 0, 1}) tonight.questions()->answer(answer);
  ASSERT_TRUE(waitUntil([&] { return tonight.stage() == Tonight::Empty; }));
  EXPECT_TRUE(tonight.property("hasCatalog").toBool());
}

TEST_F(TasteTest, AShortEveningStaysShortAndHoldsNothingAgainstLongFilms) {
  ASSERT_TRUE(wait(CatalogImport::get().run(panel, MediaKind::vod)).succeeded());
  Tonight tonight;
  for (const int answer : {7, 0, 0}) tonight.questions()->answer(answer);
  QString last;
  for (int proposal = 0; proposal < 20; ++proposal) {
    // Waits for the plot as well as for a new id: the plot arrives last, once the provider has
    // told about the film.
    ASSERT_TRUE(waitUntil([&] { return tonight.shown().plot && tonight.shown().item.id != last; }));
    last = tonight.shown().item.id;
    const auto info = wait(ProviderInfo::film(panel, last));
    EXPECT_LE(MediaMeta::fromInfo(info).seconds / 60, 105) << tonight.shown().title();
    tonight.another();
  }
  // Twenty titles were passed and 15 are kept. Long films that were dropped unseen must not be
  // among them, or the profile would learn from something nobody was shown.
  EXPECT_EQ(TasteProfile::passedTitles().size(), 15)
      << "only those that were shown, and the latest";
}

TEST_F(TasteTest, AShortEveningDoesNotAskTheProviderAboutAllItsLongFilms) {
  QList<std::pair<QString, QString>> films;
  for (int i = 0; i < 40; ++i) films.append({"Epics", u"Part %1 of all"_qs.arg(i)});
  stock(films);
  // Each film lasts 9000 seconds, which is 150 minutes and over the limit of 105. The search gives
  // up after 24 questions, below the 30 allowed here.
  peers.setFault("get_vod_info", {.body = R"({"info":{"duration_secs":9000}})"});
  Tonight tonight;
  for (const int answer : {7, 0, 0}) tonight.questions()->answer(answer);
  ASSERT_TRUE(waitUntil([&] { return tonight.stage() == Tonight::Empty; }));
  EXPECT_TRUE(tonight.property("areAllTooLong").toBool());
  EXPECT_LT(peers.count("get_vod_info"), 30);

  // Films that are known to be long cost no question, so the next try sees the rest.
  tonight.questions()->stepBack();
  // Answers the time again, which gathers anew. The 24 films already asked about are dropped from
  // what is stored, and the other 16 bring the count to 40.
  tonight.questions()->answer(0);
  EXPECT_TRUE(waitUntil([&] { return peers.count("get_vod_info") == 40; }));
}

TEST_F(TasteTest, TheChosenTitleHoldsTheLeftUntilNoneIsLeftToMeet) {
  const Cards cards = stock({{"A", "Ash"}, {"A", "Birch"}, {"A", "Cedar"}});
  Duel duel;
  duel.setPicks(QVariant::fromValue(cards));
  const QString challenger = duel.contender().value<ShownTitle>().title();
  // Drops the holder, so the contender moves to the left. Two of three are left, which makes round
  // 2; keeping the holder then leaves one and decides the duel.
  duel.choose(false);
  EXPECT_EQ(duel.round(), 2);
  EXPECT_FALSE(duel.isDecided());
  duel.choose(true);
  EXPECT_TRUE(duel.isDecided());
  EXPECT_EQ(duel.holder().value<ShownTitle>().title(), challenger);
}

TEST_F(TasteTest, ARecommendationArrivesOnceAndLeavesWhenItWasWatched) {
  const Cards cards = stock({{"A", "Sunday Lunch"}, {"A", "Tears"}});
  // Four are sent but two arrive: the repeated film counts once, and "Unknown" is not in the
  // catalogue.
  for (const MediaItem& item :
       {cards[0].item, cards[0].item, MediaItem{.name = "Unknown"}, cards[1].item})
    ASSERT_TRUE(wait(Recommendations::send("ben", item, "Ben", " Anna@Example.com ")));
  const auto inbox = [&](const QList<WatchEntry>& history) {
    return wait(Recommendations::forHome("anna", panel.id, Audience::current(), history));
  };
  WatchEntry seen{.id = cards[0].item.id, .positionSeconds = 92, .durationSeconds = 100};
  EXPECT_EQ(inbox({seen}).size(), 2);
  // At 92 of 100 seconds the film is still offered, at 95 it counts as watched.
  seen.positionSeconds = 95;
  EXPECT_EQ(inbox({seen}).size(), 1);
  // The history is empty this time, yet the watched film stays away: it was removed for good and
  // not just hidden.
  const auto left = inbox({});
  ASSERT_EQ(left.size(), 1);
  EXPECT_EQ(left[0].reco.from, "Ben");
  EXPECT_EQ(left[0].card.item.name, "Tears");
}

TEST(Recommendations, ASeriesIsWatchedOnlyUnderItsWholeName) {
  // An episode's title starts with the name of its series. "You" also begins this title, so
  // comparing the beginnings alone would be wrong.
  const QList<WatchEntry> history{
      {.kind = MediaKind::series, .title = "Youngest Son — S1E2 · Pilot"}};
  EXPECT_TRUE(
      Recommendations::watchedIn(history, {.kind = MediaKind::series, .name = "Youngest Son"}));
  EXPECT_FALSE(Recommendations::watchedIn(history, {.kind = MediaKind::series, .name = "You"}));
}

TEST(Recommendations, TellsAddressesFromSlips) {
  // Spaces around an address are forgiven, those inside are not. It also needs a dot after the @,
  // and just one @.
  EXPECT_TRUE(Recommendations::validEmail(" a@b.c "));
  for (const char* slip : {"a@b", "a b@c.d", "a@b@c.d", ""})
    EXPECT_FALSE(Recommendations::validEmail(slip)) << slip;
}

TEST_F(TasteTest, OnlyWhoTakesPartIsRanked) {
  const auto own = [&] { return wait(Rank::me(store.device().id)).value(); };
  // Sent before the profile takes part, so it must not count later either: `movies` stays 0.
  Rank::reportFinished({.name = "Tears"}, false);
  store.settings().set(setting::rankOptIn, true);
  // Live channels earn nothing; the 5 points come from the series alone.
  Rank::reportFinished({.kind = MediaKind::live, .name = "News"}, false);
  Rank::reportFinished({.kind = MediaKind::series, .name = "Pilot"}, true);
  ASSERT_TRUE(waitUntil([&] { return peers.count("/rank/report") > 0; }));
  EXPECT_EQ(own().points, 5);
  EXPECT_EQ(own().movies, 0);
  const RankRow last = wait(Rank::leaderboard(store.device().id)).value().last();
  EXPECT_TRUE(last.me);
  EXPECT_EQ(last.name, "Anna");
}

TEST(Rank, AThresholdBelongsToTheHigherLevel) {
  // Progress is the share of the way to the next level: 49 of 50 is 0.98, and 4999 is 999 of the
  // 1000 points between 4000 and 5000. Negative points count as none, and the top level is always
  // full.
  for (const auto& [points, level, progress] : {std::tuple{-3, 0, 0.0},
                                                {49, 0, 0.98},
                                                {50, 50, 0.0},
                                                {4999, 4000, 0.999},
                                                {5000, 5000, 1.0}}) {
    EXPECT_EQ(Rank::levelFor(points).level.minPoints, level);
    EXPECT_DOUBLE_EQ(Rank::levelFor(points).progress, progress);
  }
}

} // namespace
