/*
 * Tests the search from the text to the shown cards with sources served by local peers, and the
 * channel index by itself on lists made by hand. The fixture fills a catalog directly, so no
 * import is needed, and filmsFound() turns a whole search into a list of titles that can be
 * compared. The channel tests need no store contents, since rules and channels are passed in.
 */
#include "catalog/catalog_db.h"
#include "search/search.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/testing/test_window.h"

namespace {

struct Searching : testing::Test {
  Searching() { wait(store.init()); }

  /// A new source with these films; the last one added is current.
  void stock(const Peers::Source& offer, const QStringList& titles) {
    store.sources().add(sourceOf(offer));
    Cards cards;
    for (const QString& title : titles) {
      // The id is the film's position, so ids repeat from one source to the next.
      const MediaItem film{.id = QString::number(cards.size()), .name = title};
      cards.append({film, {film}});
    }
    ASSERT_TRUE(
        wait(CatalogDb::replaceAll(store.sources().currentId(), MediaKind::vod, {}, cards)));
  }

  static QStringList filmsFound(Search& search, const QString& text) {
    search.searchFor(text);
    // Waits for every group, people and channels included, so that no answer comes after the
    // comparison.
    EXPECT_TRUE(waitUntil([&] { return !search.isBusy(); }));
    QStringList titles;
    for (const TitleCard& card : static_cast<CardsModel*>(search.films())->rows())
      titles << card.title() + (card.sourceLabel.isEmpty() ? "" : " (other)");
    return titles;
  }

  Store& store = Store::get();
  Peers peers{{.size = {.films = 5, .series = 1}}};
};

TEST_F(Searching, AccentsDoNotCountEvenAmongManyHitsAndTheVeryTitleComesFirst) {
  // Six of the seven hold "ete" once accents and case are gone, as in M-ete-or and Athl-ete;
  // "Otto" doesn't.
  stock(peers.panel(), {"Pete", "Meteor", "Veteran", "Deleted", "Athlete", "Été", "Otto"});
  Search search;
  for (const QString text : {"ete", "ÉTÉ"}) {
    const QStringList found = filmsFound(search, text);
    EXPECT_EQ(found.size(), 6);
    EXPECT_EQ(found.value(0), "Été");
  }
  // Signs without a letter or digit must find nothing, and must not upset the query.
  EXPECT_EQ(filmsFound(search, "[*"), QStringList());
}

TEST_F(Searching, OtherSourcesFollowUnlessSwitchedOffAndLateAnswersAreDropped) {
  // Stocked first, so the panel added next is the current source and this one becomes the other.
  stock(peers.playlist(), {"Harbour Lights"});
  stock(peers.panel(), {"Harbour", "Meteor"});
  Search search;
  // Not awaited: its answers may come during the next search, and "Meteor" must not turn up there.
  search.searchFor("meteor");
  EXPECT_EQ(filmsFound(search, "harb"), QStringList({"Harbour", "Harbour Lights (other)"}));
  store.settings().set(setting::searchAllSources, false);
  EXPECT_EQ(filmsFound(search, "harb"), QStringList{"Harbour"});
  // One letter is below the shortest text, so the query is cleared and the page is back at its
  // start.
  EXPECT_EQ(filmsFound(search, "h"), QStringList());
  EXPECT_EQ(search.state(), Search::Start);
}

TEST_F(Searching, ANewQuestionBeginsAtItsFirstCard) {
  QStringList titles;
  for (int film = 0; film < 30; ++film) titles << u"Harbour %1"_qs.arg(film);
  stock(peers.panel(), titles);
  TestWindow window;
  Page* page = window.openQml(R"(
      import Tavlo.Search
      Page {
          Pill { text: "Field"; autofocus: true }
          Search { id: search }
          SearchResults { y: 60; width: parent.width; height: 600; search: search }
      })");
  Search& search = *page->findChild<Search*>();
  ASSERT_EQ(filmsFound(search, "harbour").size(), 30);
  window.frame();
  // Walks far along the results first, so that the focus has a place to be wrongly taken back to.
  EXPECT_EQ(window.walk("Down Right*20 Up"), "Harbour 0 > Harbour 27 > Field");

  // "Harbour 1" is the very title; "Harbour 10" to "Harbour 19" merely begin so.
  ASSERT_EQ(filmsFound(search, "harbour 1").value(0), "Harbour 1");
  window.frame();
  EXPECT_EQ(window.press("Down"), "Harbour 1");
}

TEST(ChannelsByName, EitherNameFindsOneThatIsNotHidden) {
  const auto channel = [](const char* id, const char* name) {
    return MediaItem{.kind = MediaKind::live, .id = id, .name = name};
  };
  const QList all{channel("1", "Nocine"), channel("2", "FR| CINÉ Club"), channel("3", "Ciné 2"),
                  channel("4", "Первый"), channel("5", "##### CINE #####")};
  const ChannelIndex index(
      all, {Audience::unrestricted(), ChannelPrefs().hide(all[2]).rename(all[3], "Granny's"), {}});
  // "CINÉ Club" has a word that begins so and comes before "Nocine", which has it inside. "Ciné 2"
  // is hidden, and the row of signs is a heading.
  EXPECT_EQ(index.find("cine", 10), QList({all[1], all[0]}));
  // The provider's name still finds a channel that the user has renamed, in capitals and in
  // Cyrillic too.
  EXPECT_EQ(index.find("ПЕРВ", 10), QList{all[3]});
  EXPECT_EQ(index.find("granny", 10), QList{all[3]});
  EXPECT_EQ(index.find("--", 10), QList<MediaItem>());
}

TEST(ChannelsByName, AreFoundAsPeopleTypeThemTheBestFirst) {
  QList<MediaItem> channels;
  for (const char* name :
       {"FR| France 24 HD", "FR| France 2 HD", "FR| TF1 Séries Films", "FR| TF1 FHD", "AR| TELE 1",
        "FR| Arte", "IT| Rai 1 HD", "FR| CANAL+ Sport", "FR| CANAL+ (backup) HD",
        "FR| beIN SPORTS Max 10", "FR| beIN SPORTS 1 HD"})
    channels << MediaItem{.kind = MediaKind::live, .id = name, .name = name};
  const ChannelIndex index(channels, {});
  // Expected names are the whole answer in order, so one hit too many fails as well. "france2"
  // puts France 2 before France 24, though the list has them the other way round, and "bein 1"
  // must not find "Max 10".
  const std::pair<const char*, QString> cases[] = {
      {"france2", "FR| France 2 HD, FR| France 24 HD"},
      {"tf 1", "FR| TF1 FHD, FR| TF1 Séries Films"},
      {"rai1", "IT| Rai 1 HD"},
      {"canal plus", "FR| CANAL+ (backup) HD, FR| CANAL+ Sport"},
      {"bein 1", "FR| beIN SPORTS 1 HD"},
      {"arte", "FR| Arte"},
      {"fr tf1", "FR| TF1 Séries Films, FR| TF1 FHD"}};
  for (const auto& [typed, expected] : cases) {
    QStringList names;
    for (const MediaItem& channel : index.find(typed, 10)) names << channel.name;
    EXPECT_EQ(names.join(u", "), expected) << typed;
  }
}

} // namespace
