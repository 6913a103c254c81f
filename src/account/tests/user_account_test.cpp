/*
 * Tests what becomes of a household when the account on its device changes, is signed out or loses
 * its secrets. Each test works on one device, tv, and looks at what its store holds; the first
 * also searches the cloud's documents for the other owner's name. Restarts and lost keys are
 * played by destroying the device, changing its vault folder where needed, and opening the same
 * folder again.
 */
#include "account/tests/device.h"

#include <QDir>

namespace {

struct Owners : CloudTest {
  /// Everything of a household bears its owner's name.
  void furnish(const QString& name) {
    Store& store = tv->store;
    store.sources().add(panel(name));
    ASSERT_TRUE(wait(store.profiles().add({.id = name, .name = name})));
    store.profiles().select(name);
    store.favorites().toggle(film(name));
    store.history().saveProgress({.id = name, .positionSeconds = 60});
    store.history().remove(name + "-removed", MediaKind::vod);
    ASSERT_TRUE(wait(store.lists().toggle(MediaList::sharedId, film(name))));
    store.settings().set(setting::osPass, "secret-of-" + name);
    // Added only to be removed: the owner's name is then in a removal too, and one source is left,
    // the number that the lost session reports later.
    store.sources().add(panel(name + "-old"));
    store.sources().remove(name + "-old");
    tv->exchange();
  }

  std::optional<Device> tv{std::in_place, cloud, "tv"};
};

TEST_F(Owners, TwoAccountsTakeTurnsAndNeitherCloudCopyHoldsATraceOfTheOther) {
  tv->signIn("anna");
  furnish("anna");
  const QString ofAnna = tv->account.cloudKey();
  cloud.isDown = true;
  // Made during the outage, so no cloud copy has it at logout. It can return only from the
  // household that the device parks.
  tv->store.favorites().toggle(film("anna-unpushed"));
  tv->account.logout();
  tv->rest();
  cloud.isDown = false;
  EXPECT_FALSE(tv->account.wouldParkDataFor(" ANNA@home.test"));
  EXPECT_TRUE(tv->account.wouldParkDataFor("boris@home.test"));

  tv->signIn("boris");
  // The new run reads the folder, so the checks below cover what was saved and not just what was
  // in memory.
  tv.emplace(cloud, "tv");
  EXPECT_THAT(tv->store.sources().all(), IsEmpty());
  EXPECT_EQ(tv->store.settings().get(setting::osPass), "");
  furnish("boris");
  const QString ofBoris = tv->account.cloudKey();

  tv->signIn("anna");
  tv->store.profiles().select("anna");
  // The favourite toggled last comes first, and the one that never reached the cloud is there
  // again.
  EXPECT_THAT(idsOf(tv->store.favorites().items()), ElementsAre("anna-unpushed", "anna"));
  EXPECT_EQ(tv->store.settings().get(setting::osPass), "secret-of-anna");
  EXPECT_TRUE(cloud.documents[ofAnna].contains("anna-unpushed"));
  EXPECT_TRUE(cloud.documents[ofBoris].contains("secret-of-boris"));
  EXPECT_FALSE(cloud.documents[ofAnna].contains("boris"));
  EXPECT_FALSE(cloud.documents[ofBoris].contains("anna"));
}

TEST_F(Owners, APullThatASignInOvertakesIsDropped) {
  tv->signIn("anna");
  furnish("anna");
  const auto switchNow = [&] { detach(tv->account.setAccount("token-of-boris", "boris@b.test")); };
  for (const bool duringTheMerge : {false, true}) {
    // The first round ends with the other account signed in, so the second has to bring this one
    // back.
    tv->signIn("anna");
    // In the first round the switch starts while the request is still on its way; in the second
    // `later` puts it off past that point.
    cloud.meanwhile = [&] { duringTheMerge ? later(switchNow) : switchNow(); };
    EXPECT_FALSE(wait(tv->sync->pull()));
    ASSERT_TRUE(waitUntil([&] { return tv->account.email() == "boris@b.test"; }));
    EXPECT_THAT(tv->store.sources().all(), IsEmpty());
  }
}

TEST_F(Owners, AHouseholdThatCantBeParkedStays) {
  tv->store.sources().add(panel("anna"));
  tv->signIn("anna");
  wait(tv->store.flush());
  tv.reset();
  const QString vault = Paths::data("tv/vault");
  QDir(vault).removeRecursively();
  QDir().mkpath(vault + "/key"); // no key can be read or made
  tv.emplace(cloud, "tv");
  // With a profile there is a household to save, so parking can't succeed merely for want of data.
  ASSERT_TRUE(wait(tv->store.profiles().add({.id = "anna"})));
  EXPECT_FALSE(wait(tv->account.setAccount("token-of-boris", "boris@home.test")));
  EXPECT_THAT(idsOf(tv->store.profiles().all()), ElementsAre("anna"));
}

TEST_F(Owners, OnlyADeviceThatWasSignedInLosesItsSession) {
  const auto loseTheVault = [&] {
    // Destroyed before the folder is removed, because the destructor still flushes the store.
    tv.reset();
    QDir(Paths::data("tv/vault")).removeRecursively();
    tv.emplace(cloud, "tv");
  };
  tv->signIn("anna");
  furnish("anna");
  loseTheVault();
  // A second restart, as the hint has to outlast the first run that found the session lost.
  tv.emplace(cloud, "tv");
  ASSERT_TRUE(tv->account.lostSession());
  EXPECT_EQ(tv->account.lostSession()->email, "anna@home.test");
  EXPECT_EQ(tv->account.lostSession()->sources, 1);

  tv->signIn("anna");
  settle();
  EXPECT_FALSE(tv->account.lostSession());
  // The panel comes from the cloud copy: a session counts as lost only when the device has no
  // sources left.
  EXPECT_THAT(idsOf(tv->store.sources().all()), ElementsAre("anna"));

  // Signing out removes the hint, so losing the vault afterwards is no loss of a session.
  tv->account.logout();
  loseTheVault();
  EXPECT_FALSE(tv->account.lostSession());
}

} // namespace
