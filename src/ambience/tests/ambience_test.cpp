/*
 * Drives flourishes, screensaver, decorations, weather and comfort preview mostly through a test
 * window, with local peers standing in for the weather services. The fixture readies the store,
 * the pages and the endpoints; each test then opens a page with the element it needs. Many tests
 * move the Clock by hand, so that timers fall due at known moments, and their steps build on the
 * state that the steps before have left.
 */
#include "ambience/ambience_pages.h"
#include "ambience/backgrounds/aurora_lights.h"
#include "ambience/backgrounds/decor.h"
#include "ambience/flourishes.h"
#include "ambience/weather/weather.h"
#include "base/endpoints.h"
#include "catalog/catalog_db.h"
#include "peers/peers.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/pages/dialogs.h"
#include "ui/pictures/pictures.h"
#include "ui/testing/test_window.h"
#include "ui/theme/activity.h"
#include "ui/theme/perf.h"

#include <QQmlComponent>

namespace {

class Ambience : public testing::Test {
protected:
  Ambience() {
    wait(store.init());
    addAmbiencePages(Pages::get());
    // Members are built before this body runs, so the peers already have an address to give.
    Endpoints::set({.weatherSearch = peers.address(), .weather = peers.address()});
  }

  /// Two buttons, under `content`.
  void open(const QString& content = {}) {
    window.openQml(
        "import Tavlo.Ambience\nPage { id: page; Row { TButton { text: 'One'; autofocus: true }"
        " TButton { text: 'Two' } }\n" +
        content + "}");
  }
  // Gives the window the stage without which flourishes act at once. The window becomes the
  // QObject parent, which owns the layer and lets a test find it among the children, and its
  // content item the visual parent, which gets it drawn. Nothing else sizes it, so it takes the
  // window's size here.
  void addFlourishLayer() {
    QQmlComponent layer(&window.engine(), Pages::fileOf("Tavlo.Ambience", "FlourishLayer"));
    auto* item = qobject_cast<QQuickItem*>(layer.create());
    item->setParent(&window.window());
    item->setParentItem(window.window().contentItem());
    item->setSize(window.window().size());
  }
  void openWithScreensaver() {
    store.sources().add({.id = "home", .type = SourceType::m3u});
    const MediaItem cartoon{.id = "1", .name = "Otto", .cover = poster, .categoryId = "k"};
    // Has the same cover as the cartoon, so either could become a slide; the category is what
    // should keep it from a child.
    const MediaItem slasher{.id = "2", .name = "Knife", .cover = cartoon.cover, .categoryId = "h"};
    ASSERT_TRUE(
        wait(CatalogDb::replaceAll("home", MediaKind::vod, {{"k", "Kids"}, {"h", "Horreur"}},
                                   {{cartoon, {cartoon}}, {slasher, {slasher}}})));
    // Set before the guard exists, so its very first wait is five minutes long.
    store.settings().set(setting::screensaverMin, 5);
    open("ScreensaverGuard { anchors.fill: parent; covered: page.covered }");
  }
  /// The catalog answers in order, so the screensaver has had its cards, and then its poster.
  bool savesScreenAfter(Millis quiet) {
    Clock::advance(quiet);
    wait(CatalogDb::hasCatalog("home", MediaKind::vod));
    // Asks for the very poster that the screensaver warms, at its pictureWidth() of 640, so this
    // wait ends when the picture is there.
    wait(Pictures::get().warm(PictureWish{.url = poster, .width = 640}.key()));
    window.frame();
    // The name on the screen stands for the running show.
    return window.sees("TAVLO");
  }

  const QString poster = "qrc:/assets/branding/mark.svg";
  Peers peers{{.size = {.films = 1, .series = 1}}};
  Store& store = Store::get();
  TestWindow window;
};

TEST_F(Ambience, aBloomActsOnceForTwoPressesAndAgainForTheNextPage) {
  open();
  addFlourishLayer();
  int acted = 0;
  // The first call marks the stage as busy before it returns, so the second is dropped. Neither
  // has acted yet, as the disc must cover the window first.
  for (int press = 0; press < 2; ++press) ColorBloom::run(Qt::red, [&] { ++acted; });
  EXPECT_EQ(acted, 0);
  ASSERT_TRUE(waitUntil([&] { return acted > 0; }));
  // The disc may still be clearing, but the stage takes new work as soon as it has acted. 1 + 10 =
  // 11 also proves that the second press never counted; it would have made 12.
  ColorBloom::fadeThrough([&] { acted += 10; });
  ASSERT_TRUE(waitUntil([&] { return acted > 10; }));
  EXPECT_EQ(acted, 11);
}

TEST_F(Ambience, aBloomDoesNothingForAPageThatWasLeftAndStillClears) {
  open();
  // A second page, so that one is left when the top one closes.
  open();
  addFlourishLayer();
  // The layer was added last, as a direct child of the window.
  const auto* layer = window.window().findChildren<QQuickItem*>(Qt::FindDirectChildrenOnly).last();
  ColorBloom::run(Qt::red, [] { ADD_FAILURE(); });
  Pages::get().top()->close();
  // A disc is opaque from its start, and the closed page doesn't stop it: it grows to the end,
  // skips the action and then clears.
  EXPECT_EQ(layer->property("discOpacity"), 1);
  EXPECT_TRUE(waitUntil([&] { return layer->property("discOpacity") == 0; }));
}

TEST_F(Ambience, aCheckToastGoesByItselfAndLeavesTheKeysAlone) {
  // With the clock frozen, the toast can't go before the test moves time on.
  Clock::freeze();
  open("ConfettiBurst { anchors.fill: parent }");
  addFlourishLayer();
  showCheckToast("Added");
  EXPECT_TRUE(window.waitFor("Added"));
  // Focus moves from One to Two under the toast, so the toast has not taken it.
  EXPECT_EQ(window.press("Right"), "Two");
  Clock::advance(1500ms);
  EXPECT_FALSE(window.sees("Added"));
}

TEST_F(Ambience, theScreensaverShowsAChildItsOwnFilmsAndSwallowsTheKeyThatEndsIt) {
  ASSERT_TRUE(wait(store.profiles().add({.id = "milo", .name = "Milo", .kids = true})));
  store.profiles().select("milo");
  openWithScreensaver();
  EXPECT_FALSE(savesScreenAfter(4min));
  // Restarts the five minutes: 4 + 4 in all show nothing, but 4 + 1 after the key do.
  window.press("Left");
  EXPECT_FALSE(savesScreenAfter(4min));
  ASSERT_TRUE(savesScreenAfter(1min));
  // The child's list holds one film, so the next slide is (0 + 1) % 1 = 0, Otto again. With the
  // other film in the list, one of the two rounds would show Knife.
  for (int slide = 0; slide < 2; ++slide) {
    EXPECT_TRUE(window.sees("Otto"));
    EXPECT_TRUE(savesScreenAfter(9s));
  }
  // The first Right only ends the show, so focus is still on One; the second moves it.
  EXPECT_EQ(window.walk("Right Right"), "One > Two");
  EXPECT_FALSE(window.sees("TAVLO"));
}

TEST_F(Ambience, theScreensaverWaitsForVideosAndDialogs) {
  openWithScreensaver();
  PlaybackPresence::get().videoInScreen(true);
  settle();
  // The wait runs out during the video and starts over, so exactly five more minutes are needed
  // once the video has gone.
  EXPECT_FALSE(savesScreenAfter(5min));
  PlaybackPresence::get().videoInScreen(false);
  settle();
  EXPECT_TRUE(savesScreenAfter(5min));
  // Opens over the running show: the page becomes covered, which ends the show and keeps the next
  // from starting.
  detach(confirm({.title = "Starting now"}));
  EXPECT_FALSE(savesScreenAfter(5min));
}

TEST_F(Ambience, theAuroraRestsUnlessSomebodyLooksAtIt) {
  Clock::freeze();
  AuroraLights sky;
  const auto drifts = [&sky] {
    const QVariantList before = sky.lights();
    // A second holds eleven steps of 90 ms, enough to move the first light.
    Clock::advance(1s);
    return sky.lights().first() != before.first();
  };
  EXPECT_FALSE(drifts());
  sky.setProperty("seen", true);
  EXPECT_TRUE(drifts());
  // Three minutes without input make the user idle, and the poke below brings the drift back.
  Clock::skip(3min);
  EXPECT_FALSE(drifts());
  UserIdle::poke();
  EXPECT_TRUE(drifts());
  Perf::setComfort(true);
  EXPECT_FALSE(drifts());
}

TEST_F(Ambience, theSeasonFallsOnlyWhereItIsWanted) {
  // The first day of the pumpkin; the day before still has leaves, and February has nothing.
  Clock::set({{2026, 10, 15}, {9, 5}});
  open("SeasonalParticles { anchors.fill: parent } AuroraBackground { anchors.fill: parent }"
       " FilmGrain { anchors.fill: parent } BrowsingClock { withDate: true }");
  EXPECT_TRUE(window.sees("09:05 · 15 Oct 2026"));
  EXPECT_FALSE(window.sees("🎃"));
  store.settings().set(setting::seasonalFx, true);
  EXPECT_TRUE(window.waitFor("🎃"));
  EXPECT_EQ(Decor::emojiFor({2026, 10, 14}), "🍂");
  EXPECT_EQ(Decor::emojiFor({2026, 2, 1}), "");
}

TEST_F(Ambience, aTypedCityBringsItsWeatherWhichOutlastsAFailure) {
  Clock::freeze();
  open("WeatherChip {}");
  window.open("weather_place");
  // Four letters are already enough for a search, so the single request counted below shows that
  // typing on puts it off.
  window.type("valm");
  window.type("ont");
  Clock::advance(700ms);
  ASSERT_TRUE(window.waitFor("Valmont, France"));
  EXPECT_TRUE(window.waitFor("12° Partly cloudy"));
  EXPECT_EQ(peers.count("/v1/search"), 1);

  peers.setFault("/v1/forecast", {.status = 500});
  // Outlasts the 29 minutes of the cache, so the forecast is asked for again and fails. The old
  // code 2 must still come back, and the count of 2 means that the chip and this call share one
  // failed request.
  Clock::advance(30min);
  const auto place = WeatherPlace::decode(store.settings().get(setting::weatherPlace));
  EXPECT_EQ(wait(Weather::now(place.value())).value().code, 2);
  EXPECT_EQ(peers.count("/v1/forecast"), 2);

  peers.setFault("/v1/search", {.status = 500});
  window.press("Backspace");
  Clock::advance(700ms);
  EXPECT_TRUE(window.waitFor("The weather service isn't answering"));

  // Seven letters less the one deleted above leave six. Once the field is empty the weather must
  // go, without the clock moving on.
  window.press("Backspace*6");
  EXPECT_FALSE(window.sees("12°"));
}

TEST(WeatherValues, areStoredAndReadAsPeopleWriteThem) {
  EXPECT_EQ((WeatherPlace{"Paris, France", 48.8566, 2.35222}.encode()),
            "48.857,2.352|Paris, France");
  // An empty label is allowed, but the bar before it is not optional. "1.2.3" looks like a number
  // to the pattern and fails only when it is converted.
  EXPECT_EQ(WeatherPlace::decode("10.5,-3|").value().lon, -3);
  for (const char* damaged : {"", "1,2", "1.2.3,4|Somewhere"})
    EXPECT_FALSE(WeatherPlace::decode(damaged)) << damaged;
  EXPECT_EQ(WeatherNow{-2.5}.degrees(), "-3°");
  // Rounded to a whole number first, so there is no "-0°".
  EXPECT_EQ(WeatherNow{-0.2}.degrees(), "0°");
}

TEST_F(Ambience, comfortModeIsStoredOnlyWhenItIsApplied) {
  open();
  detach(showComfortPreview());
  window.frame();
  // OK switches the preview and Back leaves it, so nothing may be stored. The second time Apply is
  // pressed, and focus returns to One.
  window.press("OK Back");
  EXPECT_FALSE(store.settings().get(setting::comfortMode));
  detach(showComfortPreview());
  window.frame();
  EXPECT_EQ(window.walk("OK Down OK"), "Preview comfort mode > Apply > One");
  EXPECT_TRUE(store.settings().get(setting::comfortMode));
}

} // namespace
