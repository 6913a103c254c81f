#include "base/files.h"
#include "onboarding/manage/health_report.h"
#include "onboarding/manage/source_words.h"
#include "onboarding/onboarding_pages.h"
#include "onboarding/wizard/onboarding_wizard.h"
#include "profiles/profiles_pages.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

namespace {

struct Onboarding : testing::Test {
  Onboarding() {
    wait(store.init());
    addOnboardingPages(Pages::get());
  }

  /// Sets these properties and presses Continue.
  void saveProfile(const QVariantMap& typed) {
    for (const auto& [name, value] : typed.asKeyValueRange())
      profile->setProperty(qPrintable(name), value);
    profile->save();
    ASSERT_TRUE(waitUntil([this] { return !profile->isBusy(); }));
  }

  /// Each profile's name, with "*" for a PIN and "(kid)" for a child.
  QString household() const {
    QStringList names;
    for (const Profile& one : store.profiles().all())
      names += one.name + (one.pin.isEmpty() ? "" : "*") + (one.kids ? "(kid)" : "");
    return names.join(u' ');
  }

  void loseTheOnlySource() {
    store.sources().add({.id = "only"});
    store.sources().remove("only");
  }

  Store& store = Store::get();
  TestWindow window;
  std::optional<FirstProfile> profile{std::in_place};
};

TEST_F(Onboarding, AProfileNeedsANameAndASoundPin) {
  window.open("sources");
  saveProfile({{"name", "  "}});
  EXPECT_TRUE(window.waitFor("Enter a name"));
  saveProfile({{"name", "Anna"}, {"addKids", true}, {"kidName", "Léo"}, {"pin", "12a4"}});
  EXPECT_TRUE(window.waitFor("4 to 6 digits"));
  saveProfile({{"kidName", " "}, {"pin", "1234"}}); // or the lock would be missing without a word
  EXPECT_TRUE(window.waitFor("Enter the kid's first name."));
  EXPECT_EQ(household(), "");
  saveProfile({{"addKids", false}});
  EXPECT_EQ(household(), "Anna");
}

TEST_F(Onboarding, SavingAgainChangesTheSameProfiles) {
  saveProfile({{"name", "Anna"}, {"addKids", true}, {"kidName", "ANNA"}, {"pin", "1234"}});
  EXPECT_EQ(household(), "Anna");
  saveProfile({{"name", "Anne"}, {"kidName", "Léo"}});
  saveProfile({});
  EXPECT_EQ(household(), "Anne* Léo(kid)");
  EXPECT_EQ(store.profiles().current()->name, "Anne");
}

TEST_F(Onboarding, AFirstStartThatWasBrokenOffBeginsAgainWithANewPin) {
  saveProfile({{"name", "Anna"}, {"addKids", true}, {"kidName", "Léo"}, {"pin", "1111"}});
  profile.emplace();
  EXPECT_EQ(profile->property("pin"), "");
  saveProfile({{"name", "Anne"}, {"pin", "2222"}});
  EXPECT_EQ(household(), "Anne* Léo(kid)");
  EXPECT_TRUE(store.profiles().current()->verifyPin("2222"));
  saveProfile({{"addKids", false}});
  EXPECT_EQ(household(), "Anne* Léo(kid)") << "the PIN's field isn't shown";
  saveProfile({{"addKids", true}, {"pin", ""}});
  EXPECT_EQ(household(), "Anne Léo(kid)");
}

TEST_F(Onboarding, AnAdultsProfileIsNotHadForItsName) {
  addProfilesPages(Pages::get());
  loseTheOnlySource();
  ASSERT_TRUE(
      wait(store.profiles().add({.id = "a", .name = "Anna", .pin = Profile::hashPin("1111")})));
  window.open("sources");
  saveProfile({{"name", "Anna"}});
  ASSERT_TRUE(window.waitFor("An adult's PIN"));
  EXPECT_EQ(store.profiles().current(), nullptr);
  window.press("1 1 1 1");
  EXPECT_TRUE(waitUntil([this] { return store.profiles().currentId() == u"a"; }));
}

TEST_F(Onboarding, TheSixthProfileIsTheLast) {
  for (const QString name : {"A", "B", "C", "D", "E"})
    ASSERT_TRUE(wait(store.profiles().add({.id = name, .name = name})));
  saveProfile({{"name", "Anna"}, {"addKids", true}, {"kidName", "Léo"}, {"pin", "1234"}});
  EXPECT_EQ(household(), "A B C D E Anna");
}

TEST_F(Onboarding, APanelsLinkIsSplitWhenPastedOrOnceItIsWhole) {
  const QString link = "http://127.0.0.1:1/get.php?username=ann&password=secret";
  SourceForm typed, playlist, pasted;
  for (int length = 1; length <= link.size(); ++length) typed.setAddress(link.first(length));
  playlist.setType(SourceForm::M3u);
  playlist.setAddress(link);
  pasted.setAddress(link);
  EXPECT_EQ(typed.property("address"), link);
  EXPECT_EQ(playlist.property("address"), link);
  EXPECT_EQ(pasted.property("address"), "http://127.0.0.1:1");
  EXPECT_EQ(pasted.property("password"), "secret");
  typed.submit();
  EXPECT_EQ(typed.property("password"), "secret");
  EXPECT_TRUE(typed.isBusy());
}

TEST_F(Onboarding, OnlyAnAdultTakesAnotherHouseholdWhereNoSourceIsLeft) {
  addProfilesPages(Pages::get());
  loseTheOnlySource();
  const Profile adult{.id = "a", .name = "Anna", .pin = Profile::hashPin("1111")};
  const Profile child{.id = "k", .name = "Theo", .kids = true};
  ASSERT_TRUE(wait(store.profiles().add(adult)) && wait(store.profiles().add(child)));
  window.open("first_source");
  for (const QString& viewer : {QString(), child.id}) {
    store.profiles().select(viewer);
    ASSERT_TRUE(window.choose("Import a backup"));
    EXPECT_TRUE(window.waitFor("An adult's PIN"));
    EXPECT_FALSE(window.sees("No backup in"));
    window.press("1 1 1 1");
    EXPECT_TRUE(window.waitFor("No backup in"));
    window.press("Back");
  }
  store.profiles().select(adult.id);
  ASSERT_TRUE(window.choose("Import a backup"));
  EXPECT_TRUE(window.waitFor("No backup in"));
}

TEST_F(Onboarding, AThroughputIsJudgedAtEightAndThree) {
  const std::pair<double, QString> cases[] = {
      {8, "High"}, {7.99, "Moderate"}, {3, "Moderate"}, {0, "Low"}, {-1, "Unreachable"}};
  for (const auto& [mbps, word] : cases)
    EXPECT_TRUE(SourceWords::verdict({.apiMs = 0, .mbps = mbps}).startsWith(word)) << mbps;
}

TEST_F(Onboarding, HealthShowsADecline) {
  for (int open = 0; open < 6; ++open) SourceHealth::opened("a", true);
  Clock::set(Clock::now().addDays(10));
  for (int open = 0; open < 3; ++open) SourceHealth::opened("a", open > 0);
  HealthReport report;
  report.setSourceId("a");
  EXPECT_TRUE(report.trend().startsWith("Getting worse: -33 points"));
  EXPECT_EQ(report.bars().last().toMap()["height"], 26);
}

TEST_F(Onboarding, AnImportThatFailsSaysWhy) {
  store.sources().add({.id = "old", .type = SourceType::m3u, .name = "Old"});
  store.sources().add({.id = "new", .type = SourceType::m3u, .name = "New"});
  window.open("sources");
  EXPECT_EQ(window.walk("Up Right OK"),
            "Old > Import favorites & resume points into the active source > Import");
  ASSERT_TRUE(wait(store.flush()));
  const QString file = Paths::data("shared_preferences.json");
  ASSERT_TRUE(QFile::remove(file) && QDir().mkpath(file + "/in the way"));
  store.preferences().setText("unsaved", "change");
  window.press("OK");
  EXPECT_TRUE(window.waitFor("Could not write to the disk"));
}

} // namespace
