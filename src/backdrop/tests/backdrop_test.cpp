#include "backdrop/held_picture.h"
#include "backdrop/immersive_focus.h"
#include "backdrop/immersive_info.h"
#include "backdrop/plate.h"
#include "base/endpoints.h"
#include "metadata/artwork_lookup.h"
#include "metadata/tmdb_records.h"
#include "peers/peers.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"
#include "ui/texts/i18n.h"

#include <QFontMetricsF>

namespace {

MediaItem film(const QString& id) { return {.id = id, .name = "Film " + id}; }

struct Backdrop : testing::Test {
  Backdrop() {
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
  }

  MediaItem knownFilm() const {
    // The title with the greatest `added`. The household is built with 30 films, so there is one
    // to dereference.
    const auto& title =
        *std::ranges::max_element(peers.household().films, {}, &DemoHousehold::Title::added);
    return {.id = QString::number(title.id), .name = title.name};
  }

  Peers peers{{.size = {.films = 30, .series = 1}}};
};

TEST(Plate, AWordThatNoLineHoldsIsBrokenBetweenSyllables) {
  // One more than the middle line with its hyphen, so "schiff", "fahrts" and "ge" just fit
  // together and "sell" has to start the next line.
  const double width = QFontMetricsF(QFont()).horizontalAdvance("schifffahrtsge-") + 1;
  const auto lines = [&](const char* name) { return Plate::hyphenated(name, QFont(), width); };
  EXPECT_EQ(lines("Donaudampfschifffahrtsgesellschaft"),
            "Donaudampf-\nschifffahrtsge-\nsellschaft");
  // Words are measured one by one, so a name of short words stays as it is, however long the
  // whole.
  EXPECT_EQ(lines("Long titles of short words"), "Long titles of short words");
}

TEST_F(Backdrop, TitlesThatTheFocusOnlyPassesAreNeitherShownNorLookedUp) {
  // From here on time passes by `advance` alone, which makes the limits below exact to the
  // millisecond.
  Clock::freeze();
  ImmersiveFocus scope;
  scope.show({film("a")});
  // Rests 50 ms on two others and comes back to the shown title. The second that follows must not
  // bring up one that was passed.
  for (const char* id : {"b", "c", "a"}) {
    scope.report(film(id));
    Clock::advance(50ms);
  }
  Clock::advance(1s);
  EXPECT_EQ(scope.item().id, "a");

  scope.report(film("d"));
  // A title that isn't known yet has to keep the focus for 280 ms: after 279 the old one is still
  // there.
  Clock::advance(279ms);
  EXPECT_EQ(scope.item().id, "a");
  Clock::advance(1ms);
  EXPECT_EQ(scope.item().id, "d");
  // Waits for the lookup to end, both to count requests after it and to make "d" a known title for
  // the last step.
  ASSERT_TRUE(waitUntil([] { return ImmersiveInfo::isReady(film("d")); }));
  EXPECT_EQ(peers.count("Film b") + peers.count("Film c"), 0);

  scope.show({film("a")});
  scope.report(film("d"));
  // 110 ms are enough now, where the first visit to "d" took 280.
  Clock::advance(110ms);
  EXPECT_EQ(scope.item().id, "d") << "a title that is known comes sooner";
}

TEST_F(Backdrop, AnotherEpisodeOfTheShownSeriesTakesItsPlaceAtOnce) {
  ImmersiveFocus scope;
  int played = 0;
  scope.show({.item = film("a"), .onPlay = [&] { played = 3; }, .label = "S1 E3"});
  // The same item with another label and handler. No time passes before `play`, so both must have
  // been replaced within `report`.
  scope.report({.item = film("a"), .onPlay = [&] { played = 4; }, .label = "S1 E4"});
  scope.play();
  EXPECT_EQ(scope.label(), "S1 E4");
  EXPECT_EQ(played, 4);
}

TEST(ImmersiveInfo, TellsFiveFactsAtMost) {
  // Three genres are given and two are told: year, running time, rating and two genres make five.
  // 125 minutes become "2 h 05", with the minutes padded to two digits.
  TmdbDetail detail{.backdrop = "second",
                    .genres = {"Drama", "Crime", "War"},
                    .runtime = 125,
                    .rating = 7.4,
                    .year = "1995"};
  // The decimal sign of the rating depends on the language, so it is fixed before the facts are
  // written.
  I18n::setLang(AppLang::en);
  const auto info = ImmersiveInfo::of({.backdrop = "first"}, detail);
  EXPECT_EQ(info.facts.join('|'), "1995|2 h 05|★ 7.4|Drama|Crime");
  // Both sources have a backdrop; the one from the artwork goes before that of the detail.
  EXPECT_EQ(info.backdrop, "first");
  EXPECT_TRUE(ImmersiveInfo::of({}, {}).facts.isEmpty());
}

TEST_F(Backdrop, InfoStopsWaitingSoonAndComesOnceTheBackendIsBack) {
  Clock::freeze();
  // The failure itself takes 2 s, so the item stops being pending at 500 ms while the answer is
  // still on its way.
  peers.setFault("/backend/", {.status = 503, .delay = 2s});
  TitleInfo info;
  info.setItem(knownFilm());
  EXPECT_TRUE(info.isPending());
  Clock::advance(500ms);
  EXPECT_FALSE(info.isPending());
  // The clock is frozen, so each check also moves it on by 100 ms; otherwise no timer for another
  // attempt would ever run out.
  const auto runsUntil = [](const std::function<bool()>& condition) {
    return waitUntil([&] { return Clock::advance(100ms), condition(); });
  };
  ASSERT_TRUE(runsUntil([&] { return info.isSettled(); }));
  EXPECT_EQ(info.backdrop(), "");

  // The item isn't set again: the answer has to come from the object's own later attempt.
  peers.clearFaults();
  EXPECT_TRUE(runsUntil([&] { return !info.backdrop().isEmpty() && !info.overview().isEmpty(); }));
}

TEST_F(Backdrop, APictureThatWasOvertakenIsNeverShown) {
  Endpoints::set({});
  const QString first = peers.pictureUrl("poster", "first");
  const QString slow = peers.pictureUrl("poster", "slow");
  const QString last = peers.pictureUrl("poster", "last");
  HeldPicture held;
  // No QML engine creates this object, so the test makes the engine's calls itself, with the first
  // properties set between them.
  held.classBegin();
  held.setProperty("pictureWidth", 64);
  held.setAddress(first);
  held.componentComplete();

  // Holds back the second picture, so the first must stay on show until a later one is there.
  peers.setFault("slow", {.silent = true});
  held.setAddress(slow);
  EXPECT_EQ(held.shown(), first);
  held.setAddress(last);
  ASSERT_TRUE(waitUntil([&] { return held.shown() == last; }));
  // Gives timers left over from the overtaken picture the time to run out, then checks that they
  // changed nothing.
  Clock::advance(7s);
  settle();
  EXPECT_EQ(held.shown(), last);
}

TEST(HeldPicture, SharpensOnlyPicturesOfTheMovieDatabase) {
  EXPECT_EQ(HeldPicture::sharp("https://image.tmdb.org/t/p/w300/a.jpg"),
            "https://image.tmdb.org/t/p/w1280/a.jpg");
  EXPECT_EQ(HeldPicture::sharp("https://image.tmdb.org/t/p/original/a.jpg"),
            "https://image.tmdb.org/t/p/w1280/a.jpg");
  // The same path on another host stays untouched, so the size in the path alone doesn't decide.
  EXPECT_EQ(HeldPicture::sharp("https://other.example/t/p/w300/a.jpg"),
            "https://other.example/t/p/w300/a.jpg");
}

TEST(ShellBackdrop, DrawsTheSectionsTitleOnlyWhileItIsHosted) {
  TestWindow window;
  Page* const page = window.openQml(R"(
      import Tavlo.Backdrop
      Page {
          property alias covers: picture.covers
          Section { id: films; ImmersiveFocus { id: immersive } }
          ImmersiveShellBackdrop { id: picture; anchors.fill: parent; section: films }
          CatalogAmbient { anchors.fill: parent; scope: immersive; url: "nowhere"; tint: "red" }
      })");
  auto& scope = *page->findChild<ImmersiveFocus*>();
  EXPECT_TRUE(scope.isDrawnByShell());
  scope.show({film("a")});
  EXPECT_TRUE(waitUntil([&] { return page->property("covers").toBool(); }));

  // The title in the scope stays the same; giving up `hosted` alone has to take the cover away.
  scope.setProperty("hosted", false);
  EXPECT_FALSE(scope.isDrawnByShell());
  EXPECT_TRUE(waitUntil([&] { return !page->property("covers").toBool(); }));
}

} // namespace
