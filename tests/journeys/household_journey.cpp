#include "journeys/harness/journey.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/theme/palette.h"

TEST(WhoIsWatching, AProfileWithAPinOpensOnlyWithIt) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Elise"), profileNamed("Marco", false, "2580"),
                          profileNamed("Theo", true)},
             .asksWhoIsWatching = true});
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Elise"));
  tv.picture("who-is-watching");

  EXPECT_EQ(tv.walk("Back Right OK Back"), "Elise > Marco > 5 > Marco");
  tv.press("OK 1 1 1 1 OK");
  EXPECT_TRUE(tv.sees("Wrong PIN."));
  tv.picture("pin-refused");
  EXPECT_EQ(Store::get().profiles().current(), nullptr);

  tv.press("2 5 8 0");
  EXPECT_TRUE(tv.waitForPage("shell"));
  EXPECT_EQ(Store::get().profiles().currentId(), "marco");
}

TEST(WhoIsWatching, BedtimeEndsAChildsEveningButNotAnAdults) {
  Journey tv;
  Clock::set({Clock::now().date(), {19, 30}});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Theo", true), profileNamed("Elise")},
             .settings = {{"kids_curfew", 20}}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  ASSERT_TRUE(tv.choose("Settings"));

  Clock::set({Clock::now().date(), {20, 0}});
  Clock::advance(1min);
  ASSERT_TRUE(tv.waitForPage("curfew"));
  EXPECT_EQ(tv.press("Back"), "Switch profile");
  tv.picture("curfew");

  tv.press("OK");
  ASSERT_TRUE(tv.choose("Theo"));
  ASSERT_TRUE(tv.waitForPage("curfew"));
  tv.press("OK");
  ASSERT_TRUE(tv.choose("Elise"));
  EXPECT_TRUE(tv.waitForPage("shell"));
}

TEST(WhoIsWatching, DeletingOnesOwnProfileLeadsBackToTheQuestion) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Theo"), profileNamed("Elise")}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell") && tv.choose("Settings"));
  tv.press("Right");
  ASSERT_TRUE(tv.choose("Edit profile") && tv.choose("Delete") && tv.choose("Delete"));
  ASSERT_TRUE(tv.waitForFocus("Elise"));
  EXPECT_EQ(Pages::get().names().join(' '), "profile_select");
}

TEST(SettingsJourney, WhatWasChangedIsThereAfterARestart) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  ASSERT_TRUE(tv.earlierRun({"choose=Settings", "Down", "Right", "choose=ocean",
                             "choose=Appearance", "choose=Light", "Left", "Up", "Right",
                             "choose=Language", "choose=Français", "see=Paramètres"}));
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  EXPECT_TRUE(C::isLight());
  EXPECT_EQ(Store::get().display().look().palette, "ocean");

  ASSERT_TRUE(tv.choose("Paramètres"));
  tv.press("Down Right Down");
  EXPECT_TRUE(tv.sees("Claire"));
  tv.picture("settings-display");
}
