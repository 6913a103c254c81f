/*
 * Plays a film over a line that is too slow for it and checks how the wait is presented. The
 * fixture starts the program with one panel; each test then sets a fault on the film's address
 * before it opens the player. One test skips the wait by hand, the other has a source known to be
 * slow and waits for the line to recover.
 */
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"
#include "support/testing.h"

namespace {

/// Half of what the peers' film needs.
constexpr qint64 slowLine = 17'000;

struct OnASlowLine : testing::Test {
  // GoogleTest's ASSERT macros return from the function and can't be used in a constructor, hence
  // EXPECT.
  OnASlowLine() {
    tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
    tv.start();
    EXPECT_TRUE(tv.waitForPage("shell"));
  }
  static void playFilm() {
    // Detached, because the tests have to act while the player is still opening and waiting.
    detach(openPlayer(requestToPlay(firstCategory(MediaKind::vod).first())));
  }

  Journey tv;
};

} // namespace

TEST_F(OnASlowLine, OneWaitIsAnnouncedAndCanBeSkipped) {
  tv.peers.setFault("/movie/", {.bytesPerSecond = slowLine});
  playFilm();
  ASSERT_TRUE(waitUntil([&] { return tv.focused() == u"Play now"; }, 90s));
  tv.picture("player-steady-wait");
  // During the wait the arrows don't move the focus away and K doesn't pause.
  EXPECT_EQ(tv.press("Down Right K"), "Play now");
  EXPECT_TRUE(onScreen().wantsPlaying());

  // The film may have run a little before the wait, so progress is measured from here and not from
  // 0.
  const double stood = onScreen().position();
  tv.press("OK");
  EXPECT_FALSE(tv.sees("With loading along the way"));
  EXPECT_TRUE(waitUntil([&] { return onScreen().position() > stood + 1; }));
  tv.press("K");
  EXPECT_FALSE(onScreen().wantsPlaying()) << "the keys are the player's again";
}

TEST_F(OnASlowLine, TheNextFilmSaysWhyItStartsLater) {
  // Has to be noted before the film opens, as the announcement depends on what is known of the
  // source by then.
  Store::get().playbackNotes().noteSlowSource(Store::get().sources().currentId());
  Clock::freeze();
  // That is 510,000 bytes, about 15 s of a film that needs 34,000 a second. The 30 s of the
  // message can't be reached, so the wait holds until the fault is cleared.
  tv.peers.setFault("/movie/", {.stallAfter = 30 * slowLine});
  playFilm();
  EXPECT_TRUE(tv.waitFor("Slow source: banking 30 s ahead so the rest never stops."));
  ASSERT_TRUE(runUntil([] { return onScreen().bufferProgress() > 0.2; }));
  tv.picture("player-smart-start");
  tv.peers.clearFaults();
  EXPECT_TRUE(startsPlaying());
}
