#include "fixture.h"
#include "store/audience.h"
#include "store/category_prefs.h"
#include "store/display_state.h"
#include "store/parental/parental_rules.h"
#include "store/parental/screen_time.h"
#include "store/personal/favorites.h"
#include "store/storage/storage_reports.h"

namespace {

using SettingsTest = HouseholdTest;
using SourcesAndProfiles = HouseholdTest;
using Parental = HouseholdTest;
using Display = HouseholdTest;

void setTime(int day, int hour, int minute = 0) { Clock::set({{2024, 3, day}, {hour, minute}}); }

TEST_F(SettingsTest, NotifiesOncePerTurn) {
  home.settings.set("ui_clock", true);
  home.settings.set("film_grain", false);
  EXPECT_EQ(notifications, 0);
  settle();
  EXPECT_EQ(notifications, 1);
}

TEST_F(SettingsTest, UnwatchedKeysAreSavedLateAndSilently) {
  const auto isSaved = [&] { return prefs.json("tavlo_settings_v1").contains("last_section"); };
  home.settings.set("last_section", "films");
  Clock::advance(1s);
  home.settings.set("last_section", "live");
  Clock::advance(1499ms);
  EXPECT_FALSE(isSaved());
  Clock::advance(1ms);
  EXPECT_TRUE(isSaved());
  EXPECT_EQ(notifications, 0);
}

TEST_F(SettingsTest, SyncedKeysAreMarkedByEntryUntilTheyChangeAsAWhole) {
  home.settings.set("ui_clock", true);
  home.settings.set("cat_prefs_v1", {{"k", {{"live", 1}}}});
  home.settings.set("cat_prefs_v1", {{"k", {{"live", 1}, {"vod", 2}}}});
  EXPECT_EQ(stored("tavlo_sync_dirty_settings_v1"), R"(["cat_prefs_v1"])");
  EXPECT_EQ(stored("tavlo_sync_dirty_paths_v1"), R"({"cat_prefs_v1":["k/live","k/vod"]})");

  DirtySettings restarted(prefs);
  restarted.load();
  EXPECT_THAT(restarted.paths("cat_prefs_v1"), ElementsAre("k/live", "k/vod"));
  restarted.mark("cat_prefs_v1", {""});
  restarted.mark("cat_prefs_v1", {"k/live"});
  EXPECT_EQ(stored("tavlo_sync_dirty_paths_v1"), "{}");
}

TEST_F(SettingsTest, AValueOfAnotherTypeReadsAsTheDefault) {
  for (const Json& value : {Json(), Json::array()}) {
    for (const auto& declared : setting::declarations()) home.settings.set(declared.name, value);
    EXPECT_TRUE(home.settings.get(setting::filmGrain));
    EXPECT_EQ(home.settings.get(setting::subWeight), 600);
    EXPECT_EQ(home.settings.get(setting::subPos), 24.0);
    EXPECT_EQ(home.settings.get(setting::osLang), "fr,en");
  }
  EXPECT_EQ(setting::namesWith(setting::Synced).size(), 25); // other devices expect these
}

TEST_F(SettingsTest, EachTopicHasItsOwnSignal) {
  QStringList told;
  for (const auto& [signal, name] : {std::pair{&StoreEvents::favoritesChanged, "favourites"},
                                     {&StoreEvents::historyChanged, "history"},
                                     {&StoreEvents::arrangementsChanged, "arrangements"},
                                     {&StoreEvents::settingsChanged, "settings"}})
    QObject::connect(&events, signal, [&told, name] { told << name; });
  Favorites favorites(home);
  favorites.toggle(film("1"));
  favorites.toggle(film("2"));
  home.settings.set(setting::channelPrefs, Json::object());
  settle();
  EXPECT_THAT(told, ElementsAre("arrangements", "favourites"));
}

TEST_F(SettingsTest, AnUnreadableDocumentIsKeptAsideAndReportedOnce) {
  for (const char* text : {"[]", "later damage"}) {
    prefs.setText("tavlo_settings_v1", text);
    wait(home.settings.load());
  }
  EXPECT_EQ(home.settings.get(setting::lang), "fr");
  EXPECT_EQ(stored("tavlo_unreadable_tavlo_settings_v1"), "[]");
  EXPECT_THAT(StorageReports::get().unreadableKeys(), ElementsAre("tavlo_settings_v1"));
}

TEST_F(SourcesAndProfiles, TombstonesOutrankWhatTheyFollowAndExpire) {
  home.tombstones.revive("k");
  home.tombstones.bury("k"); // in the same millisecond
  EXPECT_TRUE(home.tombstones.isDeleted("k"));
  home.tombstones.save();
  EXPECT_EQ(stored("tavlo_tombstones_v1"), R"({"k":1700000000001})");
  home.tombstones.revive("k");
  EXPECT_EQ(home.tombstones.revivedAt("k"), now + 2);

  Clock::advance(std::chrono::days(181));
  home.tombstones.save();
  EXPECT_EQ(stored("tavlo_revived_v1"), "{}");
}

TEST_F(SourcesAndProfiles, RemovingASourceTakesAllThatIsItsAndNothingElse) {
  home.sources.add(panel("s1_b"));
  ASSERT_TRUE(home.sources.select("s1"));
  const QStringList its{"tavlo_fav_s1_v1",        "tavlo_hist_s1_gone_v1", "tavlo_livegrp_s1_p_v1",
                        "tavlo_recentch_s1_p_v1", "tavlo_chvol_s1_v1",     "tavlo_slow_src_s1_v2"};
  const QStringList others{"tavlo_hist_s1_b_p_v1", "tavlo_hist_s10_p_v1", "tavlo_lists_p_v1"};
  for (const QString& key : its + others) prefs.setText(key, "[]");
  home.settings.set("xmltv|s1", "http://guide");

  home.sources.remove("s1");
  for (const QString& key : its + others)
    EXPECT_EQ(prefs.contains(key), others.contains(key)) << key;
  EXPECT_TRUE(home.settings.value("xmltv|s1").is_null());
  EXPECT_EQ(stored("tavlo_current_source_v1"), "s1_b");

  Tombstones restarted(prefs, home.secure);
  wait(restarted.load());
  EXPECT_TRUE(restarted.isDeleted("src|xtream|http://s1.test:8080|anna|"));
}

TEST_F(SourcesAndProfiles, TheChosenSourceStaysSoWhileAnotherOneIsVisited) {
  for (const char* id : {"s2", "s3"}) home.sources.add(panel(id));
  home.sources.select("s2");
  home.sources.visit("s3");
  EXPECT_TRUE(home.sources.isVisiting());
  home.sources.remove("s1");
  EXPECT_EQ(home.sources.currentId(), "s3");
  EXPECT_EQ(stored("tavlo_current_source_v1"), "s2");
  home.sources.replaceAll({panel("s1"), panel("s2")});
  EXPECT_EQ(home.sources.currentId(), "s2");
}

TEST_F(SourcesAndProfiles, WhereNobodyHasChosenTheFirstSourceIsTheChosenOne) {
  home.sources.add(panel("s2"));
  for (const char* choice : {"", "gone"}) {
    prefs.setText("tavlo_current_source_v1", choice);
    wait(home.load());
    EXPECT_EQ(home.sources.currentId(), "s1");
    EXPECT_FALSE(home.sources.isVisiting());
    home.sources.visit("s2");
    EXPECT_TRUE(home.sources.isVisiting());
  }
}

TEST_F(SourcesAndProfiles, SourcesOfOneNameAreToldApart) {
  using enum SourceType;
  const std::pair<Source, QString> rows[] = {
      {{.id = "1", .name = "Home", .url = "http://a", .user = "anna"}, "Home"},
      {{.id = "2", .name = "TV", .url = "http://a", .user = "anna"}, "TV · anna"},
      {{.id = "3", .name = "tv", .url = "http://a", .user = "bob"}, "tv · bob"},
      {{.id = "4", .name = "Own", .url = "http://a", .user = "anna"}, "Own · a"},
      {{.id = "5", .name = "Own", .url = "http://b", .user = "anna"}, "Own · b"},
      {{.id = "6", .type = stalker, .name = "Box", .mac = "00:1A:79:00:4F:2A"}, "Box · 4F:2A"},
      {{.id = "7", .type = stalker, .name = "Box", .mac = "00:1A:79:00:4F:2B"}, "Box · 4F:2B"},
      {{.id = "8", .type = m3u, .name = "List", .url = "http://a/m?username=zoe"}, "List · zoe"},
      {{.id = "9", .type = m3u, .name = "List", .url = "http://a/m"}, "List · 2"}};
  QList<Source> all;
  for (const auto& [source, label] : rows) all << source;
  home.sources.replaceAll(all);
  for (const auto& [source, label] : rows) EXPECT_EQ(home.sources.labelOf(source), label);
}

TEST_F(SourcesAndProfiles, ARejectedProfileChangeIsTakenBackEverywhere) {
  watchAs({.id = "a", .name = "Ann"});
  watchAs({.id = "b", .name = "Bob"});
  const auto before = home.profiles.all();
  const QString text = stored("tavlo_profiles_v1");

  prefs.accepts = false;
  EXPECT_FALSE(hurry(home.profiles.add({.id = "c"})));
  EXPECT_FALSE(hurry(home.profiles.update({.id = "a", .name = "Other"})));
  EXPECT_FALSE(hurry(home.profiles.remove("b")));
  EXPECT_EQ(home.profiles.all(), before);
  EXPECT_EQ(stored("tavlo_profiles_v1"), text);
  EXPECT_EQ(home.profiles.currentId(), "b");
  EXPECT_FALSE(home.tombstones.isDeleted("p|b"));

  prefs.accepts = true;
  for (const char* id : {"b", "a"}) EXPECT_TRUE(hurry(home.profiles.remove(id)));
  EXPECT_THAT(idsOf(home.profiles.all()), ElementsAre("a"));
  EXPECT_TRUE(home.tombstones.isDeleted("p|b"));
}

TEST_F(SourcesAndProfiles, WhoIsWatchingIsAskedAtTheStartAndAfterFourHours) {
  watchAs({.id = "a"});
  watchAs({.id = "b"});
  EXPECT_FALSE(home.profiles.shouldAskAfterLongAway(4h - 1min, false));
  EXPECT_FALSE(home.profiles.shouldAskAfterLongAway(4h, true));
  EXPECT_TRUE(home.profiles.shouldAskAfterLongAway(4h, false));
  home.profiles.load();
  EXPECT_EQ(home.profiles.current(), nullptr);

  home.settings.set("ask_profile", false);
  home.profiles.load();
  EXPECT_EQ(home.profiles.currentId(), "b");
  EXPECT_FALSE(home.profiles.afterLongAway(4h, false));
}

TEST_F(SourcesAndProfiles, DataOfOlderVersionsFindTheirProfileAndSource) {
  home.sources.add(panel("s2"));
  prefs.remove("tavlo_settings_v1");
  prefs.setText("tavlo_fav_s1_v1", "old");
  prefs.setText("tavlo_fav_s1_default_v1", "new");
  prefs.setText("tavlo_hist_s1_v1", R"([{"url":""},{"url":"http://S2.test/1"},7,{"url":"x"}])");
  wait(home.load());
  EXPECT_EQ(stored("tavlo_fav_s1_v1"), "absent");
  EXPECT_EQ(stored("tavlo_fav_s1_default_v1"), "new");
  EXPECT_EQ(stored("tavlo_hist_s1_default_v1"),
            R"([{"url":"","src":"s1"},{"url":"x","src":"s1"}])");
}

TEST_F(Parental, TitlesAndCategories) {
  ParentalRules rules(home);
  for (const char* name : {"Thriller ouvert", "Kids 18+"})
    rules.setKidsCatOverride("k", name, true);
  rules.setKidsCatOverride("k", "Manga", false);
  const ParentalFilter adult = rules.filter();
  watchAs({.id = "k", .kids = true});
  const ParentalFilter child = rules.filter();

  const struct {
    const char* text;
    bool adultCategory, childCategory, childTitle;
  } cases[] = {
      {"Dessins animés", true, true, true},
      {"Sport", true, false, true},
      {"Disney 2016", true, true, true},
      {"Famille -16", true, false, false},
      {"Dessin ÉPOUVANTE", true, false, false},
      {"Thriller ouvert", true, true, false},
      {"Manga", true, false, true},
      {"Kids 18+", false, false, false},
      {"Für Erwachsene", false, false, true},
      {"Мультфильмы для взрослых", true, false, true},
      {"Kinderfilme", true, true, true},
      {"Ужасы", true, false, true},
      {"DIBUJOS", true, true, true},
      {"Película familiar de suspense", true, false, true},
      {"Gruseliges Halloween", true, false, true},
      {"Порно", false, false, false},
      {"Sussex", true, false, true},
      {"KID'S", true, true, true},
      {"Tout-petits", true, true, true},
      {"PETITE", true, false, true},
  };
  for (const auto& [text, adultCategory, childCategory, childTitle] : cases) {
    EXPECT_TRUE(adult.allowed(QString(text))) << text;
    EXPECT_EQ(adult.allowedCategory(text), adultCategory) << text;
    EXPECT_EQ(child.allowedCategory(text), childCategory) << text;
    EXPECT_EQ(child.allowed(QString(text)), childTitle) << text;
  }
}

TEST(CategoryDecisions, HoldForTheNamesThatAreListedToday) {
  const struct {
    const char* decided;
    QStringList listed;
    const char* meaning; ///< of each: open, closed or undecided
  } cases[] = {
      {R"({"Drama":false})", {"★ DRÁMA ✨", "Sport"}, "-."},
      {R"({"Comedy":false})", {"COMEDY ✨"}, "-"},
      {R"({"Sport":true})", {"SPORT 📺", "Drama"}, "+."},
      {R"({"Drama":true,"drama":false})", {"DRAMA"}, "-"},
      {R"({"drama":false,"Drama":true})", {"DRAMA"}, "-"},
      {R"({"Drama":true})", {"Drama", "DRAMA ✨"}, "+."},
      {R"({"Live":false})", {"⚽ Live", "🏀 Live"}, "--"},
      {R"({"⚽ Live":false})", {"⚽ Live", "🏀 Live"}, "-."},
      {R"({"🇩🇪 Sport":false,"Canal":true})", {"🇫🇷 Sport", "Canal+"}, ".."},
  };
  for (const auto& [decided, listed, meaning] : cases) {
    const Json decisions = parsed(decided);
    const ParentalFilter child = ParentalFilter::forKids(decisions).amid(listed);
    CategoryPrefs prefs;
    for (const auto& [name, isOpen] : decisions.items())
      if (!isOpen.get<bool>()) prefs.hidden << u"n:"_qs + QString::fromStdString(name);
    QList<Category> categories;
    for (const QString& name : listed) categories << Category{name, name};
    const auto hidden = prefs.asWrittenIn(categories, true).hiddenIds(categories, true);
    QString found;
    for (const QString& name : listed) {
      found += child.allowedCategory(name) ? u'+' : child.forbidsTitlesOf(name) ? u'-' : u'.';
      EXPECT_EQ(hidden.contains(name), found.endsWith(u'-')) << decided;
    }
    EXPECT_EQ(found, meaning) << decided;
  }
}

TEST_F(Parental, DecidingAnewWinsOverWhatAnOldSpellingSays) {
  ParentalRules rules(home);
  rules.setKidsCatOverride("k", "Drama", false);
  rules.setKidsCatOverride("k", "drama", false);
  rules.setKidsCatOverride("k", "DRAMA ✨", true, {"DRAMA ✨", "drama"});
  // Another device may still have "Drama"; another source has "drama".
  for (const auto& [listed, isOpen] :
       {std::pair("DRAMA ✨", true), {"Drama", true}, {"drama", false}})
    EXPECT_EQ(rules.kidsFilter("k").amid({listed}).allowedCategory(listed), isOpen) << listed;
}

TEST(Audience, AnAgeLimitRefusesWhatIsForAdults) {
  const QList<Category> categories{{"1", "News"}, {"2", "XXX"}};
  const Audience stranger(ParentalFilter::forMinors(), "s1");
  for (const MediaKind kind : {MediaKind::live, MediaKind::vod}) {
    const Audience minor = stranger.knowing(kind, categories);
    const QList<MediaItem> all{{.kind = kind, .id = "news", .name = "Daily", .categoryId = "1"},
                               {.kind = kind, .id = "adult", .name = "Velvet", .categoryId = "2"},
                               {.kind = kind, .id = "new", .name = "Newcomer", .categoryId = "3"},
                               {.kind = kind, .id = "marked", .name = "Velvet 18+"},
                               {.kind = kind, .id = "stray", .name = "Stray"}};
    EXPECT_THAT(idsOf(minor.permitted(all)), ElementsAre("news", "stray"));
    EXPECT_THAT(idsOf(stranger.permitted(all)), IsEmpty());
  }
}

TEST(Audience, AChildSeesOnlyChannelsWhoseCategoryIsKnownToBeOpen) {
  const QList<Category> categories{{"1", "Cartoons"}, {"2", "News"}, {"3", "XXX"}, {"", "Kids"}};
  const Audience stranger(ParentalFilter::forKids({}), "s1");
  const Audience child = stranger.knowing(MediaKind::live, categories);
  const Audience adult = Audience::unrestricted().knowing(MediaKind::live, categories);
  const std::tuple<const char*, const char*, bool> cases[] = {
      {"Toons", "1", true},   {"Horror Toons", "1", false}, {"Daily", "2", false},
      {"Velvet", "3", false}, {"Newcomer", "4", false},     {"Stray", "", false}};
  for (const auto& [name, category, isForChild] : cases) {
    const MediaItem channel{.kind = MediaKind::live, .name = name, .categoryId = category};
    EXPECT_EQ(child.allows(channel), isForChild) << name;
    EXPECT_TRUE(adult.allows(channel)) << name;
    EXPECT_FALSE(stranger.allows(channel)) << name;
  }
}

TEST(Audience, HiddenCategoriesLeaveOffersButNotOwnThings) {
  const Audience viewer(
      ParentalFilter::forAdults(), "panel",
      {{"panel", {false, {{{}, {"1"}, {}}}}}, {"list", {true, {{{}, {"n:Two"}, {}}}}}});
  const QList<MediaItem> titles{{.id = "a", .categoryId = "1"},
                                {.id = "b", .categoryId = "2"},
                                {.kind = MediaKind::series, .id = "c", .categoryId = "1"}};
  EXPECT_THAT(idsOf(viewer.visible(titles)), ElementsAre("b", "c"));
  EXPECT_EQ(viewer.permitted(titles), titles);
  EXPECT_THAT(idsOf(viewer.in("list").knowing(MediaKind::vod, {{"2", "Two"}}).visible(titles)),
              ElementsAre("a", "c"));
}

TEST_F(Parental, OnlyAnAdultsPinUnlocksAndOnlyForWhoIsWatching) {
  ParentalRules rules(home);
  watchAs({.id = "k", .kids = true, .pin = Profile::hashPin("1111")});
  EXPECT_FALSE(rules.hasAdultPin());
  rules.unlockAge({{.id = "7"}, "one"});
  EXPECT_TRUE(rules.isAgeUnlocked({{.id = "7"}, "one"}));
  EXPECT_FALSE(rules.isAgeUnlocked({{.id = "7"}, "two"}));
  watchAs({.id = "a", .pin = Profile::hashPin("2222")});
  EXPECT_FALSE(rules.adultPin("1111"));
  EXPECT_TRUE(rules.adultPin("2222"));
  EXPECT_FALSE(rules.isAgeUnlocked({{.id = "7"}, "one"}));
  rules.setAgeLimit("a", 12);
  EXPECT_TRUE(rules.adultPin("2222"));
  watchAs({.id = "b"});
  EXPECT_FALSE(rules.hasAdultPin()) << "a parent would need their child's";
  watchAs({.id = "c", .pin = Profile::hashPin("3333")});
  EXPECT_FALSE(rules.adultPin("2222")) << "it would lift its own limit";
}

TEST_F(Parental, MinutesEndAtMidnightAndEpisodesAtSix) {
  using enum ScreenTime::Block;
  ScreenTime time(home);
  watchAs({.id = "k", .kids = true});
  home.settings.set("kids_daily_minutes", 1);
  home.settings.set("kids_episode_limit", 1);
  setTime(5, 23);
  time.recordMinute();
  EXPECT_EQ(time.block(), Minutes);
  time.setLimitOverride("k", 0);
  EXPECT_EQ(time.block(), None);
  time.recordEpisode();
  EXPECT_EQ(stored("tavlo_kids_watch_v1"), R"({"k":{"d":"2024-3-5","m":1}})");
  EXPECT_EQ(stored("tavlo_kids_eps_k_v1"), R"({"d":"2024-3-5","n":1})");

  setTime(6, 5, 59);
  EXPECT_EQ(time.minutesToday(), 0);
  EXPECT_EQ(time.block(), Episodes);
  home.settings.set("kids_curfew", 21);
  for (const auto& [hour, block] : {std::pair(5, Curfew), {6, None}, {20, None}, {21, Curfew}}) {
    setTime(6, hour);
    EXPECT_EQ(time.block(), block) << hour;
  }
  watchAs({.id = "adult"});
  EXPECT_EQ(time.block(), None);
}

TEST_F(Display, ThePaletteFollowsProfileAndSeason) {
  DisplayState display(home);
  ASSERT_TRUE(wait(display.setActiveTheme("gold")));
  EXPECT_EQ(display.look().palette, "gold");
  watchAs({.id = "k", .kids = true, .updatedAt = 1});
  EXPECT_EQ(display.look().palette, "kids");
  ASSERT_TRUE(hurry(display.setCustomAccent(0x102030)));
  EXPECT_EQ(display.look().accent, QColor(0x102030));
  EXPECT_GE(home.profiles.current()->updatedAt, now);

  Clock::set({{2024, 10, 1}, {12, 0}});
  home.settings.set("seasonal_theme", true);
  EXPECT_EQ(display.look().accent, QColor(0xF97316));
}

TEST_F(Display, ItStaysDarkUntilTheLastPlayerCloses) {
  DisplayState display(home);
  setTime(5, 19, 59);
  home.settings.set("ui_mode", "auto");
  display.holdDark();
  display.holdDark();
  for (const bool isLast : {false, true}) {
    EXPECT_EQ(display.lightAfterRelease(), isLast);
    display.releaseDark();
    settle();
    EXPECT_EQ(display.look().light, isLast);
  }
  setTime(5, 20);
  EXPECT_TRUE(display.applyUiMode());
  EXPECT_FALSE(display.look().light);
}

} // namespace
