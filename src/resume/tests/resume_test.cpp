#include "base/endpoints.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "playback/testing/player_stand_in.h"
#include "resume/continue_row.h"
#include "resume/resume.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

namespace {

// Both sources are added under fixed ids, which the entries name in their sourceId. The page shows
// the row that the tests fill.
struct Resume : testing::Test {
  Resume() {
    wait(store.init());
    store.sources().add(sourceOf(peers.portal(), "portal"));
    store.sources().add(sourceOf(peers.panel(), "panel"));
    window.openQml(R"(
        import Tavlo.Resume
        Page {
            id: page
            property var continuing
            ContinueStrip { width: page.width; row: page.continuing; autofocus: true }
        })",
                   {{"continuing", QVariant::fromValue(&row)}});
  }

  // An entry stopped at 600 of 3000 seconds, from the panel unless a test changes it.
  WatchEntry begun(const QString& id, const QString& title, MediaKind kind = MediaKind::vod) const {
    return {.id = id,
            .kind = kind,
            .title = title,
            .url = peers.filmUrl(),
            .positionSeconds = 600,
            .durationSeconds = 3000,
            .sourceId = "panel"};
  }

  Peers peers{{.size = {.films = 10, .series = 1}}};
  Store& store = Store::get();
  // The window's page holds a pointer to this row, so it is declared first and outlives the
  // window.
  ContinueRow row{nullptr};
  TestWindow window;
  PlayerStandIn player;
};

TEST_F(Resume, ASeriesKeepsItsCardAndTheFocusWhenTheNextEpisodeTakesItsPlace) {
  row.show({begun("1", "Film"), begun("5_1", "Dark — S1E1", MediaKind::series)});
  ASSERT_TRUE(window.waitForFocus("Film"));
  // The focus starts on the film, so Right reaches the series and OK plays it.
  window.press("Right OK");
  ASSERT_TRUE(waitUntil([&] { return !player.played.empty(); }));
  EXPECT_EQ(player.played[0].startSeconds, 600);
  EXPECT_EQ(player.played[0].item->id, "5_1");

  // The series moves from second place to first and has another id, 5_2 for 5_1. A focus kept by
  // place would now be on the film, and one kept by id would be lost.
  row.show({begun("5_2", "Dark — S1E2", MediaKind::series), begun("1", "Film")});
  EXPECT_TRUE(window.waitFor("S1 · E2"));
  EXPECT_TRUE(window.waitForFocus("Dark"));
}

TEST_F(Resume, APortalsTitlePlaysFromItsSourceByANewLink) {
  const Catalog portal(*store.sources().byId("portal"));
  const auto category = wait(portal.categories(MediaKind::vod))->first();
  const auto films = *wait(portal.streams(MediaKind::vod, Audience::current(), category.id));
  WatchEntry entry = begun(films[0].id, films[0].name);
  entry.sourceId = "portal";
  // Nothing is served at this address, so the test passes only if a new link is asked for.
  entry.url = "http://127.0.0.1:1/spent";
  // The version differs from the entry's own id, so the checks below can tell the two apart: the
  // link has to follow the version, the item the entry.
  entry.versionId = films[1].id;

  wait(resumeEntry(entry));
  ASSERT_EQ(player.played.size(), 1);
  const PlayRequest& request = player.played[0];
  EXPECT_EQ(request.sourceId, "portal");
  EXPECT_TRUE(request.url.startsWith(peers.address()));
  // The first three characters of the id aren't part of the link. The dot after it keeps an id
  // ending in 1 from matching one that goes on, such as 12.
  EXPECT_TRUE(request.url.contains(films[1].id.mid(3) + u'.')) << "it goes on in its version";
  EXPECT_EQ(request.item->id, entry.id);
  EXPECT_EQ(request.versionId, entry.versionId);
}

TEST_F(Resume, AFilmStaysInItsVersionWhenItsAddressIsRenewed) {
  const Source panel = *store.sources().byId("panel");
  ASSERT_TRUE(wait(CatalogImport::get().run(panel, MediaKind::vod)).succeeded());
  const Cards cards = *wait(CatalogDb::page("panel", MediaKind::vod, Audience::current(), {}));
  // Takes the card with the most versions and plays its last. The assertion makes sure that this
  // isn't the version the card itself stands for.
  const auto card = std::ranges::max(cards, {}, [](auto& one) { return one.versions.size(); });
  ASSERT_NE(card.versions.last().id, card.item.id);

  WatchEntry entry = begun(card.item.id, card.item.name);
  entry.url = wait(Catalog(panel).playUrl(card.versions.last()));
  wait(resumeEntry(entry));
  ASSERT_EQ(player.played.size(), 1);
  // The entry was given no versionId, so its address alone tells which version was playing, and
  // renewing has to lead back to the same one.
  EXPECT_EQ(wait(player.played[0].renew()), entry.url);
}

TEST_F(Resume, NothingOpensForASourceThatIsGone) {
  WatchEntry entry = begun("1", "Film");
  entry.sourceId = "gone";
  wait(resumeEntry(entry));
  EXPECT_TRUE(player.played.empty());
  EXPECT_TRUE(window.waitFor("That source no longer exists"));
}

TEST_F(Resume, AnAgeLimitHoldsForWhatWasBegunBeforeIt) {
  ASSERT_TRUE(wait(store.profiles().add({.id = "lea"})));
  store.profiles().select("lea");
  store.parental().setAgeLimit("lea", 12);
  // Answers for this one path, which is why the backend is set to end in "/strict". The film is
  // rated 16 and the limit is 12, so it has to be refused.
  peers.serve("/strict/tmdb/match", R"({"found": true, "tmdb_id": 1, "cert": "16"})");
  Endpoints::set({.backend = peers.address() + "/strict"});
  // Not waited for, because the test itself has to answer the notice that comes up.
  detach(resumeEntry(begun("1", "Film")));
  EXPECT_TRUE(window.waitFor("For ages 16 and up"));
  window.press("OK");
  EXPECT_TRUE(player.played.empty());
}

TEST_F(Resume, TheMenuMakesTheSeriesAFavouriteAndRemovesTheEpisode) {
  store.history().saveProgress(begun("5_1", "Dark — S1E1", MediaKind::series));
  row.show(store.history().continueWatching());
  ASSERT_TRUE(window.waitForFocus("Dark"));

  window.press("Menu");
  ASSERT_TRUE(window.choose("Add to favorites"));
  ASSERT_TRUE(waitUntil([&] { return !store.favorites().items().isEmpty(); }));
  // The entry is episode 5_1, but the heart goes to the series, whose id is 5.
  EXPECT_EQ(store.favorites().items().first().id, "5");

  window.press("Menu");
  ASSERT_TRUE(window.choose("Remove from Continue watching"));
  EXPECT_TRUE(waitUntil([&] { return store.history().continueWatching().isEmpty(); }));
}

} // namespace
