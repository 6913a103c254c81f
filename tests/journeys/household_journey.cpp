/*
 * Tests what belongs to the household as a whole: who is watching, settings that last, and stored
 * files that are damaged or cannot be written. The tests press keys as a viewer would and then
 * compare the names of the open pages, the focused text and the store. Faults of the peers hold a
 * source's preparation or import at a chosen point, and files are spoilt on purpose in the data
 * folder. A fault has to be in place before the step that would meet it, and the spoilt files
 * before the start.
 */
#include "base/files.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "journeys/harness/journey.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/theme/palette.h"

#include <QDir>

TEST(WhoIsWatching, AProfileWithAPinOpensOnlyWithIt) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Elise"), profileNamed("Marco", false, "2580"),
                          profileNamed("Theo", true)},
             .asksWhoIsWatching = true});
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Elise"));
  tv.picture("who-is-watching");

  // Back does nothing on the question itself, Right goes to Marco, OK opens the pad with the focus
  // on 5, and Back closes it again onto Marco.
  EXPECT_EQ(tv.walk("Back Right OK Back"), "Elise > Marco > 5 > Marco");
  tv.press("OK 1 1 1 1 OK");
  EXPECT_TRUE(tv.waitFor("Wrong PIN."));
  tv.picture("pin-refused");
  EXPECT_EQ(Store::get().profiles().current(), nullptr);

  // The pad is still open after the refusal, so the right digits follow without another OK on the
  // profile.
  tv.press("2 5 8 0");
  EXPECT_TRUE(tv.waitForPage("shell"));
  EXPECT_EQ(Store::get().profiles().currentId(), "marco");
}

TEST(WhoIsWatching, BedtimeEndsAChildsEveningButNotAnAdults) {
  Journey tv;
  // Half an hour before the curfew of 20, so that the evening can begin at all.
  Clock::set({Clock::now().date(), {19, 30}});
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())},
             .profiles = {profileNamed("Theo", true), profileNamed("Elise")},
             .settings = {{"kids_curfew", 20}}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  ASSERT_TRUE(tv.choose("Settings"));

  Clock::set({Clock::now().date(), {20, 0}});
  // The curfew is noticed when time runs on, not when the clock is set, hence the minute after
  // eight.
  Clock::advance(1min);
  ASSERT_TRUE(tv.waitForPage("curfew"));
  EXPECT_EQ(tv.press("Back"), "Switch profile");
  tv.picture("curfew");

  tv.press("OK");
  ASSERT_TRUE(tv.choose("Theo"));
  // Choosing the child again leads back to the same page; only the adult gets to the shell.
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
  // The first "Delete" asks and the second confirms.
  ASSERT_TRUE(tv.choose("Edit profile") && tv.choose("Delete") && tv.choose("Delete"));
  ASSERT_TRUE(tv.waitForFocus("Elise"));
  // Both the settings and the shell of the deleted profile must be closed, so the question is the
  // only page left.
  EXPECT_EQ(Pages::get().names().join(' '), "profile_select");
}

TEST(SettingsJourney, WhatWasChangedIsThereAfterARestart) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  // The language is changed last, because the labels chosen before it are the English ones.
  ASSERT_TRUE(tv.earlierRun({"choose=Settings", "Down", "Right", "choose=ocean",
                             "choose=Appearance", "choose=Light", "Left", "Up", "Right",
                             "choose=Language", "choose=Français", "see=Paramètres"}));
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  EXPECT_TRUE(C::isLight());
  EXPECT_EQ(Store::get().display().look().palette, "ocean");

  ASSERT_TRUE(tv.choose("Paramètres"));
  tv.press("Down Right Down");
  EXPECT_TRUE(tv.waitFor("Claire"));
  tv.picture("settings-display");
}

namespace {

/// The settings, above the preparation of a source that answers only when its fault is cleared.
struct DuringAPreparation : testing::Test {
  void SetUp() override {
    tv.moveIn({.sources = {sourceOf(tv.peers.playlist())},
               .profiles = {profileNamed("Elise"), profileNamed("Theo", true)}});
    tv.start();
    ASSERT_TRUE(tv.waitForPage("shell") && tv.choose("Settings"));
    // Comes before the source is added: a preparation that got its answers could be over before
    // the test looks at it.
    tv.peers.setFault("player_api", {.silent = true});
    Store::get().sources().add(sourceOf(tv.peers.panel()));
    ASSERT_TRUE(waitUntil([] { return stack() == u"source_prep settings"; }));
  }
  // The names of the open pages from the bottom up, so "source_prep settings" has the settings on
  // top.
  static QString stack() { return Pages::get().names().join(u' '); }

  Journey tv{{.size = {.films = 5, .series = 1}}};
};

TEST_F(DuringAPreparation, TheSettingsOutliveItsEnd) {
  const QString focused = tv.press("Down");
  tv.peers.clearFaults();
  ASSERT_TRUE(waitUntil([] { return Pages::get().find("shell"); }));
  // The shell has taken the place of the preparation underneath, and the page above it was left
  // alone.
  EXPECT_EQ(stack(), "shell settings");
  EXPECT_EQ(tv.focused(), focused);
}

TEST_F(DuringAPreparation, SwitchingTheProfileClosesTheSettings) {
  tv.press("Right");
  ASSERT_TRUE(tv.choose("Switch profile"));
  // The settings are closed at once, but the question who is watching waits until the preparation
  // is over.
  EXPECT_TRUE(tv.waitForPage("source_prep"));
  tv.peers.clearFaults();
  EXPECT_TRUE(waitUntil([] { return stack() == u"profile_select"; }));
}

TEST(SettingsJourney, TheMenuKeyHelpsWithTheSettingsNotWithTheSectionBelow) {
  Journey tv;
  // The live section has an entry of its own for the Menu key, which would show up if the key went
  // to the page below.
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}, .settings = {{"start_screen", "live"}}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell") && tv.choose("Settings"));
  tv.press("Menu");
  ASSERT_TRUE(tv.waitForPage("remote_help"));
  EXPECT_FALSE(tv.sees("Watch the channel"));
}

TEST(StorageTrouble, AChangeThatTheDiskDoesNotTakeIsTold) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell") && tv.choose("Settings"));
  // Writes that are still under way must be finished first, or the failure would not belong to the
  // change made below.
  ASSERT_TRUE(wait(Store::get().flush()));
  // A folder that bears the name of the temporary file: it cannot be opened for writing, so saving
  // the preferences fails as it would on a full disk.
  QDir().mkpath(Paths::data("shared_preferences.json.tmp"));
  tv.press("Right");
  ASSERT_TRUE(tv.choose("Ask who's watching at start"));
  EXPECT_TRUE(tv.waitFor("your changes will be lost"));
  tv.picture("full-disk");
}

// One case: the files to spoil, a piece of the sentence that tells of it and the number of sources
// that remain.
struct Damage {
  QStringList files;
  QString sentence;
  int sourcesLeft;
};
struct DamagedFiles : testing::TestWithParam<Damage> {};

TEST_P(DamagedFiles, AreToldAtTheStart) {
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  // The copy is made while the preferences are still good. The case that spoils them needs it to
  // keep its source.
  QFile::copy(Paths::data("shared_preferences.json"), Paths::data("shared_preferences.json.bak"));
  for (const QString& name : GetParam().files)
    ASSERT_TRUE(Files::writeAtomic(Paths::data(name), "damage"));
  tv.start();
  EXPECT_TRUE(tv.waitFor(GetParam().sentence));
  EXPECT_EQ(Store::get().sources().all().size(), GetParam().sourcesLeft);
  tv.picture("damaged-files");
}

// The key alone is restored from its copy and the source stays; with the copy spoilt too none is
// left. Damaged preferences fall back on their copy. The cases are named by index, as a test name
// may hold no spaces or slashes.
INSTANTIATE_TEST_SUITE_P(
    StorageTrouble, DamagedFiles,
    testing::Values(Damage{{"vault/key"}, "restored from its copy", 1},
                    Damage{{"vault/key", "vault/key.bak"}, "their file is damaged", 0},
                    Damage{{"shared_preferences.json"}, "latest changes may be missing", 1}),
    [](const auto& row) { return std::to_string(row.index); });

TEST(StorageTrouble, ACatalogThatIsDamagedOrWasNeverWrittenIsImportedAgain) {
  Journey tv{{.size = {.films = 5, .series = 1}}};
  const Source panel = sourceOf(tv.peers.panel());
  tv.moveIn({.sources = {panel}, .settings = {{"start_screen", "live"}}});
  ASSERT_TRUE(Files::writeAtomic(CatalogDb::pathOf(panel.id), QByteArray(20'000, 'x')));
  tv.start();
  ASSERT_TRUE(tv.waitForPage("shell"));
  tv.peers.setFault("action=get_series", {.status = 503});
  Clock::advance(20s);
  // Both halves are needed: before the request the import may not be busy yet, and while it is
  // busy nothing is final.
  ASSERT_TRUE(waitUntil([&] {
    return tv.peers.count("action=get_series") > 0 && !CatalogImport::get().busy(panel.id);
  }));
  // The films were written although the series failed, so one catalog counts and the next try has
  // to add just the other.
  EXPECT_EQ(CatalogImport::get().written(), 1);

  tv.peers.clearFaults();
  settle();
  Clock::advance(10s); // to the next try
  EXPECT_TRUE(waitUntil([] { return CatalogImport::get().written() == 2; }));
  EXPECT_TRUE(wait(CatalogDb::hasCatalog(panel.id, MediaKind::series)));
}

} // namespace
