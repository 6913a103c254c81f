#include "fixture.h"
#include "store/category_prefs.h"
#include "store/channel_prefs.h"

namespace {

template <class T> QString rewritten(const char* text) {
  const std::optional<T> value = T::fromJson(parsed(text));
  return value ? json::dump(value->toJson()) : "refused";
}

#define ITEM                                                                                       \
  R"({"kind":"live","id":"7","name":"Un","cover":null,"ext":"ts","rating":null,"categoryId":"3"})"

TEST(Records, StoredFormsComeBackUnchanged) {
  const std::pair<QString (*)(const char*), const char*> cases[] = {
      {rewritten<WatchEntry>,
       R"({"itemId":"8_9","kind":"series","title":"É","cover":"c","url":"u",)"
       R"("pos":61,"dur":3600,"updatedAt":5,"src":"s1","next":true,"ver":"7"})"},
      {rewritten<WatchEntry>, R"({"itemId":"1","kind":"vod","title":"T","cover":null,"url":"",)"
                              R"("pos":0,"dur":0,"updatedAt":5})"},
      {rewritten<MediaList>, R"({"id":"1","name":"N","emoji":"🏠","items":[)" ITEM R"(],"u":5})"},
      {rewritten<MediaList>, R"({"id":"1","name":"N","emoji":"","items":[]})"},
      {rewritten<LiveGroup>, R"({"id":"k1","name":"Sport","channels":[)" ITEM "]}"},
      {rewritten<Source>, R"({"id":"s","type":"stalker","name":"N","url":"http://h","user":"u",)"
                          R"("pass":"p","mac":"m","createdAt":5})"},
      {rewritten<Profile>, R"({"id":"p","name":"N","kids":true,"icon":"i","color":"#102030",)"
                           R"("avatar":"a","pin":"h","theme":"ocean","updatedAt":5})"},
      {rewritten<CategoryPrefs>, R"({"h":["9","2"],"n":{"2":"Deux"},"o":["3","1"]})"},
      {rewritten<ChannelPrefs>, R"({"h":{"9":"Neuf","2":""},"n":{"5":"Cinq","1":"Un"}})"},
  };
  for (const auto& [rewrite, text] : cases) EXPECT_EQ(rewrite(text), text);
}

TEST(Records, OddMembersFallBack) {
  const std::tuple<QString (*)(const char*), const char*, const char*> cases[] = {
      {rewritten<WatchEntry>, R"({"itemId":4,"pos":61.9,"dur":"3600.5","updatedAt":[]})",
       R"({"itemId":"4","kind":"vod","title":"?","cover":null,"url":"","pos":61,"dur":3600,)"
       R"("updatedAt":0})"},
      {rewritten<WatchEntry>, R"({"itemId":""})", "refused"},
      {rewritten<MediaList>, R"({"items":[1]})", R"({"id":"","name":"","emoji":"","items":[]})"},
      {rewritten<MediaList>, R"({"u":"5"})", "refused"},
      {rewritten<LiveGroup>, R"({"channels":{}})", "refused"},
      {rewritten<Source>, R"({"url":" http://h// ","createdAt":5})",
       R"({"id":"","type":"xtream","name":"Source","url":"http://h","user":"","pass":"",)"
       R"("mac":"","createdAt":5})"},
      {rewritten<Source>, R"({"type":3})", "refused"},
      {rewritten<Profile>, R"({"name":"N"})", "refused"},
      {rewritten<CategoryPrefs>, R"({"h":[5,"",null,5],"n":{"1":" ","2":3},"o":7})",
       R"({"h":["5"]})"},
      {rewritten<ChannelPrefs>, R"({"h":{"":"x","1":2},"n":{"1":" "}})", "{}"},
  };
  for (const auto& [rewrite, text, expected] : cases) EXPECT_EQ(rewrite(text), expected);
}

TEST(Records, DerivedValuesAreThoseOfOtherDevices) {
  EXPECT_EQ(Profile::hashPin("1234"),
            "b3f36fa8d2597cb880a4fe93f7f4b82fabe2a3fb3a2c44f38121f27d9f433734");
  EXPECT_FALSE(Profile().verifyPin(""));
  EXPECT_EQ(panel().syncKey(), "b1bbeeec");
  EXPECT_EQ(Profile{.name = "Noé"}.colorValue(), 0xFF8B1F3A);
  EXPECT_EQ(Profile{.color = "#102030"}.colorValue(), 0xFF102030);
  EXPECT_EQ(hostOf("http://bob:pw@Panel.TEST:8080/a@b"), "panel.test");
}

const QList<Category> abcd{{"a", "A"}, {"b", "B"}, {"c", "C"}, {"d", "D"}};

TEST(CategoryPrefs, HideRenameAndOrder) {
  const auto prefs = CategoryPrefs{.order = {"n:C", "n:A"}}
                         .hide(abcd[1], true)
                         .rename(abcd[0], QString(61, u'x'), true)
                         .rename(abcd[3], "D", true);
  EXPECT_THAT(prefs.apply(abcd, true),
              ElementsAre(abcd[2], Category{"a", QString(60, u'x')}, abcd[3]));
  EXPECT_EQ(prefs.hiddenIds(abcd, true), QSet<QString>{"b"});
  EXPECT_EQ(prefs.names.size(), 1);
}

TEST(CategoryPrefs, FollowAPlaylistThatWritesItsNamesAnew) {
  const CategoryPrefs prefs{.hidden = {"n:Drama", "n:Gone", "n:KIDS"},
                            .names = {{"n:Sport", "Mine"}},
                            .order = {"n:Sport"}};
  const QList<Category> now{{"1", "★ DRAMA ★"}, {"2", "Spórt"}, {"3", "Kids"}};
  const CategoryPrefs today = prefs.asWrittenIn(now, true);
  EXPECT_EQ(today, (CategoryPrefs{.hidden = {"n:★ DRAMA ★", "n:Gone", "n:Kids"},
                                  .names = {{"n:Spórt", "Mine"}},
                                  .order = {"n:Spórt"}}));
  const CategoryPrefs both{.hidden = {"n:KIDS", "n:Kids"}};
  EXPECT_EQ(both.asWrittenIn(now, true).unhide(now[2], true), CategoryPrefs());
  EXPECT_EQ(prefs.asWrittenIn(now, false), prefs);
}

TEST(CategoryPrefs, MovingLeavesHiddenOnesInPlaceAndSavesTheLeast) {
  for (const bool byName : {false, true}) {
    const auto start = CategoryPrefs().hide(abcd[1], byName).rename(abcd[2], "Mine", byName);
    const auto shown = start.apply(abcd, byName);
    EXPECT_EQ(start.move(shown, shown[0], -1, byName, abcd), start);

    const auto moved = start.move(shown, shown[1], -1, byName, abcd);
    EXPECT_THAT(idsOf(moved.arrange(abcd, byName)), ElementsAre("c", "b", "a", "d"));
    EXPECT_EQ(moved.order.size(), 2);
    EXPECT_EQ(moved.move(moved.apply(abcd, byName), shown[1], 1, byName, abcd), start);
  }
}

TEST(ChannelPrefs, TheOldestGiveWay) {
  ChannelPrefs prefs;
  for (int id = 0; id < 1000; ++id) prefs = prefs.hide(channel(QString::number(id)));
  prefs = prefs.hide(channel("0")).hide(channel("new"));
  EXPECT_THAT(idsOf(prefs.visible({channel("0"), channel("1"), channel("2")})), ElementsAre("1"));

  prefs = prefs.rename(channel("1"), " Mine ");
  EXPECT_EQ(prefs.nameOf(channel("1")), "Mine");
  EXPECT_TRUE(prefs.rename(channel("1"), "Title 1").names().isEmpty());
}

} // namespace
