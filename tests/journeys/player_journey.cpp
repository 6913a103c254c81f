/*
 * Watches films, channels and a radio station in the player, and checks the screen, the engine's
 * own values, the stored place and the requests that reach the peers. Television starts the
 * program with one account and stops the clock; a test builds a request, sets any fault before
 * opening the player, and detaches the task that openPlayer returns unless it needs to wait for
 * its end. Timed behaviour, such as a seek that waits for more presses or a number that expires,
 * is brought about with Clock::advance. Closing the player writes the place to the history and
 * gives the stream back.
 */
#include "base/app_log.h"
#include "guide/channel_guide.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/moving_picture.h"
#include "player/testing/watching.h"
#include "store/playback_presence.h"
#include "support/testing.h"

namespace {

/// The program with one account, at rest, and a clock that the journey moves.
struct Television : Journey {
  explicit Television(Account account = Account::Good) {
    moveIn({.sources = {sourceOf(peers.panel(account))}});
    start();
    EXPECT_TRUE(waitForPage("shell"));
    // The start needs a moving clock, so it is stopped only afterwards.
    Clock::freeze();
  }
  ~Television() {
    if (testing::Test::HasFailure()) std::cerr << AppLog::dump(60) << '\n';
  }

  // Window states are flags that can be combined, so the bit is tested instead of comparing the
  // whole value.
  bool isFullScreen() const { return window().windowStates() & Qt::WindowFullScreen; }

  bool showsPicture() const { return pictureMoves(window()); }
};

PlayRequest firstFilm(int startSeconds = 0) {
  return requestToPlay(firstCategory(MediaKind::vod).first(), startSeconds);
}

PlayRequest firstChannel() { return requestToPlay(firstCategory(MediaKind::live).first()); }

} // namespace

TEST(Watching, AFilmResumesInAnotherLanguageWithSubtitles) {
  Television tv;
  const PlayRequest film = firstFilm(60);
  // Without an answer from the film's address the curtain stays up, so the start position of 60
  // seconds can be read on it as 01:00.
  tv.peers.setFault("/movie/", {.silent = true});
  detach(openPlayer(film));
  EXPECT_TRUE(tv.waitFor("01:00"));
  tv.picture("player-curtain");
  tv.peers.clearFaults();
  ASSERT_TRUE(startsPlaying());
  // Playback may begin a little before the second asked for.
  EXPECT_GE(onScreen().second(), 55);
  EXPECT_TRUE(tv.showsPicture());
  EXPECT_EQ(engineValue("sid"), "no");

  // The walk gives the focus after each step, and a repeated key counts as one step: Red, Right
  // twice and OK make three names.
  EXPECT_EQ(tv.walk("Red Right*2 OK"), "Play > Audio > French · Mono");
  tv.picture("player-audio");
  EXPECT_EQ(tv.walk("Down OK Right OK"), "English · Mono > Audio > Subtitles > Off");
  ASSERT_TRUE(tv.choose("English"));
  // Two values put together as text: audio track 2 and subtitle track 2.
  EXPECT_EQ(engineValue("aid") + engineValue("sid"), "22");
  const EnginePlayer& engine = *onScreen().engine();
  ASSERT_TRUE(waitUntil([&] { return !engine.subtitleText().isEmpty(); }));
  // Paused while a subtitle is up, so that the text cannot change between the engine and the
  // screen.
  tv.press("K");
  EXPECT_TRUE(waitUntil([&] { return tv.sees(engine.subtitleText()); }));
  tv.picture("player-subtitles");

  tv.press("S");
  ASSERT_TRUE(tv.choose("Style & sync…"));
  ASSERT_TRUE(tv.choose("High contrast"));
  ASSERT_TRUE(tv.choose("Sync (delay) +"));
  EXPECT_TRUE(tv.sees("125%") && tv.sees("+0.1s"));
  // One step of the delay is a tenth of a second, and it must reach the engine as well as the
  // label.
  EXPECT_EQ(engineValue("sub-delay"), "0.100000");
  tv.picture("player-subtitle-style");
  EXPECT_EQ(tv.walk("Back Right OK Down*3"), "Subtitles > Settings > Picture > Playback speed");
  tv.picture("player-settings");
  ASSERT_TRUE(tv.choose("Technical information"));
  EXPECT_TRUE(tv.waitFor("640 × 360"));
  tv.picture("player-technical");
  tv.press("OK Back");
  Clock::advance(4s);
  EXPECT_TRUE(tv.waitFor("PAUSED") && tv.waitFor("Ahead"));
  tv.picture("player-paused");

  // Read before Back, as the player is closed afterwards. The film is paused, so the stored place
  // can be expected to match to the second.
  const int reached = onScreen().second();
  tv.press("Back");
  EXPECT_TRUE(tv.waitForPage("shell"));
  EXPECT_EQ(Store::get().history().resumeFor(film.item->id).value().positionSeconds, reached);
}

TEST(Watching, PressesAndAHeldKeyEndInOneSeek) {
  Television tv;
  detach(openPlayer(firstFilm(60)));
  ASSERT_TRUE(startsPlaying());
  tv.press("K");
  EXPECT_EQ(engineValue("pause"), "yes");
  Clock::advance(4s);
  const int from = onScreen().second();

  EXPECT_EQ(tv.press("Right*3"), "Playback position");
  // Three presses add up to 30 seconds, ten for each.
  EXPECT_TRUE(tv.waitFor("30 s"));
  tv.picture("player-seek");
  tv.hold("Right", 1600ms);
  EXPECT_TRUE(tv.waitFor("50 s"));
  // The label already says 50 seconds while the engine has not moved: presses are only collected
  // until the keys have rested.
  EXPECT_EQ(int(engineValue("time-pos").toDouble()), from);
  // Enough rest for the collected seek to be carried out, once and for the whole distance.
  Clock::advance(420ms);
  EXPECT_TRUE(waitUntil([&] { return std::abs(onScreen().second() - from - 50) < 5; }));

  // The film is paused here. If a held OK repeated, it could switch to playing and back again.
  tv.hold("OK", 1s);
  EXPECT_TRUE(onScreen().wantsPlaying()) << "a held OK counts once";
  tv.press("1");
  // The film stands near 110 seconds by now, 60 from the start and 50 from the seek, so a place
  // below 30 can only come from the key.
  EXPECT_TRUE(waitUntil([] { return onScreen().second() < 30; }));
}

TEST(Watching, ClosingTheWindowDuringAFilmKeepsThePlace) {
  Television tv;
  const PlayRequest film = firstFilm(90);
  detach(openPlayer(film));
  ASSERT_TRUE(startsPlaying());
  tv.press("F");
  EXPECT_TRUE(tv.isFullScreen());
  // Emptied so that the place found below must have been written by closing the window.
  Store::get().history().clear();
  ASSERT_TRUE(tv.close());
  EXPECT_GE(Store::get().history().resumeFor(film.item->id).value().positionSeconds, 85);
  EXPECT_TRUE(waitUntil([&] { return tv.peers.openStreams() == 0; }));
}

TEST(Watching, TheSmallWindowPlaysOnAndBackRestoresIt) {
  Television tv;
  detach(openPlayer(firstFilm()));
  ASSERT_TRUE(startsPlaying());
  // The count is compared at the end: changing the window's size both ways must not open the film
  // again.
  const int opens = tv.peers.count("/movie/");
  tv.press("Red");
  ASSERT_TRUE(tv.choose("Mini player"));
  ASSERT_TRUE(runUntil([&] { return tv.window().size() == QSize(480, 270); }));
  EXPECT_TRUE(tv.showsPicture());
  tv.picture("player-mini");

  tv.press("Back");
  EXPECT_TRUE(waitUntil([&] { return tv.window().size() == QSize(1280, 720); }));
  EXPECT_TRUE(onScreen().isOpened());
  EXPECT_EQ(tv.peers.count("/movie/"), opens);
}

TEST(Watching, BedtimeEndsAChildsFilmAndKeepsItsPlace) {
  // A plain Journey, because the time has to be set before the program starts and Television
  // starts it at once.
  Journey tv;
  Clock::set({Clock::now().date(), {19, 30}});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Theo", true)},
             .settings = {{"kids_curfew", 20}}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  const PlayRequest film = requestToPlay(shownFilm(), 30);
  Clock::freeze();
  detach(openPlayer(film));
  ASSERT_TRUE(startsPlaying());
  tv.press("F C");

  // From 19:30 this leads past 20:00, the hour set as the curfew.
  Clock::advance(31min);
  ASSERT_TRUE(tv.waitForPage("curfew"));
  EXPECT_TRUE(tv.waitForFocus("Switch profile"));
  EXPECT_TRUE(waitUntil([&] { return tv.peers.openStreams() == 0; }));
  // The film began at 30 seconds, and bedtime must store its place just as leaving it would.
  EXPECT_GE(Store::get().history().resumeFor(film.item->id).value().positionSeconds, 25);
}

TEST(Watching, ASlowSourceIsToldAndOtherVersionsAreOffered) {
  Television tv;
  PlayRequest film = firstFilm();
  film.hasVersions = true;
  // The film answers at first and then stops sending, which is not the same as a failed request.
  tv.peers.setFault("/movie/", {.stallAfter = 100'000});
  detach(openPlayer(film));
  ASSERT_TRUE(runUntil([&] { return tv.sees("Loading is taking longer"); }, 3));
  tv.press("Red");
  ASSERT_TRUE(tv.goTo("See other versions"));
  tv.picture("player-slow");
  tv.press("OK");
  EXPECT_TRUE(tv.waitForPage("shell"));
}

TEST(Watching, AChannelThatIsCutComesBack) {
  Television tv;
  detach(openPlayer(firstChannel()));
  ASSERT_TRUE(startsPlaying());
  EXPECT_EQ(tv.press("Red"), "Play");
  EXPECT_TRUE(tv.waitFor("LIVE"));
  tv.picture("player-live");

  tv.peers.cutLiveStreams();
  // The message has to be seen first; otherwise its absence below could be true before the cut was
  // noticed.
  ASSERT_TRUE(tv.waitFor("Reconnecting…"));
  tv.picture("player-reconnecting");
  EXPECT_TRUE(runUntil([&] { return !tv.sees("Reconnecting…"); }));
  EXPECT_TRUE(startsPlaying());
  EXPECT_TRUE(tv.showsPicture());
}

TEST(Watching, ARadioStationShowsWhatIsOnInPlaceOfAPicture) {
  Television tv;
  PlayRequest radio = firstChannel();
  // Only the address changes. The item is still the channel, so its programmes can be found in the
  // guide.
  radio.url = tv.peers.radioUrl();
  detach(openPlayer(radio));
  ASSERT_TRUE(startsPlaying());
  const auto programmes =
      *wait(ChannelGuide::get().upcoming(*Store::get().sources().current(), radio.item->id, 1));
  EXPECT_TRUE(runUntil([&] { return tv.sees(programmes.first().title); }));
  tv.picture("player-radio");
}

TEST(Watching, ADeadAddressGivesWayToTheNext) {
  Television tv;
  // Fails a single request, so the player has to go on to the next address, which the .m3u8 count
  // confirms.
  tv.peers.setFault(".ts", {.status = 404, .times = 1});
  detach(openPlayer(firstChannel()));
  ASSERT_TRUE(startsPlaying());
  EXPECT_GT(tv.peers.count(".m3u8"), 0);
  EXPECT_TRUE(tv.showsPicture());
  tv.picture("player-fallback");
}

TEST(Watching, ALineThatIsTakenIsExplainedAndTriedAgain) {
  Television tv(Account::OneConnection);
  // Taken before the player opens, so that the film's first request already meets a full line.
  tv.peers.occupyLine();
  detach(openPlayer(firstFilm()));
  EXPECT_TRUE(tv.waitFor("already in use on another screen (1/1 connection)"));
  tv.picture("player-line-warning");
  ASSERT_TRUE(runUntil([&] { return tv.sees("Subscription already in use"); }, 10));
  EXPECT_TRUE(tv.waitForFocus("Try again"));
  // The error may tell much about the account, but not its password.
  EXPECT_FALSE(tv.sees(tv.peers.panel(Account::OneConnection).password));
  tv.picture("player-error");

  tv.peers.freeLines();
  // The focus is on "Try again", as checked above, so OK repeats the request now that the line is
  // free.
  tv.press("OK");
  EXPECT_TRUE(startsPlaying());
  EXPECT_FALSE(tv.sees("Try again"));
}

TEST(Watching, ZapsByArrowsDigitsAndTheStripOnOneConnection) {
  Television tv(Account::OneConnection);
  const auto channels = firstCategory(MediaKind::live);
  PlayRequest first = requestToPlay(channels[0]);
  first.zapList = channels;
  auto left = openPlayer(first);
  ASSERT_TRUE(startsPlaying());
  const auto requestsFor = [&](int index) {
    // The slash and the dot enclose the id, so that channel 1 is not counted in a request for
    // channel 11.
    return tv.peers.count('/' + channels[index].id + '.');
  };

  // Three down and one up from channel 0 end on 2.
  tv.press("Down*3 Up");
  EXPECT_TRUE(tv.waitFor(channels[2].name));
  tv.picture("player-zap");
  ASSERT_TRUE(startsPlaying(channels[2].name));
  // Channels 1 and 3 were only passed, and must not have been asked for.
  EXPECT_EQ(requestsFor(1) + requestsFor(3), 0);

  tv.press("7 7");
  EXPECT_TRUE(tv.waitFor("No channel at this number"));
  // Lets the failed number expire, so that 5 begins a new one instead of becoming a third digit.
  Clock::advance(1600ms);
  tv.press("5");
  tv.picture("player-number");
  tv.press("OK");
  EXPECT_TRUE(onScreen().wantsPlaying()) << "OK ends the number, and is not the play button's";
  ASSERT_TRUE(startsPlaying(channels[4].name));

  // Opens the strip and moves along it; OK then takes channel 6, two on from the one playing.
  tv.press("Left Right");
  tv.picture("player-strip");
  tv.press("OK");
  ASSERT_TRUE(startsPlaying(channels[6].name));
  EXPECT_TRUE(tv.showsPicture());

  tv.press("F 0");
  // 0 goes back to the channel before, from 6 to 4.
  ASSERT_TRUE(startsPlaying(channels[4].name));
  EXPECT_TRUE(tv.isFullScreen());
  EXPECT_LE(tv.peers.refusedStreams(), 4) << "it is hammered";
  // Zapping has to reuse the one player, not stack a new one for each channel.
  EXPECT_EQ(PlaybackPresence::get().openPlayers(), 1);

  tv.press("Back");
  // The task ends when the player has closed, so the window is judged only after that.
  wait(std::move(left));
  EXPECT_FALSE(tv.isFullScreen());
}
