/*
 * Drives the whole film browser without a window against simulated peers, from loading and
 * failures to the wall, the preview and the AI search. Each test first sets up faults or stored
 * data, then opens the browser and polls until the expected state appears. Where the time itself
 * matters, the clock is frozen or moved by hand. Requests counted at the peers show what was
 * really asked for, which the visible state alone would not tell.
 */
#include "base/endpoints.h"
#include "browse/catalog_browser.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "catalog/catalog_refresh.h"
#include "sources/human_error.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"

namespace {

constexpr MediaKind films = MediaKind::vod;

/// The films section without a window, on the peers' panel.
struct Browser : testing::Test {
  // The store has to be initialised before a source can be added to it.
  Browser() {
    wait(store.init());
    store.sources().add(sourceOf(peers.panel()));
  }

  void open() {
    // Emplacing destroys the former browser first, so a second call acts like a new visit with the
    // same store and database.
    browser.emplace();
    browser->componentComplete();
  }
  bool opensLoaded() {
    open();
    return waitUntil([this] { return !browser->isWaiting(); });
  }
  bool shows(CatalogBrowser::View view) {
    return waitUntil([&] { return browser->view() == view; });
  }
  CardsModel& wall() { return *browser->wall()->cards(); }
  bool readsWholeWall() {
    // Each poll reaches for the place behind the last card, which asks for the next page, until
    // the wall says that it has ended.
    return waitUntil([this] {
      browser->wall()->reach(wall().count());
      return browser->wall()->hasEnded();
    });
  }
  Cards newest(int count) {
    // The result is dereferenced at once, so this helper expects the query to succeed.
    return *wait(CatalogDb::page("xtream", films, Audience::current(),
                                 {.limit = count, .excludeAdult = false}));
  }
  void chatAnswers(const QString& content, Millis delay = {}) {
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
    // The fault replaces the answer of the chat address. The delay leaves time to act while the
    // question is still open.
    peers.setFault("/ai/chat", {.body = json::bytes({{"content", content}}), .delay = delay});
  }

  // The peers are declared before the browser, so they outlive it when the fixture is destroyed.
  Peers peers{{.size = {.films = 150, .series = 1}}};
  Store& store = Store::get();
  std::optional<CatalogBrowser> browser;
};

TEST_F(Browser, TellsAFailureOnlyWhileItHasNothingToShow) {
  peers.setFault("get_vod_streams", {.status = 503});
  open();
  ASSERT_TRUE(shows(CatalogBrowser::Failed));
  EXPECT_EQ(browser->error(), humanError(Failure::ofStatus(503)));

  peers.clearFaults();
  browser->retry();
  ASSERT_TRUE(shows(CatalogBrowser::Rows));

  // After eleven minutes the catalog is fetched again on opening. This time the rows from the
  // first import are there, so the failure must stay unseen.
  Clock::advance(11min);
  peers.setFault("get_vod_streams", {.status = 503});
  // The requests of the first part would otherwise satisfy the wait below at once.
  peers.clearRequests();
  ASSERT_TRUE(opensLoaded());
  // The view is judged only after the request has arrived and the import has finished. Otherwise
  // the test could pass before the failure had any chance to show.
  ASSERT_TRUE(waitUntil([this] {
    return peers.count("get_vod_streams") > 0 && !CatalogImport::get().busy("xtream");
  }));
  settle();
  EXPECT_EQ(browser->view(), CatalogBrowser::Rows);
}

TEST_F(Browser, AFailureEndsWithTheNetworksReturn) {
  peers.setFault("get_vod_streams", {.hangUp = true});
  open();
  ASSERT_TRUE(shows(CatalogBrowser::Failed));
  peers.clearFaults();
  // No retry is called here, so the recovery has to come from the browser itself once time has
  // moved on.
  Clock::advance(10s);
  EXPECT_TRUE(shows(CatalogBrowser::Rows));
}

TEST_F(Browser, EndsItsSkeletonWhenThereIsNothing) {
  // The portal replies properly but with empty lists, which has to end in a view of zero rows and
  // not in a failure or an endless wait.
  store.sources().add(sourceOf(peers.portal()));
  peers.setFault("action=get_categories", {.body = R"({"js":[]})"});
  peers.setFault("action=get_ordered_list", {.body = R"({"js":{"total_items":0,"data":[]}})"});
  open();
  ASSERT_TRUE(shows(CatalogBrowser::Rows));
  EXPECT_EQ(browser->rows()->rows()->count(), 0);
}

TEST_F(Browser, ShowsTheSnapshotOfTheLastVisitBeforeTheDatabase) {
  ASSERT_TRUE(opensLoaded());
  const int categories = browser->categories()->shownCount();
  // The snapshot is written some time after loading, so the second visit must wait until it can be
  // read back.
  ASSERT_TRUE(waitUntil([] {
    return wait(CatalogCache::readHome("xtream", films, Audience::current())).has_value();
  }));

  Clock::freeze();
  open();
  ASSERT_TRUE(shows(CatalogBrowser::Rows));
  // Rows are shown while the browser still waits, so they can only come from the snapshot.
  EXPECT_TRUE(browser->isWaiting());
  EXPECT_EQ(browser->categories()->shownCount(), categories);
  // A category gives at most one row, so a higher count proves that named rows were in the
  // snapshot as well.
  EXPECT_GT(browser->rows()->rows()->count(), categories);
}

TEST_F(Browser, JudgesAChildsListsByTheirCategoriesToo) {
  ASSERT_TRUE(opensLoaded());
  const QList<Category> categories = browser->categories()->shown();
  const QString horror = std::ranges::find(categories, "Horreur", &Category::name)->id;
  MediaItem film =
      wait(CatalogDb::page("xtream", films, Audience::current(), {.catId = horror}))->first().item;
  // With a harmless name, only the category can be the reason for keeping the film from a child.
  film.name = "Harmless";
  const QString list = CustomLists::emptySharedList().id;
  ASSERT_TRUE(wait(store.lists().toggle(list, film)));
  const auto showsList = [&] {
    using Rows = RowsModel<CatalogRow, &CatalogRow::id>;
    // The property returns the base model, and looking up an id needs the concrete type. The
    // prefix is the one that the list rows are built with.
    return static_cast<Rows*>(browser->rows()->rows())->indexOf("list:" + list) >= 0;
  };
  // The list is first seen by the grown-up profile, so its absence below is due to the child and
  // not to a list that was never shown.
  EXPECT_TRUE(waitUntil(showsList));

  ASSERT_TRUE(wait(store.profiles().add({.id = "milo", .name = "Milo", .kids = true})));
  store.profiles().select("milo");
  ASSERT_TRUE(opensLoaded());
  EXPECT_FALSE(showsList());
  EXPECT_FALSE(browser->rows()->isClosedToChild());
  // Before this the child has an open category. Closing it must be noticed without opening the
  // browser again.
  store.parental().setKidsCatOverride("milo", "Kids & Animation", false);
  EXPECT_TRUE(waitUntil([this] { return browser->rows()->isClosedToChild(); }));
}

TEST_F(Browser, PagesOnPastTitlesThatWereSeen) {
  ASSERT_TRUE(opensLoaded());
  QList<MediaItem> seen;
  // The newest titles fill the first page and five places of the second, so all of them come
  // before the first unseen one.
  for (const VariantGroup& card : newest(ResultsGrid::pageSize + 5)) seen << card.item;
  store.history().markSeen(seen, true);

  browser->drill()->reset({.unseenOnly = true});
  ASSERT_TRUE(waitUntil([this] { return wall().count() > 0; }));
  // The first page yields nothing, and the second yields its size less the 5 seen titles. A wall
  // that stopped after an empty page would stay at 0.
  EXPECT_EQ(wall().count(), ResultsGrid::pageSize - 5);
  ASSERT_TRUE(readsWholeWall());
  // There are 150 films, so a limit of 1000 takes in the whole catalog.
  EXPECT_EQ(wall().count(), newest(1000).size() - seen.size());
}

TEST_F(Browser, AddsTheMatchesOfOtherSourcesThoughTheirIdsAreTheSame) {
  // Both sources use the same panel, so a match has the same id in each and only the source tells
  // them apart.
  const Source twin = sourceOf(peers.panel(), "twin");
  store.sources().add(twin);
  wait(CatalogRefresh::ifDue(twin, films));
  store.sources().select("xtream");
  ASSERT_TRUE(opensLoaded());
  const auto cards = wait(CatalogDb::page("xtream", films, Audience::current(), {}));

  // The query is put in lower case to show that the search ignores case.
  browser->drill()->reset({.query = cards->first().item.name.toLower()});
  ASSERT_TRUE(readsWholeWall());
  const auto ofTwin = [this] {
    return std::ranges::count(wall().rows(), "twin", &TitleCard::sourceId);
  };
  EXPECT_GT(ofTwin(), 0);
  // Matches of the browsed source come before those of the others.
  EXPECT_EQ(wall().at(0).sourceId, "xtream");

  // The wall that is already open has to drop the twin's cards when the setting changes.
  store.settings().set(setting::searchAllSources, false);
  EXPECT_TRUE(waitUntil([&] { return ofTwin() == 0; }));
}

TEST_F(Browser, TakesAHiddenCategoryOutOfTheWallOfAllButNotOutOfItsOwn) {
  ASSERT_TRUE(opensLoaded());
  browser->openCategory({});
  ASSERT_TRUE(readsWholeWall());
  const int all = wall().count();
  // The count beside the categories has to agree with the wall once it is read to its end.
  EXPECT_EQ(browser->categories()->countOf({}), all);
  const QList<Category> categories = browser->categories()->shown();
  // This is taken before the category is hidden, as the measure for its own wall afterwards.
  const int itsOwn = browser->categories()->countOf(categories[1].id);

  ArrangedCategories(films, categories).setHidden(categories[1], true);
  // The wall and the count are updated separately, so each gets its own wait.
  EXPECT_TRUE(waitUntil([&] { return wall().count() < all; }));
  EXPECT_TRUE(waitUntil([&] { return browser->categories()->countOf({}) == wall().count(); }));
  browser->openCategory(categories[1].id);
  ASSERT_TRUE(readsWholeWall());
  EXPECT_EQ(wall().count(), itsOwn);
  EXPECT_EQ(browser->wallTitle(), categories[1].name);
}

TEST_F(Browser, AsksOnlyAboutTheTitleThatTheFocusRestsOn) {
  ASSERT_TRUE(opensLoaded());
  const auto series = [](const char* id) { return MediaItem{.kind = MediaKind::series, .id = id}; };
  Clock::freeze();
  TitlePreview& preview = *browser->preview();
  // Each of the first two titles loses the focus one millisecond before its rest is over, so
  // neither may lead to a request.
  for (const char* id : {"1", "2"}) {
    preview.pass(series(id));
    Clock::advance(TitlePreview::rest - 1ms);
  }
  MediaItem last = series("3");
  // The rating is set on the item itself, so it can be checked before any details arrive. It is
  // shown with a decimal comma.
  last.rating = 7.2;
  preview.pass(last);
  Clock::advance(TitlePreview::rest);

  EXPECT_EQ(preview.rating(), "7,2");
  ASSERT_TRUE(waitUntil([this] { return peers.count("series_id=3") == 1; }));
  // The total is checked too, because the count for title 3 would not reveal requests for 1 or 2.
  EXPECT_EQ(peers.count("get_series_info"), 1);
}

TEST_F(Browser, DescribesAListedTitleAndNotTheOneOfItsNumber) {
  ASSERT_TRUE(opensLoaded());
  const Cards two = newest(2);
  TitlePreview& preview = *browser->preview();
  Clock::freeze();
  // The first film is previewed beforehand, so its details are already tied to the id that the
  // listed film will carry.
  preview.pass(two[0].item);
  Clock::advance(TitlePreview::rest);
  MediaItem listed = two[1].item;
  listed.id = two[0].item.id; // its id in the source that it was listed from
  // The item goes through its stored form, as one read from a list does, and must still lead back
  // to the second film.
  preview.passCard(TitleCard::ofList(MediaItem::fromStored(listed.toStored())));
  Clock::advance(TitlePreview::rest);
  EXPECT_EQ(preview.item().name, listed.name);
  // The request has to carry the second film's real id, although the card was given the first
  // one's.
  EXPECT_TRUE(waitUntil([&] { return peers.count("vod_id=" + two[1].item.id) == 1; }));
}

TEST_F(Browser, ShowsTheTitlesThatTheChatNamesUnlessTheTextHasChanged) {
  ASSERT_TRUE(opensLoaded());
  const Cards named = newest(2);
  // The answer names the films in the reverse of catalog order, with two styles of numbering,
  // quotes and a line without a title. The order on the wall can thus only come from the answer.
  const QString answer = "1. " + named[1].item.name + "\n2) « " + named[0].item.name + " »\n-";
  chatAnswers(answer);
  browser->drill()->type("heist films");
  browser->ai()->start();
  ASSERT_TRUE(waitUntil([this] { return !browser->ai()->isBusy(); }));
  const auto placeOf = [&](int card) { return wall().indexOf(TitleCard::of(named[card]).key); };
  EXPECT_GE(placeOf(1), 0);
  EXPECT_GT(placeOf(0), placeOf(1));

  // The ten seconds keep the second question open, so going back has to end it and return to the
  // rows.
  chatAnswers(answer, 10s);
  browser->ai()->start();
  EXPECT_TRUE(browser->goBack());
  EXPECT_FALSE(browser->ai()->isBusy());
  EXPECT_EQ(browser->view(), CatalogBrowser::Rows);
}

TEST(AiAnswer, LosesItsNumbersAndQuotes) {
  // The single letter is too short for a title and the bare number leaves nothing, so both lines
  // vanish. The carriage returns must not stay in the titles.
  EXPECT_THAT(AiSearch::titlesIn("1. Heat\r\n2) « Ronin »\r\n- \"The Town\"\nX\n12.\n"),
              testing::ElementsAre("heat", "ronin", "the town"));
}

} // namespace
