#include "base/endpoints.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "catalog/catalog_refresh.h"
#include "catalog/portal_sync.h"
#include "sources/testing/peer_sources.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "store/title_in_use.h"
#include "support/testing.h"

namespace {

constexpr MediaKind films = MediaKind::vod;
const QString titleLists = "action=get_ordered_list";
const QString builtCatalog = "/stalker/catalog";

struct Refresh : testing::Test {
  explicit Refresh(PortalKind portal = PortalKind::Panel, int films = 60)
      : peers({.size = {.films = films, .series = 1}, .portal = portal}) {}

  void use(const Peers::Source& typed) {
    wait(Store::get().init());
    source = sourceOf(typed);
    Store::get().sources().add(source);
    QObject::connect(&CatalogImport::get(), &CatalogImport::stored, &listener,
                     [this](const QString&, MediaKind, bool isFinal) { steps += !isFinal; });
  }
  ImportStatus refresh() {
    peers.clearRequests();
    return wait(CatalogRefresh::ifDue(source, films)).status;
  }
  qint64 cards() { return wait(CatalogDb::signature(source.id, films))->count; }
  QString category(int place) {
    return QString::number(peers.household().filmCategories[place].id);
  }

  /// As if the last sync, long ago, had seen so many titles more in that category.
  void changeNotedTotal(const QString& categoryId, int by) {
    const QString key = "st_totals_" + source.id + "_vod";
    Json totals = *wait(Store::get().cache().readMap(key));
    totals[categoryId.toStdString()] = *json::integer(json::at(totals, categoryId)) + by;
    totals["_ts"] = 0;
    wait(Store::get().cache().write(key, totals));
  }

  void backendAnswers(const char* status, int titles) {
    Endpoints::set({.backend = peers.backendAddress(), .token = Peers::backendToken()});
    Json items = Json::array();
    for (int id = 1; id <= titles; ++id)
      items.push_back({{"id", id}, {"name", QString(4, QChar('a' + id))}, {"category_id", "1"}});
    peers.setFault(builtCatalog, {.body = json::bytes({{"status", status}, {"items", items}})});
  }

  Peers peers;
  Source source;
  int steps = 0;
  QObject listener;
};

struct RefreshOriginalPortal : Refresh {
  const FastClock clock; // the client pauses between its tries
  explicit RefreshOriginalPortal(PortalKind portal = PortalKind::Original) : Refresh(portal) {}
};

struct RefreshEachOriginalPortal : RefreshOriginalPortal, testing::WithParamInterface<PortalKind> {
  RefreshEachOriginalPortal() : RefreshOriginalPortal(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(EveryVersion, RefreshEachOriginalPortal,
                         testing::Values(PortalKind::Original, PortalKind::OriginalWithFiles));

TEST_F(Refresh, AsksAPanelOnceInTenMinutesUnlessTheCatalogIsEmpty) {
  use(peers.panel());
  EXPECT_EQ(refresh(), ImportStatus::Written);
  EXPECT_EQ(refresh(), ImportStatus::Unchanged);
  EXPECT_EQ(peers.count(), 0);

  Clock::advance(10min);
  peers.setFault("get_vod_streams", {.status = 503});
  EXPECT_EQ(refresh(), ImportStatus::Failed);
  EXPECT_EQ(cards(), 60);
  refresh();
  EXPECT_EQ(peers.count(), 0);

  peers.clearFaults();
  wait(CatalogRefresh::clearCaches(source.id));
  EXPECT_EQ(refresh(), ImportStatus::Written);
  wait(CatalogRefresh::clearCaches(source.id));
  EXPECT_EQ(refresh(), ImportStatus::Written);
}

TEST_F(Refresh, DownloadsAPlaylistAnewOnceTheCachesAreCleared) {
  use(peers.playlist());
  EXPECT_EQ(refresh(), ImportStatus::Written);
  peers.clearRequests();
  wait(CatalogRefresh::clearCaches(source.id));
  EXPECT_TRUE(waitUntil([this] { return cards() == 60; })) << "without anybody opening the films";
  EXPECT_EQ(peers.count("get.php"), 1);
}

TEST_F(Refresh, RenewsTheListsBesideAPlayerUnlessThatMayEndWhatPlays) {
  PlaybackPresence::get().opened();
  const auto isRenewed = [this] {
    wait(CatalogRefresh::renewAll([] {}));
    return CatalogImport::get().freshlyImported(source.id, films);
  };
  for (const auto& typed : {peers.panel(), peers.playlist(), peers.portal()}) {
    use(typed);
    refresh();
    Clock::advance(24h);
    Catalog::forget(source.id); // as after a start
    {
      const NetworkInUse film;
      EXPECT_FALSE(isRenewed()) << "it may need the whole line";
    }
    EXPECT_EQ(isRenewed(), source.type == SourceType::xtream);
    if (source.type != SourceType::m3u) continue;
    EXPECT_EQ(peers.count("get.php"), 1);
    std::ignore = wait(Catalog(source).categories(films)); // for the address of what plays
    EXPECT_TRUE(isRenewed());
  }
}

TEST_F(Refresh, FindsTheChannelsOfWhoKeepsASingleFilm) {
  use(peers.panel());
  refresh();
  Favorites& favorites = Store::get().favorites();
  const auto film = wait(CatalogDb::groupOf(source.id, Audience::unrestricted(), "100026", films));
  favorites.toggle(film->item);
  const auto channels = wait(Catalog(source).streams(MediaKind::live, Audience::unrestricted()));
  favorites.toggle(channels->first());

  peers.setPanelHabits({.hasNewIds = true});
  Clock::advance(24h);
  refresh();
  EXPECT_TRUE(waitUntil([&] { return !favorites.contains(channels->first()); }));
}

TEST_F(Refresh, FetchesFilmsOnceMoreWhoseIdsAreNewSinceThisMorning) {
  Clock::set(QDateTime({2031, 3, 9}, {8, 0}));
  Favorites& favorites = Store::get().favorites();
  const std::pair<Peers::Source, QString> cases[] = {{peers.panel(), "action=get_vod_streams"},
                                                     {peers.portal(), titleLists}};
  for (const auto& [typed, question] : cases) {
    SCOPED_TRACE(question);
    peers.setPanelHabits({});
    use(typed);
    refresh();
    const auto isFetched = [&] {
      peers.clearRequests();
      Clock::advance(10min);
      wait(CatalogRefresh::renewAll([] {}));
      return peers.count(question) > 0;
    };
    const auto channels = [this] {
      return *wait(Catalog(source).streams(MediaKind::live, Audience::unrestricted()));
    };
    for (const MediaItem& channel : channels().first(5)) favorites.toggle(channel);
    isFetched();
    EXPECT_FALSE(isFetched());

    peers.setPanelHabits({.hasNewIds = true});
    const QString before = favorites.items().first().id;
    channels();
    ASSERT_TRUE(waitUntil([&] { return favorites.items().first().id != before; }));
    EXPECT_TRUE(wait(CatalogRefresh::isComplete(source, films)));
    EXPECT_TRUE(isFetched());
    EXPECT_FALSE(isFetched());
  }
}

TEST_F(Refresh, ReadsAPortalStepByStepAndThenOnlyWhatChanged) {
  use(peers.portal());
  const qsizetype categories = peers.household().filmCategories.size();
  EXPECT_EQ(refresh(), ImportStatus::Written);
  EXPECT_EQ(cards(), 60);
  EXPECT_GT(steps, 2);

  refresh();
  EXPECT_EQ(peers.count(), 0);
  Clock::advance(PortalSync::currentFor);
  EXPECT_EQ(refresh(), ImportStatus::Unchanged);
  EXPECT_EQ(peers.count(titleLists), categories);

  for (const int by : {-1, 1}) { // it has grown; it has shrunk
    changeNotedTotal(category(1), by);
    EXPECT_EQ(refresh(), ImportStatus::Written);
    EXPECT_EQ(peers.count("category=" + category(2) + "&"), 1);
    EXPECT_GT(peers.count("category=" + category(1) + "&"), 1);
    EXPECT_EQ(cards(), 60);
  }
}

/// Its largest category has more pages than are read for the newest titles.
struct RefreshLongPortal : Refresh {
  RefreshLongPortal() : Refresh(PortalKind::Panel, 200) {}
};

TEST_F(RefreshLongPortal, HasAllFilmsAgainAfterAnEveningWithHalfOfThem) {
  use(peers.portal());
  refresh();
  const qint64 all = cards();
  for (const bool isHalved : {true, false}) {
    peers.setPanelHabits({.halvesLists = isHalved});
    Clock::advance(PortalSync::currentFor);
    refresh();
    EXPECT_EQ(cards() < all, isHalved);
  }
}

using Titles = QList<MediaItem>;

struct Night {
  const char* what;
  void (*undo)(Titles& all); ///< Makes today's list that of yesterday.
  bool bringsNewIds = false;
};

void rename(MediaItem& title, const QString& name) { title.raw.setText("name", name); }

const Night nights[]{{"renames all",
                      [](Titles& all) {
                        for (MediaItem& title : all) rename(title, title.rawName() + " FHD");
                      }},
                     {"translates some",
                      [](Titles& all) {
                        for (int i = 0; i < all.size(); i += 3)
                          rename(all[i], u"Film %1"_qs.arg(i));
                      }},
                     {"puts some up again",
                      [](Titles& all) {
                        for (int i = 0; i < all.size(); i += 3) all[i].id += "000";
                      }},
                     {"puts all up again",
                      [](Titles& all) {
                        for (MediaItem& title : all) title.id += "000";
                      },
                      true},
                     {"moves all ids on",
                      [](Titles& all) {
                        for (int i = 1; i < all.size(); ++i) std::swap(all[i].id, all[i - 1].id);
                      },
                      true}};

TEST_F(Refresh, ReadsAPortalAnewOnlyForNewIds) {
  use(peers.portal());
  refresh();
  const auto titles = [this] { return *wait(CatalogDb::ungrouped(source.id, films)); };
  const auto idsByName = [](const Titles& all) {
    QMap<QString, QString> ids;
    for (const MediaItem& title : all) ids[title.rawName()] = title.id;
    return ids;
  };
  const Titles today = titles();
  const auto categories = *wait(CatalogDb::catsOf(source.id, films));
  for (const auto& [what, undo, bringsNewIds] : nights) {
    SCOPED_TRACE(what);
    Titles yesterday = today;
    undo(yesterday);
    Cards cards;
    for (const MediaItem& title : std::as_const(yesterday)) cards << VariantGroup{title, {title}};
    ASSERT_TRUE(wait(CatalogDb::replaceAll(source.id, films, categories, cards)));

    Clock::advance(PortalSync::currentFor);
    refresh();
    EXPECT_EQ(peers.count(titleLists) > categories.size(), bringsNewIds);
    if (bringsNewIds) EXPECT_EQ(idsByName(titles()), idsByName(today));
  }
}

TEST_P(RefreshEachOriginalPortal, StoresTheSeriesAmongTheFilmsAsSeries) {
  use(peers.portal());
  const auto seasons = [this] {
    return *wait(CatalogDb::page(source.id, MediaKind::series, Audience::unrestricted(), {}));
  };
  EXPECT_EQ(refresh(), ImportStatus::Written);
  EXPECT_EQ(cards(), 60);
  const Cards before = seasons();
  ASSERT_FALSE(before.isEmpty());
  EXPECT_GT(wait(Catalog(source).seriesEpisodes(before.last().item.id))->size(), 1);

  EXPECT_EQ(wait(CatalogRefresh::ifDue(source, MediaKind::series)).status, ImportStatus::Unchanged);
  changeNotedTotal(category(1), -1);
  EXPECT_EQ(refresh(), ImportStatus::Written);
  EXPECT_EQ(seasons(), before);

  MediaItem kept = MediaItem::fromStored(before.last().item.toStored());
  kept.kind = films; // as an earlier version read it
  const auto card = wait(CatalogDb::groupOf(source.id, Audience::unrestricted(), kept.id));
  ASSERT_TRUE(card);
  EXPECT_TRUE(card->item.isSameTitle(kept));
}

TEST_P(RefreshEachOriginalPortal, TakesWhatIsKeptToNewIdsOnceNoTitleIsOpen) {
  use(peers.portal());
  refresh();
  const int ofAWholeList = peers.count(titleLists);
  Store& store = Store::get();
  for (const MediaKind kind : {films, MediaKind::series})
    for (const VariantGroup& card :
         *wait(CatalogDb::page(source.id, kind, Audience::unrestricted(), {})))
      store.favorites().toggle(card.item);
  const auto astray = [&] {
    QStringList names;
    for (const MediaItem& kept : store.favorites().items()) {
      const auto card =
          wait(CatalogDb::groupOf(source.id, Audience::unrestricted(), kept.id, kept.kind));
      if (!card || card->item.name != kept.name) names << kept.name;
    }
    return names.join(", ").toStdString();
  };

  peers.setPanelHabits({.hasNewIds = true});
  peers.clearRequests();
  Clock::advance(PortalSync::currentFor);
  std::optional<TitleInUse> title(std::in_place);
  steps = 0;
  auto sync = CatalogRefresh::ifDue(source, films);
  ASSERT_TRUE(waitUntil([&] { return peers.count(titleLists) == ofAWholeList; }));
  EXPECT_FALSE(waitUntil([&] { return steps > 0; }, 300ms));
  title.reset();
  EXPECT_EQ(wait(std::move(sync)).status, ImportStatus::Written);
  EXPECT_EQ(astray(), "");
}

TEST_P(RefreshEachOriginalPortal, FindsTheFilmOfAFileThatWasWatched) {
  use(peers.portal());
  refresh();
  const QString film = "st_" + QString::number(peers.household().films.first().id);
  const auto card = wait(CatalogDb::groupOf(source.id, Audience::unrestricted(), film + ":7"));
  ASSERT_TRUE(card);
  EXPECT_EQ(std::ranges::count(card->versions, film + ":7", &MediaItem::id), 1);
}

TEST_F(RefreshOriginalPortal, LeavesTheSeriesThatAPortalListsBesides) {
  use(peers.portal());
  const MediaItem own{.kind = MediaKind::series, .id = "st_1", .name = "Own", .categoryId = "9"};
  ASSERT_TRUE(
      wait(CatalogDb::replaceAll(source.id, MediaKind::series, {{"9", "Series"}}, {{own, {own}}})));
  peers.setFault("type=series&action=get_categories",
                 {.body = R"({"js":[{"id":"9","title":"Series"}]})"});
  EXPECT_EQ(refresh(), ImportStatus::Written);
  EXPECT_GT(cards(), 60);
  EXPECT_EQ(wait(CatalogDb::signature(source.id, MediaKind::series))->count, 1);
}

TEST_F(Refresh, KeepsTheTitlesOfACategoryThatThePortalFailsToSend) {
  use(peers.portal());
  refresh();
  const auto counts = *wait(CatalogDb::counts(source.id, films));
  wait(Store::get().sources().forceResync(source.id));
  const FastClock clock;
  // All pages of one category fail, or only the second page of all.
  for (const QString& missing : {"category=" + category(1) + "&", u"p=2&"_qs}) {
    peers.setFault(missing, {.status = 503, .after = missing.startsWith("cat") ? 1 : 0});
    EXPECT_EQ(refresh(), ImportStatus::Written);
    EXPECT_EQ(*wait(CatalogDb::counts(source.id, films)), counts);

    peers.clearFaults();
    EXPECT_EQ(refresh(), ImportStatus::Written);
    EXPECT_EQ(peers.count("category=" + category(4) + "&"), 1) << "it had come whole";
    EXPECT_EQ(refresh(), ImportStatus::Unchanged);
    wait(Store::get().sources().forceResync(source.id));
  }
}

TEST_F(Refresh, KeepsTheTitlesOfACategoryThatThePortalDoesNotList) {
  use(peers.portal());
  const auto listAll = [this](int but) {
    Json rows = Json::array();
    for (const auto& [id, name] : peers.household().filmCategories)
      if (id != but) rows.push_back({{"id", id}, {"title", name.toStdString()}});
    peers.setFault("action=get_categories", {.body = json::bytes({{"js", rows}})});
  };
  const Fault nothing{.body = R"({"js":[]})"};
  peers.setFault("action=get_categories", nothing);
  EXPECT_EQ(refresh(), ImportStatus::Failed);
  listAll(0);
  EXPECT_EQ(refresh(), ImportStatus::Written);
  const auto counts = *wait(CatalogDb::counts(source.id, films));
  const auto categories = wait(CatalogDb::catsOf(source.id, films))->size();

  for (const bool lacksAll : {false, true}) {
    changeNotedTotal(category(2), -1);
    listAll(category(1).toInt());
    if (lacksAll) peers.setFault("action=get_categories", nothing);
    EXPECT_EQ(refresh(), ImportStatus::Written);
    EXPECT_EQ(*wait(CatalogDb::counts(source.id, films)), counts);
    EXPECT_EQ(wait(CatalogDb::catsOf(source.id, films))->size(), categories);
  }
}

TEST_F(Refresh, FetchesTheFilmsOfAPageThatFailedOnceItAnswers) {
  use(peers.portal());
  peers.setFault("p=2&", {.status = 503});
  {
    const FastClock clock;
    EXPECT_EQ(refresh(), ImportStatus::Written);
  }
  EXPECT_LT(cards(), 60);
  peers.clearFaults();
  EXPECT_EQ(refresh(), ImportStatus::Written);
  EXPECT_EQ(cards(), 60);
}

TEST_F(Refresh, GoesOnWithAPortalsFirstFetchWhereItWasLeft) {
  use(peers.portal());
  Store::get().sources().add(sourceOf(peers.panel(), "other"));
  Store::get().sources().select(source.id);
  QObject::connect(
      &CatalogImport::get(), &CatalogImport::stored, &listener,
      [] { Store::get().sources().select("other"); }, Qt::SingleShotConnection);
  refresh();
  EXPECT_LT(cards(), 60);
  EXPECT_FALSE(wait(CatalogRefresh::isComplete(source, films)));

  Store::get().sources().select(source.id);
  EXPECT_EQ(refresh(), ImportStatus::Written);
  EXPECT_EQ(cards(), 60);
  EXPECT_TRUE(wait(CatalogRefresh::isComplete(source, films)));
  int askedOnce = 0; // for their total: these had come whole
  for (const auto& of : peers.household().filmCategories)
    askedOnce += peers.count(u"category=%1&"_qs.arg(of.id)) == 1;
  EXPECT_GE(askedOnce, 2);
}

TEST_F(Refresh, PollsTheBackendUntilItsCatalogOfThePortalIsReady) {
  use(peers.portal());
  backendAnswers("building", 5);
  auto sync = CatalogRefresh::ifDue(source, films);
  ASSERT_TRUE(waitUntil([&] { return steps == 1; }));

  const FastClock clock(5s);
  backendAnswers("building", 3);
  const int asked = peers.count(builtCatalog);
  ASSERT_TRUE(waitUntil([&] { return peers.count(builtCatalog) > asked + 1; }));
  EXPECT_EQ(steps, 1);

  backendAnswers("ready", 4);
  EXPECT_EQ(wait(std::move(sync)).n, 4);
  EXPECT_EQ(peers.count(titleLists), 0);
}

TEST_F(Refresh, APortalsTitlesAreNeverStoredWithoutTheirCategories) {
  use(peers.portal());
  backendAnswers("ready", 4);
  const auto listAs = [this](const char* js) {
    peers.setFault("action=get_categories", {.body = js});
    return refresh();
  };
  const auto forEverybody = [this] {
    return wait(CatalogDb::page(source.id, films, Audience::unrestricted(), {}))->size();
  };
  EXPECT_EQ(listAs(R"({"js":[]})"), ImportStatus::Failed);
  EXPECT_EQ(cards(), 0);
  EXPECT_EQ(listAs(R"({"js":[{"id":"*","title":"All"},{"id":"1","title":"Adults"}]})"),
            ImportStatus::Written);
  EXPECT_EQ(forEverybody(), 0);

  wait(Store::get().sources().forceResync(source.id));
  EXPECT_EQ(listAs(R"({"js":[]})"), ImportStatus::Written);
  EXPECT_EQ(cards(), 4);
  EXPECT_EQ(forEverybody(), 0);
}

} // namespace
