/*
 * Drives the whole program by remote control through three uses of the guide: a reminder that
 * rings while another source is current, a guide address entered by hand, and the replay of a past
 * programme. Each test moves a household in before `start`, walks the pages by the names of their
 * tiles, and checks what is on the screen, in the store or on the page stack. ASSERT guards the
 * steps that the rest depends on; after a failed EXPECT the journey goes on.
 */
#include "guide/reminders/program_reminders.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"
#include "support/testing.h"

TEST(Guide, AReminderRingsInTheSettingsAndLeadsToTheChannelOfItsSource) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel()), sourceOf(tv.peers.playlist())}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  const MediaItem channel = firstCategory(MediaKind::live).at(1);
  wait(
      toggleProgramReminder(channel, {.title = "Pier Street", .start = Clock::now().addSecs(600)}));
  const MediaItem favorite = firstCategory(MediaKind::live).at(3);
  // Toggled while the panel is still current; the number keys at the end must reach this favourite
  // after the reminder has led back to the panel.
  Store::get().favorites().toggle(favorite);
  Store::get().sources().select("m3u");
  tv.frame();
  ASSERT_TRUE(tv.waitForPage("shell"));
  ASSERT_TRUE(tv.choose("Settings"));

  // The reminder was set 600 seconds ahead, so this jump of 10 minutes reaches its start without
  // real waiting.
  Clock::advance(10min);
  ASSERT_TRUE(tv.waitForFocus("Watch"));
  EXPECT_TRUE(tv.waitFor("Pier Street"));
  tv.picture("reminder-rings");

  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("player"));
  ASSERT_TRUE(startsPlaying(channel.name));
  EXPECT_EQ(Store::get().sources().currentId(), "xtream");
  // Exactly these two: a player pushed on top of the settings would lead back to them.
  EXPECT_EQ(Pages::get().names(), (QStringList{"shell", "player"}));

  // The favourite stands at index 3 of its category, so the category's own order wouldn't put it
  // at 1.
  tv.press("1 OK");
  EXPECT_TRUE(startsPlaying(favorite.name)) << "the household's own numbers";
}

TEST(Guide, AnExternalGuideGivesAPortalsChannelsTheirProgrammes) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.portal())}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  ASSERT_TRUE(tv.waitFor("No information"));
  ASSERT_TRUE(tv.choose("Settings"));
  ASSERT_TRUE(tv.choose("Sources"));
  ASSERT_TRUE(tv.choose("External TV guide…"));
  ASSERT_TRUE(tv.waitForFocus("Save and update"));
  tv.picture("guide-address");

  tv.press("Up");
  tv.fill(tv.peers.guideUrl(GuideFile::BareAmpersands));
  tv.press("OK");
  ASSERT_TRUE(tv.waitFor("Guide ready: "));
  tv.picture("guide-ready");
  // Stops at the lowest page, and after three presses in any case; if that wasn't enough, the next
  // line fails.
  for (int step = 0; step < 3 && Pages::get().top() != Pages::get().root(); ++step)
    tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("shell"));
  const DemoHousehold::Channel& first = tv.peers.household().channels.first();
  // The time is read anew at each try, because the programme on air may change while the guide
  // comes in.
  EXPECT_TRUE(waitUntil([&] {
    const qint64 now = Clock::nowMs() / 1000;
    return tv.sees(DemoHousehold::programmes(first, now, now + 1).first().title);
  }));
}

TEST(Guide, APastProgrammePlaysLikeAFilmAndLeadsBackToItsRow) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel(Account::OneConnection))}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  const MediaItem channel = firstCategory(MediaKind::live).first();
  ASSERT_TRUE(tv.waitFor(channel.name));
  ASSERT_TRUE(tv.goTo(channel.name));
  EXPECT_EQ(tv.press("Right"), "Replay");
  tv.press("OK");
  ASSERT_TRUE(tv.waitFor(" – "));
  // `press` answers with the name that has the focus afterwards, so this is the row that OK plays
  // and to which Back must return.
  const QString title = tv.press("Down Down");
  tv.picture("catch-up");

  tv.press("OK");
  ASSERT_TRUE(tv.waitForPage("player"));
  ASSERT_TRUE(startsPlaying(channel.name + " · " + title));
  EXPECT_FALSE(onScreen().request().isLive());
  EXPECT_GE(tv.peers.count("/timeshift/"), 1);

  tv.press("Back");
  ASSERT_TRUE(tv.waitForPage("catchup"));
  EXPECT_TRUE(tv.waitForFocus(title)) << tv.focused();
}
