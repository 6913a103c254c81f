/*
 * Drives the category column of the live section, mostly by remote keys, and checks which list
 * opens, where the focus lands and what an error does. What the store remembers or a peer answers
 * is arranged before `open()` or a retry, since `open()` replaces the screen and so has the new
 * section read that state afresh. Answers come in later, so a test waits for a list, a request or
 * a cache entry before it judges the result.
 */
#include "fixture.h"
#include "peers/habits.h"
#include "store/store.h"

namespace {

using LiveCategoriesTest = LiveTest;

TEST_F(LiveCategoriesTest, StartsWhereItWasLeftIfThatStillLeadsSomewhere) {
  const QString key = LiveMemory("xtream").key();
  // Pairs of what is remembered and what opens. "3" and "__all__" are taken up again; the other
  // three fall back to "1", the first category, "__recent__" because nothing has been watched yet.
  const std::pair<const char*, const char*> cases[] = {
      {"3", "3"}, {"__all__", "__all__"}, {"__recent__", "1"}, {"gone", "1"}, {"8", "1"}};
  for (const auto& [remembered, expected] : cases) {
    store.settings().set(key, {{"category", remembered}});
    open();
    EXPECT_EQ(live().channels()->category(), expected) << remembered;
  }
  // A single favourite changes where the section starts: opened again, it lists this channel
  // alone.
  store.favorites().toggle(live().channels()->visible().first());
  open();
  EXPECT_THAT(names(), ElementsAre(solenne));
  EXPECT_EQ(tv.press("Right Down"), solenne); // not to a category that lies lower

  enter("Sport");
  EXPECT_EQ(tv.focused(), names().first());
  EXPECT_FALSE(tv.sees("TV CHANNELS"));
  EXPECT_EQ(tv.press("Back"), "Sport");
  ASSERT_TRUE(tv.goTo("Organize categories"));
  EXPECT_EQ(tv.press("Down"), "Organize categories"); // not to a channel that lies lower
  // Sport, entered above, has the key "3". Moving the focus to the organiser's button has not
  // changed what is remembered.
  open();
  EXPECT_EQ(live().channels()->category(), "3");
}

TEST_F(LiveCategoriesTest, TheSelectedOneIsInSightThoughItWasSelectedUnseen) {
  Json categories = Json::array();
  // The ids run downwards, so "Shelf 3" is row 38 of 40, far from where a list begins.
  for (int id = 40; id >= 1; --id)
    categories.push_back({{"category_id", id}, {"category_name", u"Shelf %1"_qs.arg(id)}});
  peers.setFault("get_live_categories", {.body = QByteArray::fromStdString(categories.dump())});
  store.settings().set(LiveMemory("xtream").key(), {{"category", "3"}});
  const Page* page = tv.openQml(R"(import Tavlo.Live
      Page { TButton { text: "Bar"; autofocus: true; onTapped: screen.visible = true }
        LiveScreen { id: screen; anchors { fill: parent; topMargin: 60 } active: true; visible: false } })");
  // The channels have to be there before OK makes the screen visible; otherwise the category would
  // be selected in plain sight and the test would prove nothing.
  ASSERT_TRUE(waitUntil([&] { return page->findChild<LiveTv*>()->channels()->hasChannels(); }));
  tv.press("OK");
  EXPECT_TRUE(tv.waitFor("Shelf 3"));
  EXPECT_EQ(tv.press("Down"), "Shelf 3");
}

TEST_F(LiveCategoriesTest, AFailureCanBeRetriedAndLaterTheCacheStandsIn) {
  peers.setFault("player_api", {.status = 503});
  open();
  EXPECT_NE(live().channels()->error(), "");
  peers.clearFaults();
  ASSERT_TRUE(tv.choose("Retry"));
  waitForChannels();
  EXPECT_EQ(tv.focused(), solenne);
  // The cache is written after the list is shown. Without this wait the next fault could strike
  // before there is anything to stand in.
  ASSERT_TRUE(
      waitUntil([] { return wait(Store::get().cache().readList("livech_xtream_1")).has_value(); }));

  peers.setFault("player_api", {.status = 503});
  open();
  EXPECT_EQ(names().value(0), solenne);
  EXPECT_EQ(live().channels()->error(), "");
  // Only the first category has been loaded so far. Sport has no cached list, so the same fault
  // leads to Retry here.
  enter("Sport");
  EXPECT_EQ(tv.focused(), "Retry");
}

TEST_F(LiveCategoriesTest, AnEndedSubscriptionIsNamedUntilItIsRenewed) {
  peers.endSubscription(Account::Good, {.hasEmptyLists = true});
  open();
  EXPECT_TRUE(tv.sees("This subscription has expired: renew it with your provider."));
  peers.renewSubscription();
  // No key is pressed: the section has to notice the renewal by itself.
  EXPECT_TRUE(runUntil([this] { return live().channels()->hasChannels(); }));
}

TEST_F(LiveCategoriesTest, AChildIsToldWhyThereIsNoChannel) {
  ASSERT_TRUE(wait(store.profiles().add({.id = "milo", .kids = true})));
  store.profiles().select("milo");
  const auto listAs = [this](const char* rows) {
    peers.setFault("action=get_live_categories", {.body = rows});
  };
  listAs("[]");
  open();
  EXPECT_NE(live().channels()->error(), "") << "nobody can tell which are for children";
  // Now there is a category to judge, and it is not one for children. The list loads without a
  // channel, and a message gives the reason.
  listAs(R"([{"category_id":"1","category_name":"News"}])");
  ASSERT_TRUE(tv.choose("Retry"));
  waitForChannels();
  EXPECT_TRUE(tv.sees("No channel is open to this profile."));
}

TEST_F(LiveCategoriesTest, AFailureEndsWithTheNetworksReturnOrTheRightPassword) {
  peers.setFault("player_api", routersPage());
  open();
  EXPECT_NE(live().channels()->error(), "");
  peers.clearFaults();
  // Nothing presses Retry. Once the peers answer properly again, ten seconds on the clock are
  // enough for the section to load.
  Clock::advance(10s);
  EXPECT_TRUE(waitUntil([this] { return live().channels()->hasChannels(); }));
  EXPECT_EQ(live().channels()->error(), "");

  Source source = sourceOf(peers.panel(), "changed");
  source.pass = "of last month";
  store.sources().add(source);
  open();
  EXPECT_NE(live().channels()->error(), "");
  source.pass = peers.panel().password;
  // The same source is added once more with only the password changed, and the open section must
  // load without being opened again.
  store.sources().add(source);
  EXPECT_TRUE(waitUntil([this] { return live().channels()->hasChannels(); }));
}

TEST_F(LiveCategoriesTest, TheAnswerForACategoryThatWasLeftIsDropped) {
  open();
  peers.setFault("category_id=3", {.delay = 2s});
  live().choose("3");
  // The request has to reach the peer before the category is left, or there would be no late
  // answer to drop.
  ASSERT_TRUE(waitUntil([&] { return peers.count("category_id=3") == 1; }));
  live().choose(CategoryKey::favorites);
  waitForChannels();
  EXPECT_EQ(tv.focused(), "Browse categories");
  Clock::advance(2s);
  // The late answer still goes into the cache, and its entry there shows that it has arrived. Only
  // after that does the empty list of favourites prove anything.
  ASSERT_TRUE(
      runUntil([] { return wait(Store::get().cache().readList("livech_xtream_3")).has_value(); }));
  EXPECT_THAT(names(), IsEmpty());
}

TEST_F(LiveCategoriesTest, HidingACategoryMovesOnToItsNeighbourAndTakesItsChannelsFromAll) {
  open();
  chooseInMenuOf("Généralistes", "Hide");
  waitForChannels();
  EXPECT_EQ(tv.focused(), "News & Info");
  EXPECT_EQ(live().channels()->category(), "2");

  enter("All channels");
  EXPECT_FALSE(names().contains(solenne));
  const qsizetype before = names().size();
  tv.press("Back");
  chooseInMenuOf("Sport", "Hide");
  // Sport has ten channels, and all of them leave "All channels" while that list is open.
  EXPECT_EQ(names().size(), before - 10);

  ASSERT_TRUE(tv.choose("Organize categories (2)"));
  // The number on the button counts hidden categories: two before, and one after OK has brought
  // back the first row of the organiser.
  EXPECT_EQ(tv.walk("OK Back"), "Généralistes > Organize categories (1)");
  EXPECT_TRUE(waitUntil([this] { return names().contains(solenne); }));
}

TEST_F(LiveCategoriesTest, AGroupIsMadeFromAChannelAndDeletedFromTheColumn) {
  open();
  chooseInMenuOf(norra, "Channel groups…");
  tv.press("OK");
  // A name of blanks only must not make a group, so the prompt is opened a second time for a real
  // one.
  answer("  ");
  EXPECT_TRUE(store.channels().groups().isEmpty());
  tv.press("OK");
  answer("Weekend");
  EXPECT_TRUE(tv.waitFor("1 channel"));
  tv.press("Back");

  enter("Weekend");
  EXPECT_THAT(names(), ElementsAre(norra));
  tv.press("Back");
  chooseInMenuOf("Weekend", "Delete");
  EXPECT_TRUE(store.channels().groups().isEmpty());
  // The deleted group was the open category, so the section has to move to one that still exists.
  EXPECT_EQ(live().channels()->category(), CategoryKey::favorites);
}

} // namespace
