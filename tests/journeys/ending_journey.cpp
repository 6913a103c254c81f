/*
 * Lets titles run to their end and checks what the program offers then: the next episode, a
 * question to a silent viewer, bedtime for a child, or a film's end card. A journey picks a title
 * from the household the peers serve, waits until it plays, jumps close to its end and moves the
 * frozen clock to let a countdown run out. The episode journeys run once against a panel with one
 * connection and once against a portal. Others cover the daily limit of a child's profile, ratings
 * and subtitles found online.
 */
#include "account/user_account.h"
#include "base/app_log.h"
#include "cards/open_title.h"
#include "catalog/catalog_db.h"
#include "journeys/harness/journey.h"
#include "peers/account_desk.h"
#include "peers/services/subtitle_service.h"
#include "player/testing/watching.h"
#include "support/testing.h"

namespace {

/// The program with one source, and a clock that the journey moves.
struct Sofa : Journey {
  Sofa() : Journey({.size = {.films = 120, .series = 20}}) {}
  // Runs before the base class is taken down, so the texts on screen can still be read for the
  // failure report.
  ~Sofa() {
    if (testing::Test::HasFailure())
      std::cerr << AppLog::dump(50) << '\n' << texts().join(" | ") << '\n';
  }

  void begin(const Peers::Source& source, const Json& settings = Json::object(),
             const Profile& viewer = profileNamed("Anna")) {
    moveIn({.sources = {sourceOf(source)}, .profiles = {viewer}, .settings = settings});
    start();
    EXPECT_TRUE(waitForPage("shell"));
    Clock::freeze();
  }

  /// The card of the household's first film or series, with the catalog imported.
  VariantGroup first(MediaKind kind) {
    const FastClock running(50ms); // a portal's client pauses between its tries
    const Catalog catalog = currentCatalog();
    const auto cards = *wait(catalog.catalogGroups(kind));
    // Written straight to the database, so that a journey need not wait for the program's own
    // import.
    EXPECT_TRUE(wait(
        CatalogDb::replaceAll(catalog.source().id, kind, *wait(catalog.categories(kind)), cards)));
    const auto& titles =
        kind == MediaKind::vod ? peers.household().films : peers.household().series;
    // Looked up by title, as the catalog may list its cards in another order than the household
    // does.
    const auto found = std::ranges::find(cards, titles.first().work,
                                         [](auto& card) { return card.item.cardTitle(); });
    // Throws because a fatal gtest assertion cannot be used in a function that returns a value.
    if (found == cards.end()) throw std::runtime_error("the first title has no card");
    return *found;
  }
  /// Opens the first series' episode of that place, without specials; a negative one counts from
  /// the end.
  void playEpisode(int place) {
    const MediaItem series = first(MediaKind::series).item;
    const FastClock running(50ms);
    auto episodes = *wait(currentCatalog().seriesEpisodes(series.id));
    // Specials go before the place is applied, so 0 is the first regular episode.
    episodes.removeIf([](const Episode& episode) { return episode.season == 0; });
    // With 10 episodes, -2 becomes index 8, the last but one. A place outside the list is not
    // allowed.
    const Episode episode = episodes.at(place < 0 ? episodes.size() + place : place);
    const MediaItem item =
        EpisodeItem::itemFor(episode, {.id = series.id + "_0", .name = series.name});
    detach(openPlayer(wait(playRequestFor(currentCatalog().source(), item, episode))));
  }

  // Null fits any title, so plays({}) only asks that something plays. The open player is checked
  // first because onScreen() is read after it, and a known duration is what endsWith() needs to
  // seek.
  static bool plays(const QString& pieceOfTitle) {
    return runUntil([&] {
      return openedPlayer() && onScreen().request().title.contains(pieceOfTitle) &&
             onScreen().isOpened() && onScreen().duration() > 0;
    });
  }
  /// Lets the title run out, without a sign of life from the sofa.
  bool endsWith(const QString& tile) const {
    // A title of 600 seconds is taken to 598.5 and plays the rest by itself. Call it only after
    // plays() has held.
    onScreen().seekTo(onScreen().duration() - 1.5, true);
    return focuses(tile);
  }
  bool focuses(const QString& name) const {
    return runUntil([&] { return focused() == name; });
  }
  // No key is pressed: ten seconds on the clock finish the countdown, and the next title must
  // start by itself.
  bool countsDownTo(const QString& pieceOfTitle) const {
    if (!endsWith("Play now")) return false;
    Clock::advance(10s);
    return plays(pieceOfTitle);
  }
};

struct Evening : testing::TestWithParam<Account> {
  void SetUp() override {
    tv.begin(GetParam() == Account::Portal ? tv.peers.portal() : tv.peers.panel(GetParam()));
  }
  /// From the first episode on, nobody touches the remote.
  bool sleepsThroughTwoMore() {
    // Expects S1E1 on screen. S1E2 and S1E3 follow by countdown, but the third countdown ends in a
    // question instead of S1E4.
    if (!tv.countsDownTo("S1E2") || !tv.countsDownTo("S1E3") || !tv.endsWith("Play now"))
      return false;
    Clock::advance(10s);
    return tv.focuses("Yes, keep going");
  }

  Sofa tv;
};
// The name follows the position in the list, so another account needs a name of its own; gtest
// does not accept the same name twice.
INSTANTIATE_TEST_SUITE_P(Episodes, Evening,
                         testing::Values(Account::OneConnection, Account::Portal),
                         [](const auto& run) { return run.index == 0 ? "Panel" : "Portal"; });

TEST_P(Evening, SkipsTheIntroAndGoesOnWhenAsked) {
  detach(openTitle(TitleRequest::of(tv.first(MediaKind::series))));
  ASSERT_TRUE(tv.focuses("Play S1E1"));
  ASSERT_TRUE(runUntil([&] { return tv.peers.count("/tmdb/season") > 0; }));
  tv.press("OK");
  ASSERT_TRUE(tv.plays("S1E1"));
  const auto& markers = *openedPlayer()->session()->skipping()->markers();
  // The markers arrive some time after the episode has started, so they are polled before the seek
  // into the introduction.
  ASSERT_TRUE(runUntil([&] { return markers.timeline().intro.has_value(); }));
  onScreen().seekTo(4, true);
  Clock::advance(4s);
  ASSERT_TRUE(tv.focuses("Skip introduction"));
  // The walk notes the focus after each key: the first leaves it on the skip button, two Downs
  // reach Play, and two Ups return.
  EXPECT_EQ(tv.walk("K Down Down Up Up"), "Skip introduction > Playback position > Play > "
                                          "Playback position > Skip introduction");
  tv.picture("skip-intro");
  EXPECT_EQ(tv.press("OK"), "Play");
  // The skip leads from about second 4 to about 12; 11.9 leaves room for a seek that lands
  // slightly early.
  ASSERT_TRUE(runUntil([] { return onScreen().position() >= 11.9; }));
  tv.press("K");

  ASSERT_TRUE(sleepsThroughTwoMore());
  tv.picture("still-watching");
  tv.press("OK");
  // The answer counts as a sign of life, so after S1E4 the countdown leads on to S1E5 without
  // another question.
  ASSERT_TRUE(tv.plays("S1E4") && tv.endsWith("Play now"));
  tv.picture("next-episode");
  Clock::advance(10s);
  EXPECT_TRUE(tv.plays("S1E5"));
}

TEST_P(Evening, WhoFellAsleepGoesBackAndHasSeenNothingSince) {
  Clock::advance(1min); // the start's look for next episodes is over long before anybody sleeps
  tv.playEpisode(0);
  ASSERT_TRUE(tv.plays("S1E1"));
  const QString awake = onScreen().request().item->id;
  onScreen().seekTo(13, true);
  ASSERT_TRUE(runUntil([] { return onScreen().second() >= 13; }));
  // The last key before the sleep, so the second read right after it is where the viewer should be
  // taken back to.
  tv.press("M");
  const int dozedOffAt = onScreen().second();

  ASSERT_TRUE(sleepsThroughTwoMore());
  ASSERT_TRUE(tv.choose("I fell asleep") && tv.plays("S1E1"));
  EXPECT_NEAR(onScreen().request().startSeconds, dozedOffAt, 1);
  const auto history = Store::get().history().entries();
  // S1E2 and S1E3 played unseen and must have left no trace; only the episode watched awake
  // remains.
  ASSERT_EQ(history.size(), 1);
  EXPECT_EQ(history.first().id, awake);
  EXPECT_TRUE(Store::get().history().upNextOffers().isEmpty());
}

TEST_P(Evening, TheLastEpisodeEndsTheSeries) {
  // Starts at the last but one, so that one more episode follows and then none.
  tv.playEpisode(-2);
  ASSERT_TRUE(tv.plays({}) && tv.endsWith("Play now"));
  const QString before = onScreen().request().title;
  tv.press("OK");
  // Waits for a new title first, because plays({}) would also accept the episode that is just
  // ending.
  ASSERT_TRUE(runUntil([&] { return onScreen().request().title != before; }));
  ASSERT_TRUE(tv.plays({}) && tv.endsWith("Finish"));
  EXPECT_TRUE(tv.sees("SERIES FINISHED") && tv.texts().contains("2"));
  tv.picture("series-done");
  tv.press("OK");
  EXPECT_FALSE(openedPlayer());
}

} // namespace

TEST(Episodes, AChildGoesToBedAfterItsLast) {
  Sofa tv;
  tv.begin(tv.peers.panel(), {{"kids_episode_limit", 2}}, profileNamed("Léo", true));
  tv.playEpisode(0);
  // With a limit of 2, the end of S1E2 offers the good night where the next episode would
  // otherwise count down.
  ASSERT_TRUE(tv.plays("S1E1") && tv.countsDownTo("S1E2") && tv.endsWith("Good night"));
  EXPECT_TRUE(tv.waitFor("2 episodes tonight"));
  tv.picture("bedtime");
  Clock::advance(15s);
  if (openedPlayer()) { // the gate looks every minute, and closes it in any case
    // If the player is still there, it must not have gone on to a third episode.
    EXPECT_TRUE(onScreen().request().title.contains("S1E2"));
    tv.press("OK");
  }
  EXPECT_FALSE(openedPlayer());
  EXPECT_TRUE(runUntil([&] { return tv.sees("That's all for today"); }));
}

TEST(Episodes, OneThatAChildLeavesDuringTheCreditsCounts) {
  Sofa tv;
  tv.begin(tv.peers.panel(), {{"kids_episode_limit", 1}}, profileNamed("Léo", true));
  // Starts the first episode anew, jumps to a share of its length and leaves by Back; false if one
  // of these steps fails.
  const auto leaveAt = [&](double share) {
    tv.playEpisode(0);
    if (!tv.plays("S1E1")) return false;
    tv.press("K");
    onScreen().seekTo(share * onScreen().duration(), true);
    // The target is cut to whole seconds to match second(): 0.97 of 61 seconds is 59.17, so 59 is
    // enough.
    if (!runUntil([&] { return onScreen().second() >= int(share * onScreen().duration()); }))
      return false;
    tv.press("Back");
    if (openedPlayer()) tv.press("Back"); // the first one put the controls away
    return !openedPlayer();
  };
  ASSERT_TRUE(leaveAt(0.5));
  EXPECT_FALSE(tv.sees("That's all for today"));
  ASSERT_TRUE(leaveAt(0.97));
  EXPECT_TRUE(tv.waitFor("That's all for today"));
  // The same episode was opened twice, but only the visit that was left at 97 % counts.
  EXPECT_EQ(Store::get().screenTime().episodesToday(), 1);
}

TEST(Films, TheEndCardPlaysAgainAndLeadsToAnotherFilm) {
  Sofa tv;
  tv.begin(tv.peers.panel());
  detach(openPlayer(requestToPlay(tv.first(MediaKind::vod).item)));
  ASSERT_TRUE(tv.plays({}) && tv.endsWith("3 / 5"));
  // The focus starts on 3, so Right rates the film 4. Nobody is signed in yet, hence the rating is
  // kept from being sent.
  tv.press("Right OK");
  EXPECT_TRUE(tv.sees("Your rating was not sent") && tv.waitFor("WATCH NEXT"));
  // The shorter path also matches the longer one, so equal counts mean that no rating went out:
  // two reads of the ratings give 2 and 2, and one rating sent would make it 3 and 2.
  EXPECT_EQ(tv.peers.count("/rating"), tv.peers.count("/ratings"));

  const QString email = "anna@example.com";
  ASSERT_TRUE(
      wait(UserAccount::get().setAccount(AccountDesk(tv.peers).open(email, "a long one"), email)));
  // Signed in now, the viewer gets a different message when the server turns the rating down.
  tv.peers.setFault("/rating", {.status = 401});
  tv.press("Right OK");
  EXPECT_TRUE(tv.waitFor("Your rating could not be sent."));
  tv.peers.clearFaults();
  tv.press("Left Left OK");
  EXPECT_TRUE(tv.waitFor("Thanks for your rating ✓"));
  tv.picture("end-card");

  ASSERT_TRUE(tv.choose("Watch again"));
  // The film stood at its end, so a position under 60 while playing shows that it began again.
  ASSERT_TRUE(runUntil([] { return onScreen().second() < 60 && onScreen().isPlaying(); }));
  ASSERT_TRUE(tv.endsWith("3 / 5"));
  // Keeps the name of the suggested film to print it if the last check fails.
  const QString idea = tv.press("Down Down");
  tv.press("OK");
  EXPECT_EQ(Pages::get().names(), (QStringList{"shell", "fiche_vod"}));
  EXPECT_TRUE(tv.focuses("Watch")) << idea;
}

TEST(Subtitles, OneIsFoundFetchedAndDrawnAlsoAfterAReconnect) {
  Sofa tv;
  tv.begin(tv.peers.panel());
  detach(openPlayer(requestToPlay(tv.first(MediaKind::vod).item)));
  ASSERT_TRUE(tv.plays({}));
  tv.press("S");
  // The online search is offered only after the service's key has been set, as done below.
  EXPECT_FALSE(tv.sees("Search online"));
  tv.press("Back");

  Settings& settings = Store::get().settings();
  settings.set(setting::osKey, SubtitleService::key);
  settings.set(setting::osUser, SubtitleService::user);
  settings.set(setting::osLang, "fr, en, ru"); // as people type it
  // The search finds results even so; the wrong password shows only when a file is fetched.
  settings.set(setting::osPass, "wrong");
  const auto fetches = [&](const QString& language) {
    // The keys that lead to each language's result, given where the focus starts and how the list
    // is ordered.
    static const QMap<QString, QString> ways{{"FR", "Up"}, {"EN", "Down"}, {"RU", "Down Down"}};
    tv.press("S");
    // The focused row is checked before OK is pressed. The comma makes the last step true,
    // whatever has the focus afterwards.
    return tv.choose("Search online (OpenSubtitles)…") && tv.waitFor(language + " · ") &&
           tv.press(ways[language]).startsWith(language + " · ") && (tv.press("OK"), true);
  };
  ASSERT_TRUE(fetches("EN"));
  EXPECT_TRUE(tv.waitFor("Download failed (quota reached?)."));

  settings.set(setting::osPass, SubtitleService::password);
  ASSERT_TRUE(fetches("RU"));
  EXPECT_TRUE(tv.waitFor(SubtitleService::russianLine));
  ASSERT_TRUE(fetches("FR"));
  EXPECT_TRUE(tv.waitFor(SubtitleService::frenchLine));
  ASSERT_TRUE(fetches("EN"));
  EXPECT_TRUE(tv.waitFor("Subtitle loaded ✓") && tv.waitFor(SubtitleService::line));
  EXPECT_EQ(tv.peers.count("/subtitle-files/4712"), 1);
  tv.picture("online-subtitle");

  // English was loaded last, so after the reconnect it must be the selected track again without a
  // new choice.
  onScreen().retry();
  ASSERT_TRUE(tv.plays({}));
  EXPECT_TRUE(runUntil([] { return engineValue("current-tracks/sub/title").startsWith("EN · "); }));
}
