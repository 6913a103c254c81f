#include "catalog/catalog.h"
#include "catalog/kept_ids.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"

namespace {

/// "1:A 2:B" are British, "2:B:de" is German.
QList<MediaItem> channelsIn(const QString& list) {
  QList<MediaItem> channels;
  for (const QString& each : list.split(u' '))
    channels << MediaItem{.kind = MediaKind::live,
                          .id = each.section(u':', 0, 0),
                          .name = each.section(u':', 1, 1),
                          .categoryId = each.count(u':') > 1 ? each.section(u':', 2) : u"uk"_qs};
  return channels;
}

struct KeptChannels : testing::Test {
  KeptChannels() { wait(Store::get().init()); }

  /// The favourites' ids, on a day with this list.
  static QString idsAmong(const QString& listed) {
    Store& store = Store::get();
    wait(KeptIds::followChannels(*store.sources().current(), channelsIn(listed), true));
    QStringList ids;
    for (const MediaItem& channel : store.favorites().items()) ids << channel.id;
    return ids.join(u' ');
  }
};

TEST_F(KeptChannels, GoByTheirNamesAndNamesakesByTheirPlaces) {
  Store& store = Store::get();
  store.sources().add({.id = "panel", .url = "http://panel.test"});
  for (const MediaItem& channel : channelsIn("4:Two 3:Two 2:B 1:A"))
    store.favorites().toggle(channel);

  const std::tuple<const char*, const char*, const char*> days[] = {
      {"an ordinary one", "1:A 2:B 3:Two 4:Two", "1 2 3 4"},
      {"neighbours' ids", "2:A 3:B 4:Two 5:Two", "2 3 4 5"},
      {"half a list", "2:A 4:Two", "2 3 4 5"},
      {"other names", "2:A_HD 3:Bee 4:Two 5:Two 6:A 7:B:de", "2 3 4 5"},
      {"another place for one", "8:A_HD 2:X 3:Bee 4:Two 5:Two", "8 3 4 5"},
      {"a new list that lacks one", "8:X 3:A_HD 4:Y 5:Z 6:Two 7:Two", "3 ~2 6 7"},
      {"the first ids again", "1:A_HD 2:Bee 3:Two 4:Two", "1 2 3 4"},
  };
  for (const auto& [day, listed, expected] : days) EXPECT_EQ(idsAmong(listed), expected) << day;
}

TEST_F(KeptChannels, TellOfANewListBesideEventsThatAreOver) {
  Store& store = Store::get();
  store.sources().add({.id = "panel", .url = "http://panel.test"});
  for (const MediaItem& channel : channelsIn("5:E:1 4:D:1 3:C:1 2:B:1 1:A:1"))
    store.favorites().toggle(channel);
  for (const MediaItem& event :
       channelsIn("21:F_v_G:2 22:H_v_I:2 23:J_v_K:2 24:L_v_M:2 25:N_v_O:2"))
    store.channels().noteRecent(event);
  EXPECT_EQ(idsAmong("4:D:1 5:E:1 6:A:1 7:B:1 8:C:1"), "6 7 8 4 5") << "put up again";
  EXPECT_EQ(store.titleIds().today("panel", MediaKind::live, "21"), "21");
  EXPECT_EQ(idsAmong("1:X:7 2:A:7 3:B:7 4:C:7"), "6 7 8 4 5") << "it may be a part of a list";
  EXPECT_EQ(idsAmong("1:X:7 2:A:7 3:B:7 4:C:7 5:D:7 6:E:7"), "2 3 4 5 6");
}

TEST_F(KeptChannels, LeaveNothingToANamesakeInAnotherCountry) {
  Store& store = Store::get();
  store.sources().add({.id = "panel", .url = "http://panel.test"});
  const auto list = [&](const char* listed) {
    wait(KeptIds::followChannels(*store.sources().current(), channelsIn(listed), true));
  };
  store.channels().setVolume(channelsIn("1:A").first(), 70);
  list("2:B 7:A:de");
  EXPECT_FALSE(store.channels().volume("7"));
  list("2:B 7:A:de 9:A");
  EXPECT_EQ(store.channels().volume("9"), 70);
}

TEST_F(KeptChannels, KeepGuideShiftsThatAnEarlierVersionStored) {
  Store& store = Store::get();
  store.sources().add({.id = "panel", .url = "http://panel.test"});
  store.preferences().setJson("tavlo_epg_shift_v1", {{"1", 60}});
  for (const char* listed : {"1:A 2:B", "1:X 2:A 3:B"})
    wait(KeptIds::followChannels(*store.sources().current(), channelsIn(listed), true));
  EXPECT_EQ(store.channels().epgShiftMinutes("1"), 0);
  EXPECT_EQ(store.channels().epgShiftMinutes("2"), 60);
}

TEST_F(KeptChannels, HaveAllChannelsAskedForOnlyWhereACategoryContradictsThem) {
  Peers peers;
  Store& store = Store::get();
  store.sources().add(sourceOf(peers.panel()));
  const Source panel = *store.sources().current();
  const auto category = [&] {
    return *wait(Catalog(panel).streams(MediaKind::live, Audience::unrestricted(), "1"));
  };
  const auto wholeLists = [&] {
    return peers.count("action=get_live_streams") - peers.count("category_id=1");
  };
  const MediaItem kept = category().first();
  store.favorites().toggle(kept);
  store.channels().setVolume(kept, 70);
  category();
  EXPECT_EQ(wholeLists(), 0);

  peers.setPanelHabits({.hasNewIds = true});
  const MediaItem today = category().first();
  ASSERT_NE(today.id, kept.id);
  EXPECT_TRUE(waitUntil([&] { return store.favorites().contains(today); }));
  EXPECT_EQ(store.channels().volume(today.id), 70);
  category();
  EXPECT_EQ(wholeLists(), 1);
}

TEST_F(KeptChannels, FollowWhateverListAPortalWasAskedForAnyway) {
  Peers peers;
  Store& store = Store::get();
  store.sources().add(sourceOf(peers.portal()));
  const Source portal = *store.sources().current();
  const auto channels = [&](const QString& category) {
    return *wait(Catalog(portal).streams(MediaKind::live, Audience::unrestricted(), category));
  };
  const MediaItem kept = channels({}).first();
  store.favorites().toggle(kept);
  store.channels().setVolume(kept, 70);

  peers.setPanelHabits({.hasNewIds = true});
  peers.clearRequests();
  channels("2");
  EXPECT_EQ(peers.count(), 1);
  const MediaItem today = channels(kept.categoryId).first();
  ASSERT_NE(today.id, kept.id);
  EXPECT_EQ(store.favorites().items().first().id, today.id);
  EXPECT_EQ(store.channels().volume(today.id), 70);
}

} // namespace
