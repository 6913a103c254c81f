#include "base/endpoints.h"
#include "cards/continue_entry.h"
#include "cards/open_title.h"
#include "cards/poster_address.h"
#include "cards/title_card.h"
#include "catalog/catalog_db.h"
#include "diagnostics/outbox.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/pictures/picture_view.h"
#include "ui/testing/test_window.h"

#include <QTemporaryFile>

namespace {

struct PosterCards : testing::Test {
  PosterCards() {
    wait(store.init());
    store.sources().add(sourceOf(peers.playlist(), "other"));
    store.sources().add(sourceOf(peers.panel(), "own"));
  }

  void showStrip(std::vector<TitleCard> cards) {
    model.show(std::move(cards));
    page = window.openQml(R"(
        import Tavlo.Cards
        Page {
            id: page
            property var cards
            PosterStrip { width: page.width; title: "Row"; model: page.cards; ranked: true; autofocus: true }
        })",
                          {{"cards", QVariant::fromValue<QObject*>(&model)}});
  }

  /// Stands in for a film's page, and says which film it has.
  void addTitlePage() {
    ASSERT_TRUE(details.open());
    details.write("import Tavlo.Ui\nPage { property var item; property var variants; "
                  "property bool autoplay; property rect cardPlace; "
                  "TText { text: 'Page of ' + parent.item.name + ' ' + parent.item.id } }");
    details.close();
    Pages::get().add("fiche_vod", QUrl::fromLocalFile(details.fileName()));
  }

  bool showsPicture(const QString& piece) const {
    const std::function<bool(QQuickItem*)> holds = [&](QQuickItem* item) {
      const auto* picture = qobject_cast<PictureView*>(item);
      if (picture && picture->isReady() && item->property("source").toString().contains(piece))
        return true;
      return std::ranges::any_of(item->childItems(), holds);
    };
    return holds(page);
  }

  Peers peers{{.size = {.films = 30, .series = 1}}};
  Store& store = Store::get();
  CardsModel model{nullptr};
  TestWindow window;
  Page* page = nullptr;
  QTemporaryFile details;
};

TEST_F(PosterCards, ATitleIsNewForAWeek) {
  Clock::freeze();
  const qint64 now = Clock::nowMs() / 1000;
  const std::pair<Json, bool> cases[] = {{now - 604'799, true},
                                         {std::to_string(now - 604'799), true},
                                         {now - 604'800, false},
                                         {now + 5, false},
                                         {"soon", false}};
  for (const auto& [added, isNew] : cases)
    EXPECT_EQ(TitleCard::of(MediaItem{.raw = Json{{"added", added}}}).isNew(), isNew) << added;
}

TEST_F(PosterCards, MarksBelongToOneSourceAndKindAndFollowTheStore) {
  const MediaItem film{.id = "7", .name = "Film"};
  model.show({TitleCard::of(film), TitleCard::of(film, "other"),
              TitleCard::of(MediaItem{.kind = MediaKind::series, .id = "7", .name = "Series"})});
  store.favorites().toggle(film);
  store.history().markSeen({{.kind = MediaKind::vod, .id = "7"}}, true);
  settle();

  ASSERT_EQ(model.count(), 3);
  EXPECT_TRUE(model.at(0).favorite && model.at(0).watched);
  EXPECT_FALSE(model.at(1).favorite || model.at(1).watched);
  EXPECT_EQ(model.at(1).sourceLabel, peers.playlist().name);
  EXPECT_FALSE(model.at(2).favorite || model.at(2).watched);
}

TEST_F(PosterCards, TheMenuActsInTheCardsOwnSourceAndOpensItsPage) {
  addTitlePage();
  const MediaItem far{.id = "2", .name = "Far"};
  showStrip({TitleCard::of(MediaItem{.id = "1", .name = "Near"}), TitleCard::of(far, "other")});

  EXPECT_EQ(window.press("Right hold:OK"), "Open details");
  EXPECT_FALSE(window.sees("Report a problem")) << "nobody could be told";
  ASSERT_TRUE(window.choose("Add to favorites"));
  ASSERT_TRUE(waitUntil([&] { return store.favorites().contains(far, "other"); }));
  EXPECT_FALSE(store.favorites().contains(far));

  window.press("Menu");
  ASSERT_TRUE(window.choose("+ Watch together (household)"));
  ASSERT_TRUE(window.waitFor("Added to"));
  EXPECT_TRUE(store.lists().contains(MediaList::sharedId, far));

  window.press("Menu OK");
  EXPECT_TRUE(window.waitFor("Page of Far"));
}

TEST_F(PosterCards, EachPageFindsTheSourceThatItWasMadeOfAgain) {
  addTitlePage();
  SourceList& sources = store.sources();
  sources.add(sourceOf(peers.panel(Account::OneConnection), "third"));
  sources.select("own");
  const auto open = [&](const char* source) {
    detach(openTitle({.item = {.id = "1", .name = source}, .sourceId = source}));
    return Pages::get().top();
  };
  showStrip({TitleCard::of(MediaItem{.id = "1", .name = "Near"})});
  Page* const below = open("other");
  window.open("confirm");
  open("third");
  EXPECT_EQ(sources.currentId(), "third");
  window.press("Back");
  EXPECT_EQ(sources.currentId(), "other") << "a dialog belongs to its page";
  window.press("Back");
  replaceWithTitle(*below, {.item = {.id = "1"}, .sourceId = "third"});
  EXPECT_EQ(sources.currentId(), "third");
  window.press("Back");
  EXPECT_EQ(sources.currentId(), "own");

  for (const char* source : {"other", "third", "other"}) open(source);
  Pages::get().closeAbove(page);
  EXPECT_EQ(sources.currentId(), "own");

  open("other");
  sources.select("third"); // by the household
  window.press("Back");
  EXPECT_EQ(sources.currentId(), "third");

  open("third");
  open("other");
  sources.remove("third");
  window.press("Back");
  EXPECT_EQ(Pages::get().top(), page) << "nothing on a page of the removed source plays any more";
}

TEST_F(PosterCards, AListedTitleIsFoundAgainWhereItsIdMeansAnother) {
  addTitlePage();
  const auto stock = [](const QString& source, const QStringList& names) {
    Cards cards;
    for (const QString& name : names) {
      const MediaItem film{.id = QString::number(cards.size() + 1), .name = name};
      cards.append({film, {film}});
    }
    ASSERT_TRUE(wait(CatalogDb::replaceAll(source, MediaKind::vod, {}, cards)));
  };
  stock("own", {"Harbour", "Ice Chart", "Lantern", "Orchard"});
  stock("other", {"Ice Chart", "Meadow"});
  const auto saved = [](const char* id, const char* name) {
    return TitleCard::ofList({.id = id, .name = name});
  };
  showStrip(
      {saved("3", "Lantern"), saved("1", "Ice Chart"), saved("4", "Gone"), saved("2", "Meadow")});

  store.favorites().toggle({.id = "2", .name = "Ice Chart"});
  settle();
  EXPECT_FALSE(model.at(3).favorite) << "id 2 is another film here";
  ASSERT_TRUE(window.goTo("Meadow"));
  window.press("Menu");
  ASSERT_TRUE(window.waitFor("Add to favorites"));
  ASSERT_TRUE(window.choose("Add to favorites"));
  EXPECT_TRUE(waitUntil([this] { return model.at(3).favorite; }));

  const std::pair<const char*, const char*> cases[] = {{"Lantern", "Page of Lantern 3"},
                                                       {"Ice Chart", "Page of Ice Chart 2"},
                                                       {"Gone", "“Gone” is no longer"},
                                                       {"Meadow", "Page of Meadow 2"}};
  for (const auto& [name, outcome] : cases) {
    EXPECT_EQ(store.sources().currentId(), "own");
    ASSERT_TRUE(window.choose(name)) << name;
    EXPECT_TRUE(window.waitFor(outcome)) << name;
    if (Pages::get().top() != page) Pages::get().top()->close();
  }

  // A child's way ends where no catalog shows the title; an adult's may not be stored.
  ASSERT_TRUE(wait(store.profiles().add({.id = "milo", .kids = true})));
  for (const auto& [viewer, outcome] : {std::pair{"", "Page of Sauna 9"}, {"milo", "“Sauna”"}}) {
    store.profiles().select(viewer);
    detach(openListed({.id = "9", .name = "Sauna"}));
    EXPECT_TRUE(window.waitFor(outcome));
  }
}

TEST_F(PosterCards, AReportIsOfferedWhereItCanLeaveAndConfirmedWhenItDid) {
  Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
  showStrip({TitleCard::of(MediaItem{.id = "1", .name = "Near"})});
  const QString report = "Report a problem with this title";
  Outbox::setState(Outbox::State::Holding);
  window.press("Menu");
  ASSERT_TRUE(window.goTo(report));
  Outbox::setState(Outbox::State::Closed);
  window.press("OK");
  EXPECT_TRUE(window.waitFor("Could not send right now"));
  window.press("Menu");
  EXPECT_FALSE(window.sees(report));
}

TEST_F(PosterCards, ARefusedCoverGivesWayToTheFoundPosterEverywhere) {
  Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
  const auto& newest =
      *std::ranges::max_element(peers.household().films, {}, &DemoHousehold::Title::added);
  const QString dead = peers.pictureUrl("poster", "missing");
  showStrip({TitleCard::of(MediaItem{.id = "1", .name = newest.name, .cover = dead})});
  EXPECT_TRUE(waitUntil([&] { return showsPicture("poster"); }));

  PosterAddress another;
  another.setItem(MediaItem{.id = "2", .name = "Another", .cover = dead});
  EXPECT_EQ(another.url(), "");
}

TEST_F(PosterCards, ACoverThatCouldNotBeReachedComesLater) {
  peers.setFault("late", {.status = 503});
  const QString cover = peers.pictureUrl("poster", "late");
  showStrip({TitleCard::of(MediaItem{.id = "1", .name = "First"}),
             TitleCard::of(MediaItem{.id = "2", .name = "Plate", .cover = cover})});
  ASSERT_TRUE(window.waitFor("Plate"));

  peers.clearFaults();
  Clock::advance(31s);
  EXPECT_TRUE(waitUntil([&] { return showsPicture("late"); }));
}

TEST_F(PosterCards, AListedTitleHasItsHeartWhetherItWasListedBeforeItsIdChangedOrAfterwards) {
  const auto listed = [](const char* id, const char* name) {
    return TitleCard::ofList({.id = id, .name = name}).favorite;
  };
  store.favorites().toggle({.id = "1", .name = "Lantern"});
  store.favorites().toggle({.id = "2", .name = "Meadow"});
  store.titleIds().learn(store.sources().currentId(), MediaKind::vod, {{"1", "2"}, {"2", "3"}});
  EXPECT_TRUE(listed("1", "Lantern"));
  EXPECT_TRUE(listed("2", "Lantern"));
  EXPECT_TRUE(listed("2", "Meadow"));
  EXPECT_FALSE(listed("2", "Orchard"));
}

TEST_F(PosterCards, AContinueCardTellsEpisodeAndWhatIsLeft) {
  const auto series = MediaKind::series;
  const std::pair<WatchEntry, QString> cases[] = {
      {{.positionSeconds = 1800, .durationSeconds = 5400}, "1 h 00 left"},
      {{.positionSeconds = 39, .durationSeconds = 100}, "2 min left"},
      {{.positionSeconds = 97, .durationSeconds = 100}, "Watched"},
      {{.title = "Film S01E01", .durationSeconds = 100}, ""},
      {{.kind = series, .title = "Dark — s01e07", .positionSeconds = 60, .durationSeconds = 120},
       "S1 · E7 · 1 min left"},
      {{.kind = series,
        .title = "Dark — S2E1",
        .positionSeconds = 5,
        .durationSeconds = 99,
        .upNext = true},
       "S2 · E1 · Next episode"}};
  for (const auto& [entry, line] : cases) EXPECT_EQ(ContinueEntry::of({entry})[0].line(), line);
}

TEST(WatchedTitles, AreReadWithoutTheProvidersTags) {
  const std::tuple<MediaKind, QString, QString> cases[] = {
      {MediaKind::vod, "|FR| Ice Chart (2026) HD", "Ice Chart"},
      {MediaKind::vod, "Class of 1984 (1982)  ·  4K", "Class of 1984"},
      {MediaKind::series, "FR| Dark (2017) — S01E03 · VF - Secrets", "Dark — S1 E3 · Secrets"}};
  for (const auto& [kind, title, read] : cases)
    EXPECT_EQ(titleText({.kind = kind, .title = title}), read);
}

} // namespace
