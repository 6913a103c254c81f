/*
 * Tests what a backup contains and what importing it does to a device that already has data of its
 * own. The fixture fills one device, signs it in and exports it; the tests search that document or
 * import it into a second device or back into the first. A test that changes settings beforehand
 * has to export again, as the fixture's document is older.
 */
#include "account/backup/backup.h"
#include "account/tests/device.h"

namespace {

const QString stream = u"http://cdn.test/a/7.mkv?auth=of-the-provider"_qs;
const QString guide = u"http://guide.test/xmltv.php?username=someone&password=other"_qs;

// The address is the same whatever the id, so two devices can hold one playlist under different
// ids.
Source playlist(const QString& id) {
  return {.id = id, .type = SourceType::m3u, .url = "http://list.test/all.m3u"};
}

struct BackupTest : CloudTest {
  BackupTest() {
    Store& store = old.store;
    store.sources().add(playlist("there"));
    EXPECT_TRUE(wait(store.profiles().add({.id = "anna", .name = "Anna"})));
    store.profiles().select("anna");
    store.favorites().toggle(film("1"));
    store.history().saveProgress({.id = "7", .url = stream, .positionSeconds = 60});
    EXPECT_TRUE(store.guideAddresses().set("there", guide));
    store.settings().set(setting::subScale, 1.5);
    store.settings().set(setting::uiMode, "light");
    store.settings().set(setting::osPass, "kept-at-home");
    // The sign-in comes before the export, so that traces of the account would be there to find.
    old.signIn();
    document = Backup::exportFrom(store);
  }

  Device old{cloud, "old"};
  Device fresh{cloud, "fresh"};
  Store& store = fresh.store;
  Json document;
};

TEST_F(BackupTest, HoldsNothingOfTheDeviceOrTheAccount) {
  for (const QString& word : {old.store.device().id, u"token-of"_qs, u"@home.test"_qs,
                              u"data_owner"_qs, u"kept-at-home"_qs})
    EXPECT_FALSE(json::dump(document).contains(word)) << word;
}

TEST_F(BackupTest, LandsOnASourceThatIsKnownUnderAnotherIdAndKey) {
  store.sources().add(playlist("here"));
  ASSERT_TRUE(wait(store.profiles().add({.id = "anna", .name = "Mine"})));
  store.profiles().select("anna");
  store.favorites().toggle(film("mine"));
  // The second import must change nothing more: no second source, profile or history entry.
  for (int twice = 0; twice < 2; ++twice) ASSERT_TRUE(Backup::importInto(store, document));

  EXPECT_THAT(idsOf(store.sources().all()), ElementsAre("here"));
  EXPECT_THAT(store.profiles().all(), ElementsAre(testing::Field(&Profile::name, "Mine")));
  // What the device has stands: its favourite, its profile's name and its mode. History, guide
  // address and subtitle scale, which it hadn't set, come from the backup.
  EXPECT_THAT(idsOf(store.favorites().items()), ElementsAre("mine"));
  EXPECT_THAT(store.history().continueWatching(),
              ElementsAre(testing::Field(&WatchEntry::url, stream)));
  EXPECT_EQ(store.guideAddresses().of("here"), guide);
  EXPECT_EQ(store.settings().get(setting::subScale), 1.5);
  EXPECT_EQ(store.settings().get(setting::uiMode), "dark");
}

TEST_F(BackupTest, AnOldOneLeavesAloneWhatItDoesntKnow) {
  const auto value = [](const char* text) { return *json::parse(text); };
  // Setting, as it was when the backup was made, as it is now, and after the import.
  const std::tuple<setting::Key<Json>, const char*, const char*, const char*> cases[] = {
      {setting::ageLimits, R"({"anna": 12})", R"({"anna": 16, "tom": 7})",
       R"({"anna": 12, "tom": 7})"},
      {setting::kidsCategoryOverrides, R"({"tom": {"Family": true}})",
       R"({"tom": {"Drama": false}, "mia": {"Horror": false}})",
       R"({"tom": {"Drama": false, "Family": true}, "mia": {"Horror": false}})"},
      {setting::categoryPrefs, R"({"tv": {"vod": {"h": ["1"], "o": ["3", "2"]}}})",
       R"({"tv": {"vod": {"h": ["2", "1"], "o": ["2", "3", "4"]}}})",
       R"({"tv": {"vod": {"h": ["1", "2"], "o": ["3", "2", "4"]}}})"},
      {setting::channelPrefs, "null", R"({"tv": {"h": {"9": "Nine"}}})",
       R"({"tv": {"h": {"9": "Nine"}}})"}};
  for (const auto& [key, before, now, after] : cases) old.store.settings().set(key, value(before));
  document = Backup::exportFrom(old.store);
  for (const auto& [key, before, now, after] : cases) store.settings().set(key, value(now));
  // The old device didn't set this one, so the import has no value to put in its place.
  store.settings().set(setting::kidsEpisodeLimit, 2);
  ASSERT_TRUE(Backup::importInto(store, document));
  for (const auto& [key, before, now, after] : cases)
    EXPECT_EQ(store.settings().get(key), value(after)) << key.name;
  EXPECT_EQ(store.settings().get(setting::kidsEpisodeLimit), 2);
}

TEST_F(BackupTest, WhatItBringsBackSurvivesTheNextPull) {
  ASSERT_TRUE(wait(old.store.profiles().add({.id = "boris"})));
  Clock::skip(1s);
  ASSERT_TRUE(wait(old.store.profiles().remove("anna")));
  old.store.sources().remove("there");
  // This exchange carries the removals to the cloud. The one after the import would delete both
  // again if what was restored didn't count as newer than its removal.
  old.exchange();
  ASSERT_TRUE(Backup::importInto(old.store, document));
  old.exchange();
  EXPECT_THAT(idsOf(old.store.profiles().all()), ElementsAre("boris", "anna"));
  EXPECT_THAT(idsOf(old.store.sources().all()), ElementsAre("there"));
}

} // namespace
