/*
 * Checks that a child's profile meets "Harbour" and nothing else in the places that show kept
 * titles: home rows, downloads, history, lists and favourites. The fixture builds two sources with
 * catalogues, a kids profile and records that all claim one category. Each case's walk opens one
 * place and returns a function that reads its titles at the moment of the call. The single test
 * body polls that function, because the places fill themselves asynchronously.
 */
#include "base/files.h"
#include "catalog/catalog_db.h"
#include "downloads/downloads.h"
#include "downloads/views/download_list.h"
#include "home/rows/row_makers.h"
#include "library/favorites/my_list.h"
#include "library/history/viewing_history.h"
#include "library/lists/list_shelf.h"
#include "lists/list_detail.h"
#include "resume/resumable.h"
#include "support/testing.h"

#include <QTcpServer>

namespace {

/// What a child may meet of titles that were kept before their provider moved them, or that an
/// adult has kept. Only "Harbour" is for it, whatever category they were all stored with. The
/// provider is silent, so that channels can't be judged.
struct ChildsRoad {
  // Also becomes the name of the test case, so it has to be unique in the suite and made of
  // letters, digits or underscores.
  const char* name;
  /// Opens it; the answer tells the titles that it shows by now.
  std::function<std::function<QStringList()>()> walk;
};

// GoogleTest finds this by its name and signature when it prints a parameter; without it a failure
// would show the raw bytes of the struct.
void PrintTo(const ChildsRoad& road, std::ostream* out) { *out << road.name; }

class ChildsRoads : public testing::TestWithParam<ChildsRoad> {
protected:
  // Everything is in place before a walk runs. The catalogues are filled first, then the child is
  // selected, and only then are favourites and progress written, so they are written while the
  // child is the selected profile.
  ChildsRoads() {
    wait(store.init());
    // Nothing answers the connections: a request hangs, where a closed port would refuse it at
    // once. The port is picked by the system, so the address can be built only after listen().
    silent.listen(QHostAddress::LocalHost);
    const QString address = u"http://127.0.0.1:%1"_qs.arg(silent.serverPort());
    for (const char* id : {"other", "own"})
      store.sources().add({.id = id, .name = id, .url = address, .user = id});
    store.sources().select("own");
    // Id 2 stands for "Cellar" here and for "Attic" in the other source, id 3 exists only in the
    // other, and id 5, kept below, is in neither.
    stock("own", {{"1", "Harbour", "family"}, {"2", "Cellar", "horror"}, {"4", "Harbour 2", "x"}});
    stock("other", {{"2", "Attic", "horror"}, {"3", "Lantern", "horror"}});
    EXPECT_TRUE(wait(store.profiles().add({.id = "milo", .name = "Milo", .kids = true})));
    store.profiles().select("milo");

    // 365 days falls between the 300 and 430 that watchedAYearAgo() accepts, so the age alone
    // keeps no entry out of that row.
    const qint64 aYearAgo = Clock::nowMs() - 365 * 86'400'000LL;
    QList<MediaItem> kept;
    for (const auto& [id, name] : {std::pair{"1", "Harbour"},
                                   {"2", "Cellar"},
                                   {"3", "Lantern"},
                                   {"4", "Harbour 2"},
                                   {"5", "Gone"}}) {
      // "family" is claimed even for "Cellar", which the catalogue files under "horror". A place
      // that believed the kept record would show all five titles.
      kept << MediaItem{.id = id, .name = name, .categoryId = "family"};
      store.favorites().toggle(kept.last());
      // 60 of 600 seconds is a tenth of the way, so each title is begun and not finished.
      store.history().saveProgress({.id = id,
                                    .title = name,
                                    .positionSeconds = 60,
                                    .durationSeconds = 600,
                                    .updatedAt = aYearAgo,
                                    .sourceId = "own"});
    }
    EXPECT_TRUE(wait(store.lists().addAll(MediaList::sharedId, kept)));
    const QList channels{MediaItem{.kind = MediaKind::live, .id = "9", .name = "Owl TV"}};
    // Nothing is known of this channel, and that has to end in a refusal, not in a pass.
    EXPECT_TRUE(Remembered::get().permitted(channels).isEmpty());
  }

  // ASSERT_TRUE returns from the function it stands in, so it needs one that returns void and
  // can't be used in the constructor itself.
  static void stock(const QString& source,
                    const std::vector<std::tuple<const char*, const char*, const char*>>& films) {
    Cards cards;
    for (const auto& [id, name, category] : films) {
      const MediaItem film{.id = id, .name = name, .categoryId = category};
      cards.append({film, {film}});
    }
    ASSERT_TRUE(wait(
        CatalogDb::replaceAll(source, MediaKind::vod,
                              {{"family", "Family"}, {"horror", "Horror"}, {"x", "XXX"}}, cards)));
  }

  Store& store = Store::get();
  QTcpServer silent;
};

// The cast is unchecked: the model must really be a CardsModel.
QStringList titlesIn(const RowsModelBase* model) {
  QStringList titles;
  for (const TitleCard& card : static_cast<const CardsModel*>(model)->rows())
    titles << card.title();
  return titles;
}

QStringList titlesOf(const QList<WatchEntry>& entries) {
  QStringList titles;
  for (const WatchEntry& entry : entries) titles << entry.title;
  return titles;
}

// Makes one row without a home around it. The actions are static, so they outlive the returned
// content, whose tiles carry functions to be called later.
RowContent homeRow(const char* id, const MediaItem& reminded = {}) {
  static HomeActions actions;
  const HomeContent content;
  // Set for each kind of row; callers that don't ask for a reminder leave its title empty.
  const std::optional nudge = ListReminder::Nudge{9, reminded};
  return homeRowKind(id)->make({content, resumableTitles(), nudge, actions, true});
}

// The row is made anew at each call, so a poll sees what has been judged since the last one. Cards
// and tiles are both read, as a kind of row may fill either.
std::function<QStringList()> homeTitles(const char* id) {
  return [id] {
    const RowContent row = homeRow(id);
    QStringList titles;
    for (const TitleCard& card : row.cards) titles << card.title();
    for (const auto& entry : row.tiles) titles << entry.tile.title;
    return titles;
  };
}

/// What the home may remind of.
QStringList reminders() {
  QStringList titles;
  // Each title is offered on its own and counts as shown when the row has a tile for it.
  for (const auto& [id, name] : {std::pair{"1", "Harbour"}, {"2", "Cellar"}, {"5", "Gone"}})
    if (!homeRow("nudge", {.id = id, .name = name}).tiles.empty()) titles << name;
  return titles;
}

/// Of films that somebody else has downloaded.
QStringList downloads() {
  // Runs at the first call only; later polls read the same list, which goes on updating itself
  // between them.
  static const auto list = [] {
    Json stored = Json::array();
    // Id 1 comes twice, from "own" and from "removed", which is no source of the store. As one
    // "Harbour" is expected, the second must stay hidden.
    for (const auto& [id, source] : {std::pair{"1", "own"}, {"2", "own"}, {"1", "removed"}}) {
      // Source and id together keep the three files apart, as in "tavlo_own_1.mp4" and
      // "tavlo_removed_1.mp4".
      const QString path = downloadsFolder() + u"/tavlo_%1_%2.mp4"_qs.arg(source, id);
      std::ignore = Files::writeAtomic(path, "film");
      stored.push_back({{"id", id},
                        {"src", source},
                        {"title", id == std::string("1") ? "Harbour" : "Cellar"},
                        {"filePath", path},
                        {"status", "done"}});
    }
    // Has to precede init(), as nothing else here hands these records to Downloads.
    Store::get().preferences().setJson("tavlo_downloads_v2", stored);
    Downloads::get().init();
    auto list = std::make_unique<DownloadList>();
    list->setShown(true);
    return list;
  }();
  QStringList titles;
  const auto* rows = static_cast<const RowsModel<DownloadRow, &DownloadRow::key>*>(list->rows());
  for (const DownloadRow& row : rows->rows()) titles << row.title;
  return titles;
}

TEST_P(ChildsRoads, LeadToNothingThatNoCatalogShowsIt) {
  // The comparison is exact: a place that hides everything fails as surely as one that shows too
  // much or shows "Harbour" twice.
  const auto titles = GetParam().walk();
  // Sooner than the silent provider is given up.
  EXPECT_TRUE(waitUntil([&] { return titles() == QStringList{"Harbour"}; }, 20s))
      << titles().join(", ");
}

INSTANTIATE_TEST_SUITE_P(
    Home, ChildsRoads,
    testing::Values(ChildsRoad{"HomeList", [] { return homeTitles("mylist"); }},
                    ChildsRoad{"HomeHero", [] { return homeTitles("hero"); }},
                    ChildsRoad{"AYearAgo", [] { return homeTitles("nostalgia"); }},
                    ChildsRoad{"Reminder", [] { return reminders; }},
                    ChildsRoad{"Downloads", [] { return downloads; }},
                    ChildsRoad{"Continue",
                               [] { return [] { return titlesOf(resumableTitles()); }; }},
                    ChildsRoad{"History",
                               [] {
                                 // The returned function owns the opened object and so keeps it
                                 // alive while it loads. It is a shared pointer because
                                 // std::function needs something that can be copied.
                                 return [history = std::make_shared<ViewingHistory>()] {
                                   return titlesOf(history->row()->entries());
                                 };
                               }},
                    ChildsRoad{"ListPage",
                               [] {
                                 auto list = std::make_shared<ListDetail>();
                                 // The shared list is the one that the fixture filled with all
                                 // five titles.
                                 list->setListId(MediaList::sharedId);
                                 return [list] { return titlesIn(list->cards()); };
                               }},
                    ChildsRoad{"Lists",
                               [] {
                                 return [shelf = std::make_shared<ListShelf>()] {
                                   QStringList titles;
                                   const auto* lists =
                                       static_cast<const RowsModel<ListSummary, &ListSummary::id>*>(
                                           shelf->lists());
                                   for (const ListSummary& list : lists->rows())
                                     for (const MediaItem& item : list.newest) titles << item.name;
                                   return titles;
                                 };
                               }},
                    ChildsRoad{"Favorites",
                               [] {
                                 return [favorites = std::make_shared<MyList>()] {
                                   return titlesIn(favorites->titles());
                                 };
                               }}),
    [](const auto& test) { return std::string(test.param.name); });

} // namespace
