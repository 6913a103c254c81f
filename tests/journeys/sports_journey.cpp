/*
 * Walks through one evening of sports in a single test: a key is entered, a team is followed, its
 * match is opened and watched on a channel, and BACK returns to the match. Each step needs the one
 * before it, so most checks end the test at once. The portal provides the channel and the peers'
 * sports service the match.
 */
#include "journeys/harness/journey.h"
#include "peers/services/sports_data.h"
#include "player/testing/watching.h"
#include "support/testing.h"

namespace {

TEST(SportsEvening, FromATypedKeyToAFollowedTeamsMatchOnItsChannel) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.portal())}, .settings = {{"start_screen", "sports"}}});
  tv.start();
  ASSERT_TRUE(tv.waitFor("Follow your sports in Tavlo"));
  tv.picture("sports-key");
  ASSERT_TRUE(tv.waitForFocus("Your TheSportsDB key"));
  // The space in front is on purpose: a key typed or pasted with one must be accepted all the
  // same.
  tv.fill(u' ' + SportsData::premiumKey);
  ASSERT_TRUE(tv.choose("Activate"));
  ASSERT_TRUE(tv.waitFor("Kelvane — Brightholm"));
  tv.picture("sports-leagues");

  ASSERT_TRUE(tv.choose("For me"));
  ASSERT_TRUE(tv.choose("Pick my teams"));
  tv.fill("kelv");
  ASSERT_TRUE(tv.waitFor("Football · Coastal League"));
  ASSERT_TRUE(tv.choose("Kelvane"));
  ASSERT_TRUE(tv.waitFor("MY TEAMS"));
  tv.picture("sports-following");
  // The match was among the leagues before; now it has to turn up here because its team is
  // followed.
  ASSERT_TRUE(tv.choose("For me"));
  ASSERT_TRUE(tv.waitFor("Kelvane — Brightholm"));
  ASSERT_TRUE(tv.choose("Kelvane — Brightholm"));

  ASSERT_TRUE(tv.waitForPage("sport_event"));
  ASSERT_TRUE(waitUntil([&] { return tv.focused().contains("Zephra Sport"); })) << tv.focused();
  tv.picture("sports-event");
  // Kept so that the end can check that BACK returns to this very channel and not just to the
  // page.
  const QString channel = tv.focused();
  tv.press("OK");
  ASSERT_TRUE(runUntil(openedPlayer));
  ASSERT_TRUE(startsPlaying());
  Clock::advance(10s); // the controls leave
  // The score must show without the controls, over the running picture.
  EXPECT_TRUE(tv.waitFor("Kelvane 1–0 Brightholm · "));
  tv.picture("sports-score");
  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("sport_event"));
  EXPECT_TRUE(tv.waitForFocus(channel)) << tv.focused();
}

} // namespace
