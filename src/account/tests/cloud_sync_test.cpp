/*
 * Plays out how devices that share one cloud document end up with the same household, and what
 * each may keep or lose on the way. A test changes a store, lets the device pull or push, moves
 * the clock and compares the stores; some tests also rewrite the cloud document to stand for
 * another device's push. The order of the exchanges and the times between them belong to each
 * scenario, since the later change is to win. Further tests cover the document's size limit, the
 * backend, a joining device and settings with many entries.
 */
#include "account/sync/cloud_document.h"
#include "account/tests/device.h"
#include "base/endpoints.h"
#include "peers/peers.h"
#include "store/personal/keys.h"
#include "store/personal/personal_shelf.h"
#include "store/playback_presence.h"
#include "store/storage/stored_json.h"
#include "store/sync/synced_entries.h"
#include "support/secret_search.h"

namespace {

Json parsed(const char* text) { return json::parse(text).value(); }

// The tv has its source and is signed in before a test begins, so a second device that signs in
// receives that source from the cloud.
struct Sync : CloudTest {
  Sync() {
    tv.store.sources().add(panel("one"));
    tv.signIn();
  }
  void pass(Millis span) {
    Clock::advance(span);
    tv.rest();
  }
  // A reference, so that a test can also replace what the cloud holds for this account.
  QByteArray& document() { return cloud.documents[tv.account.cloudKey()]; }

  Device tv{cloud, "tv"};
};

TEST(CloudDocument, HasRoomForWhatWasLeftHalfwayOnEverySource) {
  HouseholdCopy home;
  for (const char* host : {"one", "two", "three"}) {
    const Source source = home.sources.emplaceBack(panel(host));
    QList<WatchEntry> watched;
    // The entry left halfway is the oldest of its source: age 99 gives the time 901, while the
    // finished ones have 902 to 1000. Three sources make 300 entries for 200 places, so a choice
    // by time alone would drop all three halfway ones.
    for (int age = 0; age < 100; ++age)
      watched.append({.id = QString::number(age),
                      .positionSeconds = age < 99 ? 100 : 50,
                      .durationSeconds = 100,
                      .updatedAt = 1000 - age});
    home.write(Keys::history, source, "default", Stored::arrayOf(watched));
  }
  const Json document = cloudDocumentOf(home, {});
  const Json& history = document["history_by_profile"]["default"];
  EXPECT_EQ(history.size(), 200U);
  const auto isHalfway = [](const Json& entry) { return entry["pos"] == 50; };
  EXPECT_EQ(std::ranges::count_if(history, isHalfway), 3);
}

TEST_F(Sync, GathersCloseChangesAndHoldsBackDuringPlayback) {
  // Signing in may have pushed already, so counting starts here.
  cloud.pushes = 0;
  for (const char* id : {"1", "2", "3"}) {
    tv.store.favorites().toggle(film(id));
    pass(5s);
  }
  // The changes fall at 0, 5 and 10 seconds. By second 15 there has been one push for them, and by
  // second 25 a second one has taken the rest.
  EXPECT_EQ(cloud.pushes, 1);
  pass(10s);
  EXPECT_EQ(cloud.pushes, 2);

  PlaybackPresence::get().opened();
  tv.store.history().saveProgress({.id = "watched", .positionSeconds = 60});
  // Five minutes is far longer than the waits above, so it is the open playback that holds the
  // push back. Closing it releases the push without a further change.
  pass(300s);
  EXPECT_EQ(cloud.pushes, 2);
  PlaybackPresence::get().closed();
  settle();
  pass(450ms);
  EXPECT_TRUE(document().contains("watched"));
}

TEST_F(Sync, PushesNothingWithoutAPullAndMakesUpForItAfterTheNext) {
  // What stands in the cloud now can't be read as a document. The device must not push over it, as
  // it can't know what it would destroy.
  const QByteArray good = std::exchange(document(), "<html>");
  pass(30s);
  tv.store.favorites().toggle(film("4711"));
  tv.rest();
  EXPECT_EQ(document(), "<html>");
  document() = good;
  // No further change is made here: the favourite from before has to go out by itself once a pull
  // has succeeded.
  pass(120s);
  EXPECT_TRUE(document().contains("Title 4711"));
}

TEST_F(Sync, ASettingThatChangesDuringAPushIsNotTakenBack) {
  Settings& settings = tv.store.settings();
  // The setting changes while the push with the first value is under way, so the cloud ends up
  // with the older of the two. The pull below brings that value back, and the device must know
  // that its own is newer.
  cloud.meanwhile = [&] { settings.set(setting::osUser, "second"); };
  settings.set(setting::osUser, "first");
  tv.rest();
  ASSERT_TRUE(document().contains("first"));
  ASSERT_TRUE(wait(tv.sync->pull()));
  EXPECT_EQ(settings.get(setting::osUser), "second");
}

TEST_F(Sync, ASettingOutlivesACopyThatAnotherDevicePushedAtTheSameMoment) {
  Device pc(cloud, "pc");
  pc.signIn();
  tv.exchange();
  // This copy is put back after the tv's push, which wipes out the tv's setting in the cloud. From
  // then on only the tv still has the value.
  const QByteArray before = document();
  tv.store.settings().set(setting::osUser, "mine");
  tv.rest();
  ASSERT_TRUE(document().contains("mine"));
  document() = before; // the pc has pulled a moment too early
  pc.exchange();
  // The tv goes first: it has to notice that its pushed value is gone and push it again before the
  // pc can get it.
  for (Device* device : {&tv, &pc}) {
    Clock::skip(4s);
    device->exchange();
    EXPECT_EQ(device->store.settings().get(setting::osUser), "mine");
  }

  // The reverse must hold too: having defended its own value, the tv still has to give way to a
  // later change from elsewhere.
  pc.store.settings().set(setting::osUser, "theirs");
  pc.rest();
  tv.exchange();
  EXPECT_EQ(tv.store.settings().get(setting::osUser), "theirs");
}

TEST_F(Sync, AChangeDuringAMergeIsKept) {
  // The document calls the source x, while the tv has it as one. Address and user tie the two
  // together, and the favourite lands on the tv's source.
  document() = R"({"sources": [{"id": "x", "url": "http://one.test", "user": "member"}],
                   "favorites_by_source": {"x": {"default": [)" +
               json::bytes(film("theirs").toStored()) + "]}}}";
  PlaybackPresence::get().opened();
  // Each turn of the event loop brings a favourite, at first; one falls into the merge.
  std::function<void(int)> add = [&](int left) {
    tv.store.favorites().toggle(film(QString::number(left)));
    // The queued calls refer to add itself, so it has to outlive them. The settle below runs them
    // out before the function ends.
    if (left > 1) later([&add, left] { add(left - 1); });
  };
  cloud.meanwhile = [&] { add(4); };
  ASSERT_TRUE(wait(tv.sync->pull()));
  settle();
  // Four favourites are added one after the other, starting with 4, and one comes from the cloud.
  // A merge that wrote back what it had read at its start would lose those added in between.
  EXPECT_THAT(idsOf(tv.store.favorites().items()), ElementsAre("1", "2", "3", "4", "theirs"));
}

TEST_F(Sync, RubbishOfEveryShapeCostsNothing) {
  tv.store.favorites().toggle(film("1"));
  tv.store.history().saveProgress({.id = "2", .positionSeconds = 60});
  ASSERT_TRUE(wait(tv.store.lists().create("Sunday", {})));
  tv.exchange();
  const Json good = *json::parse(document());
  for (const char* rubbish : {"7", "\"x\"", "[7, [], null]", R"({"default": 7, "one": [{}]})"}) {
    Json bad = good;
    // Every top-level member gets the same wrong shape, in turn a number, a string, an array and
    // an object with unfit entries. The pull still has to succeed, and the next exchange has to
    // restore the household's data in the cloud from the device.
    for (Json& member : bad) member = parsed(rubbish);
    document() = json::bytes(bad);
    EXPECT_TRUE(wait(tv.sync->pull())) << rubbish;
    tv.exchange();
    for (const char* member : {"favorites", "history", "lists", "sources", "settings"})
      EXPECT_EQ(json::at(*json::parse(document()), member), good[member]) << rubbish;
  }
}

TEST_F(Sync, OfTwoListedTitlesOfOneIdTheOneThatIsRemovedGoes) {
  const QString list = MediaList::sharedId;
  // Two films with one id, each put on the shared list by another device. The second toggle on the
  // tv removes Nikita; a removal noted by id alone would take Hart's War along on both devices.
  const MediaItem nikita{.id = "413", .name = "Nikita"}, war{.id = "413", .name = "Hart's War"};
  ASSERT_TRUE(wait(tv.store.lists().toggle(list, nikita)));
  tv.exchange();
  Device pc(cloud, "pc");
  pc.signIn();
  ASSERT_TRUE(wait(pc.store.lists().toggle(list, war)));
  pc.exchange();
  tv.exchange();
  ASSERT_TRUE(wait(tv.store.lists().toggle(list, nikita)));
  tv.exchange();
  pc.exchange();
  for (Store* store : {&tv.store, &pc.store})
    EXPECT_THAT(store->lists().homeItems(),
                ElementsAre(testing::Field(&MediaItem::name, war.name)));
}

// Two logins share the host, and both have an entry with the id 7. The one at 20 seconds has to
// arrive at the neighbour's source, which the pc knows as here, and the one at 10 seconds, which
// has no address, at the source one.
TEST_F(Sync, HistoryAndOffersFindTheirSourceAlsoOnASharedHostAndWithoutAnAddress) {
  tv.store.history().saveProgress({.id = "7", .positionSeconds = 10});
  tv.store.sources().add(panel("one", "second", "neighbour"));
  const QString url = "http://one.test/movie/neighbour/pass-of-one/7.mkv";
  tv.store.history().saveProgress({.id = "7", .url = url, .positionSeconds = 20});
  tv.store.history().saveUpNext({.id = "9_1", .kind = MediaKind::series}, "second", false);
  tv.exchange();

  Device pc(cloud, "pc");
  pc.store.sources().add(panel("one", "here", "neighbour"));
  // A second later than the tv's offer, so for this series 9_2 has to replace 9_1, first on the pc
  // and at the end on the tv as well.
  Clock::skip(1s);
  pc.store.history().saveUpNext({.id = "9_2", .kind = MediaKind::series}, "here", false);
  pc.signIn();
  ASSERT_THAT(idsOf(pc.store.history().continueWatching("here")), ElementsAre("9_2", "7"));
  EXPECT_EQ(pc.store.history().entries("here").first().url, url);
  EXPECT_EQ(pc.store.history().entries("one").value(0).positionSeconds, 10);
  // The search looks at what has been stored, so the writes have to be finished first. The
  // password is part of the address compared above, which makes sure that it was there to be
  // found.
  ASSERT_TRUE(wait(pc.store.flush()));
  EXPECT_THAT(findSecrets({"pass-of-one", "token-of-anna"}), IsEmpty());

  tv.exchange();
  EXPECT_THAT(idsOf(tv.store.history().upNextOffers("second")), ElementsAre("9_2"));
}

TEST_F(Sync, AnAccountThatWasEnteredTwiceOutlivesItsFirstEntry) {
  // The same login under a second id. Removing the first entry leaves a deletion behind, which
  // must not hit the second one when the exchange brings it back.
  tv.store.sources().add(panel("one", "again"));
  tv.store.sources().remove("one");
  tv.exchange();
  EXPECT_THAT(idsOf(tv.store.sources().all()), ElementsAre("again"));
}

TEST_F(Sync, ANewPasswordReachesTheOtherDevicesAndIsNotTakenBack) {
  Device pc(cloud, "pc");
  pc.signIn();
  Clock::skip(1min);
  Source renewed = panel("one");
  renewed.pass = "renewed";
  tv.store.sources().add(renewed);
  tv.exchange();
  // The pc, which still has the old password, goes first, and then the tv. Neither may end up with
  // the old one, whichever way the two copies meet.
  for (Device* device : {&pc, &tv}) {
    Clock::skip(4s);
    device->exchange();
    EXPECT_EQ(device->store.sources().current()->pass, "renewed");
  }
}

// Both devices share the test's clock, so it is set ten minutes ahead while the pc makes its
// changes and back again before the exchange. The tv's changes then bear earlier times than the
// pc's although they are made later. They have to win all the same, because the tv had already
// received what it changes.
TEST_F(Sync, TheLastChangeWinsAlsoOnADeviceWhoseClockIsBehind) {
  Device pc(cloud, "pc");
  pc.signIn();
  const auto exchange = [&] {
    // The pc brings its changes, the tv takes them and adds its own, and the pc fetches those.
    for (Device* device : {&pc, &tv, &pc}) {
      Clock::skip(4s);
      device->exchange();
    }
  };
  const auto episode = [](const char* id) {
    return WatchEntry{.id = id, .kind = MediaKind::series};
  };
  const QDateTime now = Clock::now();
  Clock::set(now.addSecs(600)); // as the pc sees it
  Store& ahead = pc.store;
  for (const char* id : {"anna", "boris"})
    ASSERT_TRUE(wait(ahead.profiles().add({.id = id, .name = id})));
  ahead.profiles().select("anna");
  for (const char* id : {"1", "2"}) ahead.history().saveProgress({.id = id, .positionSeconds = 50});
  ahead.history().saveUpNext(episode("9_1"), "one", false);
  const QString list = wait(ahead.lists().create("List", {}))->id;
  ASSERT_TRUE(wait(ahead.lists().rename(list, "Renamed")));
  ahead.sources().add(panel("one"));
  Clock::set(now);
  // Without this exchange the tv wouldn't know the pc's entries, and its changes couldn't count as
  // made after them.
  exchange();

  Store& behind = tv.store;
  behind.profiles().select("anna");
  // From here on the tv changes each thing the pc has made: a lower position, two removals from
  // the history, a new list name, a renamed and a removed profile, and another password.
  behind.history().saveProgress({.id = "1", .positionSeconds = 20});
  behind.history().remove("2", MediaKind::vod);
  behind.history().remove("9_1", MediaKind::series);
  ASSERT_TRUE(wait(behind.lists().rename(list, "Sunday")));
  ASSERT_TRUE(wait(behind.profiles().update({.id = "anna", .name = "Anna"})));
  ASSERT_TRUE(wait(behind.profiles().remove("boris")));
  Source renewed = panel("one");
  renewed.pass = "renewed";
  behind.sources().add(renewed);
  exchange();
  for (Store* store : {&ahead, &behind}) {
    EXPECT_THAT(idsOf(store->history().continueWatching()), ElementsAre("1"));
    EXPECT_EQ(store->history().resumeFor("1")->positionSeconds, 20);
    EXPECT_EQ(store->lists().all().last().name, "Sunday");
    EXPECT_THAT(store->profiles().all(), ElementsAre(testing::Field(&Profile::name, "Anna")));
    EXPECT_EQ(store->sources().current()->pass, "renewed");
  }

  Clock::set(now.addSecs(600));
  // The opposite order for a removal: it bears a time ten minutes ahead, and progress saved on the
  // tv after it must still bring the entry back on the pc.
  ahead.history().remove("1", MediaKind::vod);
  Clock::set(now);
  exchange();
  behind.history().saveProgress({.id = "1", .positionSeconds = 30});
  exchange();
  EXPECT_TRUE(ahead.history().resumeFor("1"));
}

TEST_F(Sync, AnothersLaterChangeHoldsOnADeviceWhoseClockWasPutBack) {
  Device pc(cloud, "pc");
  pc.signIn();
  const QDateTime now = Clock::now();
  // The limit of 16 is noted with a time one hour ahead, and then the clock goes back. The pc's 7
  // follows within seconds of the true time and so looks almost an hour older than the value it
  // replaces.
  Clock::set(now.addSecs(3600));
  tv.store.parental().setAgeLimit("tom", 16);
  tv.exchange();
  Clock::set(now);
  tv.exchange();
  Clock::skip(4s);
  pc.exchange();
  pc.store.parental().setAgeLimit("tom", 7);
  for (Device* device : {&pc, &tv, &pc}) {
    Clock::skip(4s);
    device->exchange();
  }
  EXPECT_EQ(tv.store.parental().ageLimit("tom"), 7);
  EXPECT_EQ(pc.store.parental().ageLimit("tom"), 7);
}

TEST_F(Sync, AChildStaysAChildWhenAnotherDeviceChangesItsPicture) {
  ASSERT_TRUE(wait(tv.store.profiles().add({.id = "tom", .name = "Tom"})));
  tv.exchange();
  Device pc(cloud, "pc");
  pc.signIn();
  // Each edit starts from the profile as the device has it at that moment and changes a single
  // field. No exchange is asked for between the two, so the pc may write back a profile in which
  // kids is still false; merging whole profiles by time would then lose the tv's change.
  const auto edit = [](Device& device, auto change) {
    Clock::skip(4s);
    Profile tom = *device.store.profiles().byId("tom");
    change(tom);
    ASSERT_TRUE(wait(device.store.profiles().update(tom)));
    device.rest();
  };
  edit(tv, [](Profile& tom) { tom.kids = true; });
  edit(pc, [](Profile& tom) { tom.avatar = "koda"; });
  Clock::skip(4s);
  tv.exchange();
  for (Device* device : {&tv, &pc}) {
    const Profile& tom = *device->store.profiles().byId("tom");
    EXPECT_TRUE(tom.kids);
    EXPECT_EQ(tom.avatar, "koda");
  }
}

TEST_F(Sync, WhatIsMarkedAsSeenIsSeenEverywhere) {
  Device pc(cloud, "pc");
  tv.store.history().saveProgress({.id = "1", .positionSeconds = 50, .durationSeconds = 100});
  tv.exchange();
  pc.signIn();
  // The pc got the half-watched film at sign-in. Marking it as seen has to end its place among the
  // titles to continue, on the tv too, where the progress was made.
  pc.store.history().markSeen({{.kind = MediaKind::vod, .id = "1"}}, true);
  for (Device* device : {&pc, &tv}) {
    Clock::skip(4s);
    device->exchange();
    EXPECT_THAT(device->store.history().continueWatching(), IsEmpty());
  }
}

/// One has the provider's new list, or an earlier version of the program that goes by ids alone.
TEST_F(Sync, TitlesOfOneIdDontTakeEachOthersPlace) {
  Device pc(cloud, "pc");
  pc.signIn();
  const auto watch = [](Device& device, const QString& title, int second) {
    device.store.favorites().toggle({.kind = MediaKind::vod, .id = "1", .name = title});
    device.store.history().saveProgress({.id = "1", .title = title, .positionSeconds = second});
  };
  watch(tv, "Batman", 40);
  watch(pc, "Amen", 90);
  // Two rounds, so that both devices also get to merge what the other made of their first push.
  for (int round = 0; round < 2; ++round)
    for (Device* device : {&tv, &pc}) {
      Clock::skip(4s);
      device->exchange();
    }
  for (Device* device : {&tv, &pc}) {
    QStringList kept;
    // Reads the stored shelf of the profile directly, to see both entries with their own
    // positions.
    for (const WatchEntry& entry :
         PersonalShelf(device->store.preferences(), *device->store.sources().current(),
                       device->store.profiles().currentId())
             .history())
      kept << entry.title + u' ' + QString::number(entry.positionSeconds);
    EXPECT_THAT(kept, UnorderedElementsAre("Batman 40", "Amen 90"));
  }
}

/// After a night with new ids, under which "Amen" has the one that "Batman" had.
struct NewIds : Sync {
  static MediaItem titled(const QString& id, const QString& name,
                          MediaKind kind = MediaKind::live) {
    return {.kind = kind, .id = id, .name = name};
  }
  // In the first round the tv goes before it can know the pc's part; the second one lets both see
  // the result.
  void exchange() {
    for (int round = 0; round < 2; ++round)
      for (Device* device : {&tv, &pc}) {
        Clock::skip(4s);
        device->exchange();
      }
  }
  // What had the id 1 has 38 today. A Batman kept under 1 then shows as 38, while 1 is free for
  // another title.
  void learn(Device& device, MediaKind kind = MediaKind::live) {
    device.store.titleIds().learn("one", kind, {{"1", "38"}});
  }
  /// By their ids of today.
  static QStringList hearts(Device& device) {
    QStringList hearts;
    for (const MediaItem& title : device.store.favorites().items())
      hearts << title.id + u' ' + title.name;
    return hearts;
  }

  // Both ids are those of today, as a device with the new list would give them.
  const MediaItem batman = titled("38", "Batman"), amen = titled("1", "Amen");
  Device pc{cloud, "pc"};
};

TEST_F(NewIds, WhatAnotherDeviceHasStoredKeepsItsId) {
  // The tv still keeps something under the old id and translates it, while the pc is told nothing
  // of new ids and uses 38 from the start.
  tv.store.channels().noteRecent(titled("1", "Batman"));
  for (const MediaKind kind : {MediaKind::live, MediaKind::vod, MediaKind::series}) learn(tv, kind);
  pc.signIn();
  pc.store.favorites().toggle(batman);
  pc.store.history().saveProgress({.id = "38", .title = "Batman", .positionSeconds = 60});
  pc.store.history().markSeen({titled("38", "Dark", MediaKind::series)}, true);
  exchange();
  // New entries make the tv push its own copy, with the pc's titles in it. Its old id 1 must not
  // reach the pc in place of 38.
  tv.store.favorites().toggle(titled("7", "Heat", MediaKind::vod));
  tv.store.history().saveProgress({.id = "7", .title = "Heat", .positionSeconds = 60});
  tv.store.history().markSeen({titled("7", "Lost", MediaKind::series)}, true);
  exchange();
  EXPECT_THAT(hearts(pc), UnorderedElementsAre("38 Batman", "7 Heat"));
  EXPECT_THAT(idsOf(pc.store.history().entries()), UnorderedElementsAre("38", "7"));
  EXPECT_EQ(pc.store.history().seenIds(MediaKind::series), (QSet<QString>{"38", "7"}));
}

TEST_F(NewIds, AFilmIsSetApartWithItsVersion) {
  pc.signIn();
  const auto watch = [](Device& device, const QString& id, const QString& title) {
    device.store.history().saveProgress(
        {.id = id, .title = title, .positionSeconds = 60, .versionId = "2"});
  };
  watch(tv, "1", "Batman");
  // On the tv the stored version 2 now means 39, which is right for Batman. The pc's Amen has a
  // version that is 2 today, so the tv has to set it apart, or it would be read as 39 too.
  tv.store.titleIds().learn("one", MediaKind::vod, {{"1", "38"}, {"2", "39"}});
  watch(pc, "3", "Amen");
  exchange();
  QStringList versions;
  for (const WatchEntry& entry : tv.store.history().entries())
    versions << entry.title + u' ' + entry.versionId;
  EXPECT_THAT(versions, UnorderedElementsAre("Batman 39", "Amen 2"));
}

TEST_F(NewIds, AHeartThatIsTakenAwayStaysAway) {
  tv.store.favorites().toggle(titled("1", "Batman"));
  tv.store.channels().noteRecent(titled("5", "Amen"));
  pc.signIn();
  for (Device* device : {&tv, &pc}) learn(*device);
  // On the tv the ids now cross: what it stored as 5 is Amen, today's 1, and what it stored as 1
  // is Batman, today's 38.
  tv.store.titleIds().learn("one", MediaKind::live, {{"5", "1"}});
  // The pc gives the heart in both rounds; first the tv takes it away, then the pc. The second
  // round also shows that the earlier removal doesn't block a heart given later.
  for (Device* device : {&tv, &pc}) {
    pc.store.favorites().toggle(amen);
    exchange();
    EXPECT_THAT(hearts(*device), UnorderedElementsAre("1 Amen", "38 Batman"));
    device->store.favorites().toggle(amen);
    exchange();
    for (Device* each : {&tv, &pc}) EXPECT_THAT(hearts(*each), ElementsAre("38 Batman"));
  }
}

TEST_F(NewIds, AHeartThatIsGivenAgainElsewhereComesBack) {
  pc.signIn();
  // Given and taken away again, which leaves a removal that the next exchange takes to the cloud.
  // The heart given on the pc four seconds later has to outweigh it.
  for (int times = 0; times < 2; ++times) tv.store.favorites().toggle(amen);
  tv.exchange();
  Clock::skip(4s);
  pc.store.favorites().toggle(amen);
  exchange();
  for (Device* device : {&tv, &pc}) EXPECT_THAT(hearts(*device), ElementsAre("1 Amen"));
}

TEST_F(NewIds, WhatIsNoLongerSeenStaysSo) {
  const MediaItem dark = titled("1", "Dark", MediaKind::series);
  // On the tv another series occupies the stored id 1, so the mark for Dark has to be kept apart
  // there. Taking the mark away must reach it from either device.
  tv.store.favorites().toggle(titled("1", "Batman", MediaKind::series));
  pc.signIn();
  learn(tv, MediaKind::series);
  for (Device* device : {&tv, &pc}) {
    pc.store.history().markSeen({dark}, true);
    exchange();
    EXPECT_THAT(device->store.history().seenIds(MediaKind::series), ElementsAre("1"));
    device->store.history().markSeen({dark}, false);
    exchange();
    for (Device* each : {&tv, &pc})
      EXPECT_THAT(each->store.history().seenIds(MediaKind::series), IsEmpty());
  }
}

TEST_F(NewIds, AHeartIsTakenFromItsTitleAloneWhereDevicesKeepItUnderDifferentIds) {
  // A group of channels stays on its device, so only the tv has Batman under the old 1. It has to
  // keep the pc's Amen under a different id, while the pc keeps it under 1 itself, and a removal
  // on one side has to find the heart on the other.
  tv.store.channels().toggleInGroup(tv.store.channels().createGroup("Evening").id,
                                    titled("1", "Batman"));
  learn(tv);
  pc.signIn();
  for (Device* device : {&tv, &pc}) {
    pc.store.favorites().toggle(amen);
    exchange();
    EXPECT_THAT(hearts(tv), ElementsAre("1 Amen"));
    device->store.favorites().toggle(amen);
    exchange();
    for (Device* each : {&tv, &pc}) EXPECT_THAT(hearts(*each), IsEmpty());
  }
}

TEST_F(Sync, WhatTwoDevicesHaveSeenAddsUpAndIsForgottenOnBoth) {
  Device pc(cloud, "pc");
  pc.signIn();
  const auto exchange = [&] {
    // A push that is still under way may replace the first exchange, which only the next one mends.
    pc.rest();
    for (Device* device : {&tv, &pc, &tv}) {
      Clock::skip(4s);
      device->exchange();
    }
  };
  // Both stores have to agree on the finished episodes and on the total seconds in the diary.
  const auto isKnown = [&](const QSet<QString>& ids, int seconds) {
    for (Store* store : {&tv.store, &pc.store}) {
      EXPECT_EQ(store->history().finishedIds(MediaKind::series), ids);
      int sum = 0;
      for (const DiaryEntry& entry : store->diary().entries()) sum += int(entry.seconds);
      EXPECT_EQ(sum, seconds);
    }
  };
  const WatchEntry episode{.id = "9_1", .kind = MediaKind::series, .title = "Dark — S1E1"};
  tv.store.history().saveProgress(episode, {}, 60);
  tv.store.history().markSeen(
      {{.kind = MediaKind::series, .id = "9_2"}, {.kind = MediaKind::series, .id = "9_3"}}, true);
  pc.store.history().saveProgress(episode, {}, 200);
  pc.store.history().markSeen({{.kind = MediaKind::series, .id = "9_4"}}, true);
  exchange();
  // The marks of both devices are united, and the seconds for the same episode add up: 60 from the
  // tv and 200 from the pc.
  isKnown({"9_2", "9_3", "9_4"}, 260);

  pc.store.history().markSeen({{.kind = MediaKind::series, .id = "9_2"}}, false);
  // Forgetting on the tv covers the pc's 200 seconds as well. Only the 30 that follow may remain,
  // and they must not be swallowed by the removal just before them.
  tv.store.diary().forget(episode);
  tv.store.history().saveProgress(episode, {}, 30);
  exchange();
  isKnown({"9_3", "9_4"}, 30);

  pc.store.history().clear();
  exchange();
  isKnown({}, 0);
  // Progress after the clearing has to be later than it, or it would count as cleared too.
  Clock::skip(1s);
  tv.store.history().saveProgress(episode, {}, 5);
  exchange();
  isKnown({}, 5);
}

TEST_F(Sync, ClearingOneLoginLeavesWhatWasSeenWithItsNeighbour) {
  WatchHistory& history = tv.store.history();
  tv.store.sources().add(panel("one", "second", "neighbour"));
  const auto watch = [&](const QString& source, const QString& id) {
    tv.store.sources().select(source);
    history.markSeen({{.kind = MediaKind::series, .id = id}}, true);
    history.saveProgress({.id = id, .kind = MediaKind::series, .title = id}, {}, 60);
  };
  // The source one comes last and so stays selected. The clearing below applies to it, and the
  // neighbour on the same host has to keep its mark and its diary entry.
  watch("second", "8_1");
  watch("one", "9_1");
  tv.exchange();
  Device pc(cloud, "pc");
  pc.signIn();
  history.clear();
  for (Device* device : {&tv, &pc}) {
    Clock::skip(4s);
    device->exchange();
    WatchHistory& here = device->store.history();
    EXPECT_THAT(here.seenIds(MediaKind::series, "one"), IsEmpty());
    EXPECT_THAT(here.seenIds(MediaKind::series, "second"), UnorderedElementsAre("8_1"));
    EXPECT_EQ(device->store.diary().entries().size(), 1);
  }
}

TEST_F(Sync, WhatOneLoginRemovesStaysWithItsNeighbour) {
  tv.store.sources().add(panel("one", "second", "neighbour"));
  for (const char* source : {"one", "second"}) {
    tv.store.sources().select(source);
    for (const char* id : {"8", "9"}) {
      // The title 9 is kept by both logins and 8 by the first alone. The first then removes both,
      // which has to spare the neighbour's 9.
      if (*id == '8' && tv.store.sources().currentId() == u"second") continue;
      tv.store.favorites().toggle(film(id));
      tv.store.history().saveProgress({.id = id, .positionSeconds = 60});
    }
  }
  tv.exchange();
  Device pc(cloud, "pc");
  pc.signIn();

  tv.store.sources().select("one");
  for (const char* id : {"8", "9"}) {
    tv.store.favorites().toggle(film(id));
    tv.store.history().remove(id, MediaKind::vod);
  }
  // No other login on this host keeps 8, so its removal can also be noted by host without harm to
  // a neighbour.
  EXPECT_TRUE(tv.store.tombstones().isDeleted(u"h|one.test|default|vod|8"_qs))
      << "earlier versions know the host only";
  for (Device* device : {&tv, &pc}) {
    Clock::skip(4s);
    device->exchange();
    device->store.sources().select("one");
    EXPECT_THAT(device->store.favorites().items(), IsEmpty());
    EXPECT_THAT(device->store.history().entries(), IsEmpty());
    device->store.sources().select("second");
    EXPECT_THAT(idsOf(device->store.favorites().items()), ElementsAre("9"));
    EXPECT_THAT(idsOf(device->store.history().entries()), ElementsAre("9"));
  }
}

TEST_F(Sync, WhatAnOlderDevicesCopyLacksIsPushedAgain) {
  Device pc(cloud, "pc");
  pc.signIn();
  const auto mark = [](Device& device, const QString& id) {
    device.store.history().markSeen({{.kind = MediaKind::series, .id = id}}, true);
    device.store.history().saveProgress({.id = id, .kind = MediaKind::series, .title = id}, {}, 60);
    Clock::skip(4s);
    device.exchange();
  };
  mark(tv, "9_1");
  mark(pc, "9_2");
  Json older = parsed(document());
  // Leaves a document such as a device would push that doesn't know these two members. The others
  // have to put back what they hold, so that a fresh device receives both marks and both diary
  // entries.
  older.erase("seen_by_source");
  older.erase("diary_by_profile");
  document() = json::bytes(older);
  for (Device* device : {&tv, &pc}) { // the first doesn't know all that the second has
    Clock::skip(1min);
    ASSERT_TRUE(wait(device->sync->pull()));
    device->rest();
  }
  Device fresh(cloud, "fresh");
  fresh.signIn();
  EXPECT_THAT(fresh.store.history().seenIds(MediaKind::series), UnorderedElementsAre("9_1", "9_2"));
  EXPECT_EQ(fresh.store.diary().entries().size(), 2);
  // With everything restored, further pulls must cause no push, or the devices would keep
  // answering one another.
  const int pushes = cloud.pushes;
  Clock::skip(1min);
  for (Device* device : {&tv, &pc, &fresh}) {
    ASSERT_TRUE(wait(device->sync->pull()));
    device->rest();
  }
  EXPECT_EQ(cloud.pushes, pushes) << "all have the same";
}

TEST_F(Sync, ReadsTheDocumentOfAnOlderVersion) {
  // Here history and favourites are flat lists that name no source. Entry 8 finds its source
  // through its address, although the host is in capitals and gives the default port. Entry 9
  // belongs to a host without a source here and is left out.
  document() = R"({"sources": [{"id": "x", "url": "http://one.test", "user": "member"}],
                   "history": [{"itemId": "8", "url": "http://ONE.test:80/8.mkv"},
                               {"itemId": "9", "url": "http://elsewhere.test/9.mkv"}],
                   "favorites": [)" +
               json::bytes(film("5").toStored()) + "]}";
  ASSERT_TRUE(wait(tv.sync->pull()));
  EXPECT_THAT(idsOf(tv.store.favorites().items()), ElementsAre("5"));
  EXPECT_THAT(idsOf(tv.store.history().entries()), ElementsAre("8"));
}

TEST(BackendCloud, ADocumentComesBackAsItWasPushed) {
  Peers peers;
  Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
  const CloudSync::Cloud cloud = backendCloud();
  // An account with nothing stored yields an empty object, which counts as a successful pull.
  EXPECT_EQ(wait(cloud.pull("tacct_1")).valueOr({}), Json::object());
  const Json document = {{"z", std::string(100'000, 'x')}, {"a", 1}};
  EXPECT_TRUE(wait(cloud.push("tacct_1", document)));
  EXPECT_EQ(wait(cloud.pull("tacct_1")).valueOr({}), document);

  // With a wrong token both calls have to fail. An empty object would look like a new account, and
  // the device might push over what is there.
  Endpoints::set({.backend = peers.backendAddress(), .token = "wrong"});
  EXPECT_FALSE(wait(cloud.pull("tacct_1")));
  EXPECT_FALSE(wait(cloud.push("tacct_1", document)));
}

TEST(Household, ANewDeviceLiftsNoneOfItsLimitsAndBringsItsOwn) {
  // Setting, of the household, of the device that joins it, and of both afterwards.
  const std::tuple<const char*, const char*, const char*, const char*> cases[] = {
      {"ask_profile", "true", "false", "true"},
      {"kids_curfew", "20", "22", "20"},
      {"kids_daily_minutes", "60", "0", "60"},
      {"kids_episode_limit", "0", "3", "3"},
      {"age_limits_v1", R"({"tom": 7})", R"({"tom": 16, "mia": 10})", R"({"tom": 7, "mia": 10})"},
      {"os_lang", R"("fr")", R"("de")", R"("fr")"},
      {"os_user", "null", R"("anna")", R"("anna")"}};
  Clock::freeze();
  MemoryCloud cloud;
  Device tv(cloud, "tv");
  // An optional, so that the device can be built anew under the same name, as after a restart.
  std::optional<Device> pc(std::in_place, cloud, "pc");
  for (const auto& [key, household, own, together] : cases) {
    tv.store.settings().set(key, parsed(household));
    pc->store.settings().set(key, parsed("1")); // and changes its mind
    pc->store.settings().set(key, parsed(own));
  }
  tv.signIn();
  // The sign-in can't reach the cloud, so joining the household is still to be done when the
  // device starts again. It must not take its own values for later changes then.
  cloud.isDown = true;
  pc->signIn();
  cloud.isDown = false;
  pc.emplace(cloud, "pc").exchange();
  Clock::skip(4s);
  tv.exchange();
  for (Store* store : {&tv.store, &pc->store})
    for (const auto& [key, household, own, together] : cases)
      EXPECT_EQ(store->settings().value(key), parsed(together)) << key;

  // Once the device belongs to the household, lifting a limit is an ordinary change and has to
  // reach the tv.
  pc->store.settings().set(setting::kidsDailyMinutes, 0);
  Clock::skip(4s);
  pc->exchange();
  Clock::skip(4s);
  tv.exchange();
  EXPECT_EQ(tv.store.settings().get(setting::kidsDailyMinutes), 0);
}

/// A setting that holds an entry for each of many things, and what two devices make of it.
struct SharedSetting {
  const char* key;
  const char* before;
  const char* byOne;
  const char* byOther;
  const char* together;
};

struct SharedSettings : CloudTest, testing::WithParamInterface<SharedSetting> {};

TEST_P(SharedSettings, TwoDevicesThatChangeDifferentEntriesBothKeepTheirChange) {
  const auto& [key, before, byOne, byOther, together] = GetParam();
  Device one(cloud, "one");
  Device other(cloud, "other");
  one.store.settings().set(key, parsed(before));
  // This order hands the first device's value to the other one, so both start from the same state.
  one.signIn();
  other.signIn();
  ASSERT_EQ(other.store.settings().value(key), parsed(before));

  // Each device changes the setting without an exchange in between, so the second one works from
  // the old state. It has to merge the first change as it pushes, because it is checked at the end
  // without pulling again.
  for (const auto& [device, changed] : {std::pair(&one, byOne), std::pair(&other, byOther)}) {
    Clock::skip(4s);
    device->store.settings().set(key, parsed(changed));
    device->rest();
  }
  Clock::skip(4s);
  one.exchange();
  EXPECT_EQ(one.store.settings().value(key), parsed(together));
  EXPECT_EQ(other.store.settings().value(key), parsed(together));
}

// Each row gives the common start, the value set by either device and the result. An entry that
// one device drops stays gone: tom's 30 minutes vanish although the other still lists them. Hidden
// categories start as 1, 2; one device makes them 2, 5 and the other adds 6, which gives 2, 5, 6.
// The order comes from the device that changed it. The followed sports are a list inside a string
// and are merged by id: 2 is added, 1 replaced by 3, so 2 and 3 remain.
INSTANTIATE_TEST_SUITE_P(
    Entries, SharedSettings,
    testing::Values(SharedSetting{"age_limits_v1", R"({"ana": 12})", R"({"ana": 12, "tom": 7})",
                                  R"({"ana": 14})", R"({"ana": 14, "tom": 7})"},
                    SharedSetting{"kids_limits_v1", R"({"tom": 30, "ana": 60})", R"({"ana": 60})",
                                  R"({"tom": 30, "ana": 90})", R"({"ana": 90})"},
                    SharedSetting{"kids_cat_over_v1", "{}", R"({"tom": {"FR/~Films": true}})",
                                  R"({"tom": {"Drama": false}})",
                                  R"({"tom": {"FR/~Films": true, "Drama": false}})"},
                    SharedSetting{"cat_prefs_v1",
                                  R"({"tv": {"vod": {"h": ["1", "2"], "o": ["3", "4"]}}})",
                                  R"({"tv": {"vod": {"h": ["2", "5"], "o": ["4", "3"]}}})",
                                  R"({"tv": {"vod": {"h": ["1", "2", "6"], "n": {"7": "Mine"},
                                         "o": ["3", "4"]}}})",
                                  R"({"tv": {"vod": {"h": ["2", "5", "6"], "o": ["4", "3"],
                                         "n": {"7": "Mine"}}}})"},
                    SharedSetting{"chan_prefs_v1", R"({"tv": {"h": {"1": "One"}}})", "{}",
                                  R"({"tv": {"h": {"1": "One", "2": "Two"}}})",
                                  R"({"tv": {"h": {"2": "Two"}}})"},
                    SharedSetting{"sports_followed", R"("[{\"id\":\"1\"}]")",
                                  R"("[{\"id\":\"1\"},{\"id\":\"2\"}]")", R"("[{\"id\":\"3\"}]")",
                                  R"("[{\"id\":\"2\"},{\"id\":\"3\"}]")"}),
    [](const auto& row) { return std::string(row.param.key); });

// The noted changes name source and kind. For a/vod the local 5 wins, while a/live keeps the
// cloud's 2. The change to b/vod has no local value any more, so it is a removal and b disappears.
// The local 0 for c/vod isn't noted as a change, so the cloud's 4 holds, and d/live is added with
// 6.
TEST(SyncedEntries, ChangesThatAnEarlierVersionNotedBySourceAndKindAreKept) {
  const Json cloud = parsed(R"({"a": {"vod": 1, "live": 2}, "b": {"vod": 3}, "c": {"vod": 4}})");
  const Json local = parsed(R"({"a": {"vod": 5}, "c": {"vod": 0}, "d": {"live": 6}})");
  EXPECT_EQ(SyncedEntries::merged("cat_prefs_v1", cloud, local, {"a/vod", "b/vod", "d/live"}),
            parsed(R"({"a": {"vod": 5, "live": 2}, "c": {"vod": 4}, "d": {"live": 6}})"));
}

} // namespace
