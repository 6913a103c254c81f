/*
 * Plays random changes on three devices that share one cloud, and checks that all end with the
 * same household. Each change is made on a real store and noted in expected, so a model of the
 * household grows beside the devices. factsOf flattens a store into a map of path-like keys, in
 * which form the devices are compared with each other and with the model. What was removed is
 * collected in gone and what may have come back in contested, and both are taken out before the
 * last comparison. The choices are drawn from dice, seeded with the test's parameter.
 */
#include "account/tests/device.h"
#include "store/personal/personal_shelf.h"

#include <random>

namespace {

/// A household as sentences: "/tv3/anna/favorite/7/". One whose beginning is removed goes with it.
using Facts = std::map<QString, QString>;

// The slashes at both ends keep words whole: "/viewer1/" isn't found in "/viewer12/", which the
// search in `without` relies on.
QString fact(const QStringList& words) { return u'/' + words.join(u'/') + u'/'; }

const QStringList children{"tom", "mia", "leo"};
const QStringList settingNames{"os_user", "os_pass", "sub_color", "nav_last_slot"};

// Selects each profile in turn, since offers and lists are read from the current one, and leaves
// the last selected. Whoever needs a certain profile afterwards must select it again.
Facts factsOf(Store& store) {
  Facts facts;
  // Filed by name, not by id: each device typed in "tv" under an id of its own.
  for (const Source& source : store.sources().all()) facts[fact({source.name})] = source.pass;
  for (const Profile& profile : QList(store.profiles().all())) {
    facts[fact({profile.id})] = profile.name + profile.pin;
    for (const Source& source : store.sources().all()) {
      const PersonalShelf shelf(store.preferences(), source, profile.id);
      // Naming the entry is enough to create it, with an empty value: a favourite is a fact by
      // being there.
      for (const MediaItem& item : shelf.favorites())
        facts[fact({source.name, profile.id, "favorite", item.id})];
      for (const WatchEntry& entry : shelf.history())
        facts[fact({source.name, profile.id, "watched", entry.id})] =
            QString::number(entry.positionSeconds);
    }
    store.profiles().select(profile.id);
    for (const Source& source : store.sources().all())
      for (const WatchEntry& offer : store.history().upNextOffers(source.id))
        facts[fact({source.name, profile.id, "offer"})] = offer.id;
    for (const MediaList& list : store.lists().all()) {
      // The shared list is filed under its own id, so it counts once and not once for each
      // profile.
      const QString owner = list.id == MediaList::sharedId ? list.id : profile.id;
      facts[fact({owner, list.id})] = list.name;
      for (const MediaItem& item : list.items) facts[fact({owner, list.id, item.id})];
    }
  }
  for (const QString& name : settingNames)
    facts[fact({name})] = json::text(store.settings().value(name));
  for (const QString& child : children)
    facts[fact({child})] = QString::number(store.parental().ageLimit(child));
  return facts;
}

/// Beside the devices it keeps what one household would be that had made all their changes.
struct ThreeDevices : CloudTest, testing::WithParamInterface<int> {
  ThreeDevices() {
    for (int device = 0; device < 3; ++device) {
      Store& store = start(device).store;
      store.sources().add(panel("tv", fresh("id"))); // the same subscription, typed on each
      EXPECT_TRUE(wait(store.profiles().add({.id = "anna", .name = "Anna"})));
      devices[device]->signIn();
    }
    // One device can speak for all three here, as each began with the same panel name, password
    // and profile.
    expected = factsOf(devices[0]->store);
  }

  // Gives 0 to count - 1. A count of zero would divide by zero, so anyOf needs a list that isn't
  // empty.
  int below(qsizetype count) { return int(dice() % count); }
  template <class T> T anyOf(const QList<T>& list) { return list[below(list.size())]; }
  // The counter also supplies the watch positions and never goes back, so a stale value can't pass
  // for a newer one.
  QString fresh(const char* stem) { return stem + QString::number(++made); }

  void expect(const QStringList& words, bool isThere, const QString& value = {}) {
    if (isThere)
      expected[fact(words)] = value;
    else
      expected.erase(fact(words));
  }
  void expectGone(const QString& name) { gone << fact({name}); }

  // Works on the source and profile that `change` has selected; the names passed in serve only the
  // model. Of five draws two toggle a favourite, two save progress and one removes it. With just
  // twelve ids the devices soon meet on the same title.
  void changeTitles(Store& store, const QString& source, const QString& profile) {
    const QString id = QString::number(below(12));
    const int kind = below(5);
    if (kind < 2) {
      expect({source, profile, "favorite", id}, store.favorites().toggle(film(id)));
    } else if (kind < 4) {
      store.history().saveProgress({.id = id, .positionSeconds = ++made});
      expect({source, profile, "watched", id}, true, QString::number(made));
    } else {
      store.history().remove(id, MediaKind::vod);
      expect({source, profile, "watched", id}, false);
    }
  }

  void changeLists(CustomLists& lists, const QString& profile) {
    const MediaList list = anyOf(lists.all());
    const QString name = fresh("list");
    // 0 creates, 1 removes, 2 renames and the rest toggle an item. The shared list is neither
    // removed nor renamed here, so for it 1 and 2 toggle as well: nine draws in ten instead of
    // seven.
    const int kind = below(10);
    const bool isShared = list.id == MediaList::sharedId;
    if (kind == 0) {
      expect({profile, wait(lists.create(name, {}))->id}, true, name);
    } else if (kind == 1 && !isShared) {
      ASSERT_TRUE(wait(lists.remove(list.id)));
      // The model keeps the list and its items for now; `without` strikes them all at the end by
      // this one id.
      expectGone(list.id);
    } else if (kind == 2 && !isShared) {
      ASSERT_TRUE(wait(lists.rename(list.id, name)));
      expect({profile, list.id}, true, name);
    } else {
      const MediaItem item = film(QString::number(below(6)));
      ASSERT_TRUE(wait(lists.toggle(list.id, item)));
      expect({isShared ? list.id : profile, list.id, item.id}, lists.contains(list.id, item));
    }
  }

  void changeProfiles(ProfileList& profiles) {
    Profile profile = *profiles.current();
    // A device with fewer than four profiles gets another; only then are profiles removed or
    // renamed. "anna" is spared from removal, because `quarrel` selects and edits her.
    if (profiles.all().size() < 4) {
      const QString id = fresh("viewer");
      ASSERT_TRUE(wait(profiles.add({.id = id, .name = id})));
      expect({id}, true, id);
    } else if (profile.id != "anna" && below(3) == 0) {
      ASSERT_TRUE(wait(profiles.remove(profile.id)));
      expectGone(profile.id);
    } else {
      profile.name = fresh("name");
      ASSERT_TRUE(wait(profiles.update(profile)));
      expect({profile.id}, true, profile.name + profile.pin);
      // An edit that is later than a removal elsewhere wins; what was the profile's may not.
      if (gone.contains(fact({profile.id}))) contested << fact({profile.id});
    }
  }

  void changeSources(SourceList& sources) {
    if (sources.all().size() < 3) {
      sources.add(panel(fresh("tv")));
      expect({sources.current()->name}, true, sources.current()->pass);
    } else if (sources.current()->name != "tv") {
      // Noted before the removal, while current() is still this panel. The first panel, "tv", is
      // never chosen, as the facts of `quarrel` are filed under it.
      expectGone(sources.current()->name);
      sources.remove(sources.currentId());
    }
  }

  /// Each device has settings and a child of its own: of two that compete, either may win.
  void changeSetting(Store& store, int device) {
    if (below(3) == 0) {
      const int age = 7 * below(3);
      store.parental().setAgeLimit(children[device], age);
      return expect({children[device]}, true, QString::number(age));
    }
    Settings& settings = store.settings();
    // Device 0 gets index 0 or 3, device 1 gets 1 and device 2 gets 2, so no setting has two
    // writers.
    const QString name = settingNames[device == 0 ? 3 * below(2) : device];
    settings.set(name, fresh("value"));
    expect({name}, true, json::text(settings.value(name)));
  }

  // Selects a random source and profile first, because the stores change whatever is current. Of a
  // hundred draws 55 go to titles, 27 to lists, 7 to profiles, 3 to sources and 8 to settings.
  void change(int device) {
    Store& store = devices[device]->store;
    store.sources().select(anyOf(store.sources().all()).id);
    store.profiles().select(anyOf(store.profiles().all()).id);
    const QString profile = store.profiles().currentId();
    const int kind = below(100);
    if (kind < 55) return changeTitles(store, store.sources().current()->name, profile);
    if (kind < 82) return changeLists(store.lists(), profile);
    if (kind < 89) return changeProfiles(store.profiles());
    if (kind < 92) return changeSources(store.sources());
    changeSetting(store, device);
  }

  // Twelve of the twenty draws do nothing. The others pull, push, turn an outage or lost replies
  // on or off, restart the device, or let all three push at once without waiting for them.
  void disturb(int device) {
    const int kind = below(20);
    if (kind < 3) wait(devices[device]->sync->pull());
    if (kind == 3) wait(devices[device]->sync->push());
    // An outage ends at the next such draw; a new one starts in half of the cases.
    if (kind == 4) cloud.isDown = !cloud.isDown && below(2) == 0;
    if (kind == 5) cloud.losesReplies = below(3) == 0;
    if (kind == 6 && below(3) == 0) start(device).exchange();
    if (kind == 7)
      for (auto& one : devices) detach(one->sync->push());
  }

  /// The devices' clocks differ by as much as `hoursAhead` says.
  void readClockOf(int device) {
    const int hours = std::exchange(hoursNow, hoursAhead[device]);
    // The clock is moved by the difference alone, so the time that has passed is kept. With {1, 0,
    // -1}, going from device 0 to device 2 sets it back by -1 - 1 = -2 hours.
    Clock::set(Clock::now().addSecs(3600 * (hoursNow - hours)));
  }

  // All devices share one clock, so they come to rest before it is turned to this device's time.
  void exchange(int device) {
    letTimePass();
    readClockOf(device);
    devices[device]->exchange();
  }

  /// All change the same things before they hear of each other, and then agree on any outcome.
  void quarrel() {
    for (int device = 0; device < 3; ++device) exchange(device);
    cloud.isDown = true;
    for (int device = 0; device < 3; ++device) {
      readClockOf(device);
      Store& store = devices[device]->store;
      Source tv = store.sources().all().first();
      tv.pass = fresh("pass");
      // Taken from the device's own clock, so the three rival passwords carry times as far apart
      // as the clocks are.
      tv.createdAt = Clock::nowMs();
      store.sources().add(tv);
      store.profiles().select("anna");
      Profile anna = *store.profiles().current();
      anna.name = fresh("name");
      anna.pin = fresh("pin");
      ASSERT_TRUE(wait(store.profiles().update(anna)));
      ASSERT_TRUE(wait(store.lists().rename(MediaList::sharedId, fresh("list"))));
      store.history().saveProgress({.id = "0", .positionSeconds = ++made});
      store.history().saveUpNext({.id = fresh("9_"), .kind = MediaKind::series}, tv.id, false);
    }
    cloud.isDown = false;
    // The turns go 0, 1, 2, 0, 1: devices 0 and 1 come again after device 2, the last to bring in
    // its changes.
    for (int turn = 0; turn < 5; ++turn) exchange(turn % 3);

    const Facts agreed = factsOf(devices[0]->store);
    const QString household = MediaList::sharedId;
    // Whichever rival won is taken into the model. `at` throws when a fact is missing, where []
    // would quietly add an empty one.
    for (const QStringList& words : {QStringList{"tv"},
                                     {"anna"},
                                     {household, household},
                                     {"tv", "anna", "watched", "0"},
                                     {"tv", "anna", "offer"}})
      expected[fact(words)] = agreed.at(fact(words));
  }

  // emplace destroys the running device first, whose destructor flushes its store, and only then
  // opens the folder anew.
  Device& start(int device) { return devices[device].emplace(cloud, QString::number(device)); }

  /// The devices' own timers are left to other tests: here the dice decide who pushes when.
  void letTimePass() {
    for (auto& device : devices) device->rest();
    Clock::skip(4s);
  }

  // A name is found anywhere in a key: "/viewer1/" strikes "/tv/viewer1/favorite/7/" as well, so
  // what belonged to a removed profile, panel or list goes with it.
  static Facts without(Facts facts, const QStringList& names) {
    std::erase_if(facts, [&](const auto& entry) {
      return std::ranges::any_of(names, [&](const auto& it) { return entry.first.contains(it); });
    });
    return facts;
  }

  void expectAgreement() {
    for (int turn = 0; turn < 6; ++turn) exchange(turn % 3);
    const Facts agreed = factsOf(devices[0]->store);
    EXPECT_EQ(factsOf(devices[1]->store), agreed);
    EXPECT_EQ(factsOf(devices[2]->store), agreed);
    // The two sides are filtered differently on purpose. Removed things are struck from the model
    // alone, so one that came back on the devices shows as a difference, unless a later edit has
    // put it among the contested.
    EXPECT_EQ(without(agreed, contested), without(expected, gone));
    // Two nearly empty households would agree as well, so a minimum is asked for.
    EXPECT_GT(without(agreed, contested).size(), 20U);
  }

  std::mt19937 dice{unsigned(GetParam())};
  std::array<std::optional<Device>, 3> devices;
  std::array<int, 3> hoursAhead{};
  int hoursNow = 0;
  int made = 0;
  Facts expected;
  QStringList gone;
  QStringList contested;
};

TEST_P(ThreeDevices, AgreeAfterAThousandChangesWithNoneLostAndNothingDeletedBack) {
  for (int step = 0; step < 1000; ++step) {
    letTimePass();
    change(below(3));
    letTimePass();
    disturb(below(3));
  }
  cloud.isDown = cloud.losesReplies = false;
  expectAgreement();
}

using DevicesWithWrongClocks = ThreeDevices;

TEST_P(DevicesWithWrongClocks, UndoNoLaterChangeAlsoOnceTheyArePutRight) {
  hoursAhead = {1, 0, -1};
  for (int round = 0; round < 4; ++round) {
    // Rounds 0 and 1 run with wrong clocks, 2 and 3 with right ones. Times that device 0 took
    // earlier can then lie almost an hour ahead, and changes made now must hold against them.
    if (round == 2) hoursAhead = {};
    quarrel();
    for (int step = 0; step < 12; ++step) {
      const int device = below(3);
      // This exchange also turns the clock to the device's own time, under which the change is
      // then made.
      exchange(device);
      change(device);
      exchange(device);
    }
  }
  expectAgreement();
}

INSTANTIATE_TEST_SUITE_P(Seeds, ThreeDevices, testing::Values(1, 2));
INSTANTIATE_TEST_SUITE_P(Seeds, DevicesWithWrongClocks, testing::Values(1));

} // namespace
