/*
 * Drives the catalog, the kept channels and the source doctor against local peers that act as a
 * panel, a playlist's server and a portal. A test makes a source from a peer's address, sets a
 * fault or a habit, calls the catalog and compares its answer or the number of requests that the
 * peers counted. What is remembered of a source outlives a `Catalog` object, so tests call
 * `Catalog::forget` where the next call has to begin as after a start. Where a pause or a timeout
 * matters, the test's clock is moved instead of waiting for it.
 */
#include "base/files.h"
#include "base/http.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "catalog/remembered.h"
#include "catalog/source_doctor.h"
#include "sources/lines/provider_lines.h"
#include "sources/m3u_service.h"
#include "sources/testing/peer_sources.h"
#include "store/personal/keys.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

namespace {

/// Whether the peers answer the address with a stream.
bool plays(const QString& url) {
  // The status alone isn't enough: the first read has to bring bytes too. A failed read is turned
  // into an empty one, so a 200 with nothing behind it counts as not playing.
  HttpStream stream({.url = url});
  const auto head = wait(stream.head());
  return head && head->status == 200 && !wait(stream.read()).valueOr({}).isEmpty();
}

struct Facade : testing::Test {
  // `lines` reaches the peers as their connection limit; a plain TEST_F builds the fixture with 0.
  // The peers are members and so exist before the store is started in the body.
  explicit Facade(int lines = 0)
      : peers({.size = {.films = 60, .series = 5}, .connectionLimit = lines}) {
    wait(Store::get().init());
  }
  Peers peers;
};

struct EveryKind : Facade, testing::WithParamInterface<SourceType> {
  /// Addresses are tried faster than a provider frees a line.
  EveryKind() : Facade(16) {}

  // Initialised after the base class, so the peers are there when the address is taken from them.
  Source source = sourceOf(GetParam() == SourceType::xtream ? peers.panel()
                           : GetParam() == SourceType::m3u  ? peers.playlist()
                                                            : peers.portal());

  /// A panel is imported, a playlist written; a portal's titles stay with the portal.
  QList<VariantGroup> firstCards() {
    const Catalog catalog(source);
    if (source.type == SourceType::stalker) return *wait(catalog.catalogGroups(MediaKind::vod));
    if (catalog.source().describesTitles())
      EXPECT_TRUE(wait(CatalogImport::get().run(source, MediaKind::vod)).succeeded());
    else
      EXPECT_TRUE(wait(CatalogDb::replaceAll(source.id, MediaKind::vod,
                                             *wait(catalog.categories(MediaKind::vod)),
                                             *wait(catalog.catalogGroups(MediaKind::vod)))));
    // Reads back what was just stored. The page's limit of 20 is also the least number of cards
    // that the caller accepts, so a short page fails there.
    return *wait(
        CatalogDb::page(source.id, MediaKind::vod, Audience::unrestricted(), {.limit = 20}));
  }
};

TEST_P(EveryKind, LeadsFromItsAddressToCardsThatPlay) {
  Store::get().sources().add(source);
  ASSERT_EQ(wait(Catalog(source).testConnection()), Connection::Works);
  const auto cards = firstCards();
  ASSERT_GE(cards.size(), 20);
  EXPECT_TRUE(
      std::ranges::any_of(cards, [](const auto& card) { return card.versions.size() > 1; }));
  const auto isFilm = [](const auto& card) { return card.item.ext != u"ts"; };
  EXPECT_TRUE(
      plays(wait(Catalog(source).playUrl(std::ranges::find_if(cards, isFilm)->versions[0]))));

  if (source.type == SourceType::m3u) return;
  const auto series = *wait(Catalog(source).streams(MediaKind::series, Audience::unrestricted()));
  auto episodes = *wait(Catalog(source).seriesEpisodes(series.first().id));
  // The household's episodes are compared by number alone, so those of season 0, which it doesn't
  // count, have to go first.
  episodes.removeIf([](const Episode& episode) { return episode.season == 0; }); // on the portal
  EXPECT_EQ(episodes.size(), DemoHousehold::episodes(peers.household().series.first()).size());
  EXPECT_TRUE(plays(wait(Catalog(source).episodePlayUrl(episodes.last()))));
}

TEST_P(EveryKind, PlaysStoredChannelsAndTheirArchiveRightAfterAStart) {
  auto channels = *wait(Catalog(source).streams(MediaKind::live, Audience::unrestricted()));
  channels.removeIf([](const MediaItem& channel) { return !channel.hasArchive; });
  // A programme of one hour that ended four hours ago, so it can come from the archive alone.
  const EpgProgram past{.start = Clock::now().addSecs(-5 * 3600),
                        .end = Clock::now().addSecs(-4 * 3600)};
  // Five, for a playlist's five modes.
  QList<int> steps;
  for (const MediaItem& listed : channels.first(5)) {
    // Goes through the stored form and back, as a favourite does between two starts. With the
    // source forgotten as well, the address has to be found from what that form holds.
    const auto favourite = MediaItem::fromStored(listed.toStored());
    Catalog::forget(source.id);
    EXPECT_TRUE(plays(wait(Catalog(source).playUrl(favourite)))) << listed.name;
    // Forgotten once more: finding the live address may have filled what is remembered, and the
    // archive's address has to be found without that too.
    Catalog::forget(source.id);
    EXPECT_TRUE(plays(wait(Catalog(source).timeshiftPlayUrl(favourite, past)).value_or("")))
        << listed.name;
    steps << Catalog(source).archiveStep(favourite);
  }
  // One step per channel, in the order of the list. The playlist's fifth mode is expected to give
  // 60 where its first four give 1; a portal gives 0 throughout.
  const std::map<SourceType, QList<int>> expected{{SourceType::m3u, {1, 1, 1, 1, 60}},
                                                  {SourceType::xtream, {60, 60, 60, 60, 60}},
                                                  {SourceType::stalker, {0, 0, 0, 0, 0}}};
  EXPECT_EQ(steps, expected.at(source.type));
}

TEST_P(EveryKind, TellsWhatIsWrongWithTheServer) {
  const QByteArray nothing = source.type == SourceType::m3u ? "#EXTM3U" : R"({"js":[]})";
  // A row gives the answer expected, the requests that the fault meets, the fault, and the step of
  // the clock. A 401 with a web page as its body is told from a bare 401 on a panel and a portal,
  // but a playlist counts as refused in both cases. The silent server has the largest step, 10 s,
  // because its answer is a timeout that has to run out on the clock.
  const struct {
    Connection expected;
    QString match;
    Fault fault;
    Millis step;
  } cases[] = {
      {Connection::Refused, "", {.status = 401}, 200ms},
      {Connection::Blocked, "", {.status = 403}, 200ms},
      {source.type == SourceType::m3u ? Connection::Refused : Connection::Blocked,
       "",
       {.status = 401, .body = "<html>Staff only</html>"},
       200ms},
      {Connection::Troubled, "", {.status = 503}, 200ms},
      {Connection::NotAProvider, "", {.body = "<html>It works!</html>"}, 0ms},
      {Connection::NoAnswer, "", {.silent = true}, 10s},
      {Connection::Empty,
       source.type == SourceType::m3u ? "" : "action=get_",
       {.body = source.type == SourceType::xtream ? "[]" : nothing},
       0ms},
  };
  for (const auto& [expected, match, fault, step] : cases) {
    const FastClock clock(step);
    // What was found in the row before must not answer for this one.
    Catalog::forget(source.id);
    peers.setFault(match, fault);
    EXPECT_EQ(wait(Catalog(source).testConnection()), expected);
    peers.clearFaults();
  }
  const FastClock clock;
  // Nothing is expected to listen on this port, so the connection itself fails. That is told from
  // `NoAnswer`, where the server is reached and then stays silent.
  source.url = "http://127.0.0.1:1";
  EXPECT_EQ(wait(Catalog(source).testConnection()), Connection::Unreachable);
}

INSTANTIATE_TEST_SUITE_P(Facade, EveryKind,
                         testing::Values(SourceType::xtream, SourceType::m3u, SourceType::stalker),
                         [](const auto& test) { return sourceTypeName(test.param).toStdString(); });

TEST_F(Facade, TellsAWrongLoginFromAnEndedSubscription) {
  Source source = sourceOf(peers.panel(Account::Expired));
  EXPECT_EQ(wait(Catalog(source).testConnection()), Connection::Expired);
  // Nothing is forgotten between the two calls, and the id stays the same: what was found with the
  // old password must not answer for the new one. An ended subscription is told only of a login
  // that is right.
  source.pass = "wrong";
  EXPECT_EQ(wait(Catalog(source).testConnection()), Connection::Refused);
}

TEST_F(Facade, TakesAPanelsPoliteRefusalForNoEmptyList) {
  const Catalog panel(sourceOf(peers.panel()));
  // Both bodies come where a list was asked for and without an error status. Read as a list they
  // would be an empty one, and the viewer would see a provider without channels instead of a
  // refusal.
  for (const char* body :
       {R"({"user_info":{"auth":0}})", R"({"user_info":{"auth":1,"status":"Expired"}})"}) {
    peers.setFault("action=", {.body = body});
    EXPECT_EQ(wait(panel.categories(MediaKind::live)).failure().kind, Failure::Refused);
    EXPECT_EQ(wait(panel.streams(MediaKind::live, Audience::unrestricted())).failure().kind,
              Failure::Refused);
  }
}

TEST_F(Facade, ACategoryThatIsNotListedShowsNothingThatIsHidden) {
  const Source source = sourceOf(peers.panel());
  peers.setFault("action=get_live_categories",
                 {.body = R"([{"category_id":1,"category_name":"News"},
                              {"category_id":2,"category_name":"Sport"}])"});
  peers.setFault("action=get_live_streams",
                 {.body = R"([{"stream_id":1,"name":"A","category_ids":[1,99]},
                              {"stream_id":2,"name":"B","category_ids":[1,2]},
                              {"stream_id":3,"name":"C","category_ids":[99,1]},
                              {"stream_id":4,"name":"D","category_ids":[99]}])"});
  // Hides News, key 1. A and C lie in News and in 99, which the panel doesn't list, so 99 can't
  // open them, in whichever order the two come. B stays because Sport is open, and D because
  // nothing that it lies in is hidden.
  const Audience viewer(ParentalFilter::forAdults(), source.id,
                        {{source.id, {.keys = {QStringList{"1"}}}}});
  const auto shown = *wait(Catalog(source).streams(MediaKind::live, viewer));
  ASSERT_EQ(shown.size(), 2);
  EXPECT_EQ(shown[0].name + shown[1].name, "BD");
}

TEST_F(Facade, AsksForTheCategoriesBesideTheChannelsAndOnce) {
  const Source source = sourceOf(peers.panel());
  const QHash<QString, Audience::Hidden> hidden{{source.id, {.keys = {QStringList{"1"}}}}};
  // The last number is how many times the categories have to be asked for. An adult from whom
  // nothing is hidden needs none; hidden keys or a child's rules need them once.
  const std::tuple<ParentalFilter, QHash<QString, Audience::Hidden>, int> cases[] = {
      {ParentalFilter::forAdults(), {}, 0},
      {ParentalFilter::forAdults(), hidden, 1},
      {ParentalFilter::forKids({}), hidden, 1}};
  for (const auto& [rules, hiddenBySource, questions] : cases) {
    // Both answers are held back, so neither request can be waiting for the other's result. If
    // they were sent one after the other, the count below would stop at 1.
    peers.setFault("action=get_live_categories",
                   {.body = R"([{"category_id":2,"category_name":"Kids"}])", .silent = true});
    peers.setFault(
        "action=get_live_streams",
        {.body = R"([{"stream_id":1,"name":"Owl TV","category_ids":[2,1]}])", .silent = true});
    peers.clearRequests();
    auto channels = Catalog(source).streams(MediaKind::live, {rules, source.id, hiddenBySource});
    EXPECT_TRUE(waitUntil([&] { return peers.count() == 1 + questions; }, 5s));
    peers.clearFaults();
    // The one channel lies in the hidden 1 and in 2, which is listed as Kids and open, so it is
    // shown in all three rows.
    EXPECT_EQ(wait(std::move(channels))->size(), 1);
    EXPECT_EQ(peers.count("categories"), questions);
  }
}

TEST_F(Facade, DownloadsAPlaylistOnceAndAgainAfterAFailure) {
  const Source source = sourceOf(peers.playlist());
  // The fault ends after one request. The failed login must not be remembered, or the calls that
  // follow would fail as well.
  peers.setFault("get.php", {.status = 500, .times = 1});
  EXPECT_FALSE(wait(Catalog(source).authenticate()));
  // Both are begun before either is waited for, so they need the playlist at the same time and
  // have to share one download.
  auto channels = Catalog(source).guideChannels();
  auto guide = Catalog(source).playlistGuideUrl();
  EXPECT_EQ(wait(std::move(channels))->first().tvgId, peers.household().channels.first().guideId);
  EXPECT_TRUE(wait(std::move(guide))->contains("xmltv.php"));
  EXPECT_TRUE(wait(Catalog(source).authenticate()));
  // One download failed and one succeeded; the last login check was answered from the second.
  EXPECT_EQ(peers.count("get.php"), 2);
}

TEST_F(Facade, WhatWasKeptOfAPlaylistOutlivesItsAddresses) {
  peers.setPlaylistHabits({.freshTokens = true, .wantsHeaders = true, .isTerse = true});
  const Source source = sourceOf(peers.packedPlaylist());
  const auto listed = [&](MediaKind kind) {
    return *wait(Catalog(source).streams(kind, Audience::unrestricted()));
  };
  EXPECT_EQ(listed(MediaKind::series).size(), 12) << "each episode of them stands alone";
  const QList<MediaItem> kept = listed(MediaKind::live).first(4) + listed(MediaKind::vod).first(4);
  const auto episode =
      wait(Catalog(source).seriesEpisodes(listed(MediaKind::series)[0].id))->first();
  // This address works now and has to be dead at the end. That shows that the kept items were led
  // to new addresses and didn't just go on using the old ones.
  const QString address = wait(Catalog(source).playUrl(kept[0]));
  EXPECT_TRUE(plays(address));

  // Makes the next call fetch the playlist again, and with `freshTokens` that ends the addresses
  // given out so far.
  Catalog::forget(source.id);
  for (const MediaItem& item : kept)
    EXPECT_TRUE(plays(wait(Catalog(source).playUrl(MediaItem::fromStored(item.toStored())))))
        << item.name;
  EXPECT_TRUE(plays(wait(Catalog(source).episodePlayUrl(episode))));
  EXPECT_FALSE(plays(address));
}

TEST_F(Facade, ARefusedAddressHasItsPlaylistFetchedAnewOnceInTenMinutes) {
  peers.setPlaylistHabits({.freshTokens = true});
  const Source source = sourceOf(peers.playlist());
  const Catalog catalog(source);
  const auto channels = *wait(catalog.streams(MediaKind::live, Audience::unrestricted()));
  const auto addressOf = [&](int place) { return wait(catalog.playUrl(channels[place])); };
  // Fetches the playlist past the catalog, which doesn't learn of it. The peers then give out new
  // tokens, and the addresses that the catalog holds are refused.
  const auto fetchElsewhere = [&] { EXPECT_TRUE(wait(Http::fetch({.url = source.url}))); };
  const QStringList ended{addressOf(0), addressOf(1)};
  fetchElsewhere();
  EXPECT_FALSE(plays(ended[0]));
  // Two channels are refused at nearly the same time, as happens with two players. Both searches
  // are begun before either is waited for and have to share one fetch.
  auto first = Catalog::findNewAddress(ended[0]), second = Catalog::findNewAddress(ended[1]);
  EXPECT_TRUE(wait(std::move(first)) && wait(std::move(second)));
  EXPECT_EQ(wait(catalog.standing()), Connection::Works);
  EXPECT_TRUE(plays(addressOf(0)) && plays(addressOf(1)));
  // The first listing, the fetch elsewhere and the one fetch for both refused addresses make
  // three. `standing` and the two new addresses were answered without a further one.
  EXPECT_EQ(peers.count("get.php"), 3);

  fetchElsewhere();
  EXPECT_FALSE(wait(Catalog::findNewAddress(addressOf(0)))) << "it would never end";
  Clock::advance(10min);
  EXPECT_TRUE(wait(Catalog::findNewAddress(addressOf(0))) && plays(addressOf(0)));
  // Without tokens the next fetch still gives an address unlike the one held, which has a token,
  // so it counts as new. The fetch after that brings the same address again, and fetching can't
  // help against its refusal.
  peers.setPlaylistHabits({});
  Clock::advance(10min);
  EXPECT_TRUE(wait(Catalog::findNewAddress(addressOf(0)))) << "without a token";
  Clock::advance(10min);
  EXPECT_FALSE(wait(Catalog::findNewAddress(addressOf(0)))) << "as before: it is truly refused";
}

TEST_F(Facade, APlaylistThatIsFetchedAnewKeepsItsCategoriesAndIsReplacedByNoNotice) {
  const Source source{.id = "a", .type = SourceType::m3u, .url = peers.address() + "/list.m3u"};
  const Catalog catalog(source);
  // `day` goes into the query of each address, so a list sold on another day gives its channels
  // new addresses, and that is what a renewal looks for.
  const auto sell = [&](const QStringList& groups, int day) {
    QString list;
    for (const QString& group : groups)
      list += u"#EXTINF:-1 group-title=\"%1\",%1 TV\nhttp://h/%1.ts?%2\n"_qs.arg(group).arg(day);
    peers.serve("/list.m3u", list.toUtf8());
  };
  const auto listed = [&] {
    QStringList names;
    const auto categories = *wait(catalog.categories(MediaKind::live));
    for (const Category& category : categories)
      for (const MediaItem& channel :
           *wait(catalog.streams(MediaKind::live, Audience::unrestricted(), category.id)))
        names << category.id + category.name + u':' + channel.name;
    return names.join(u' ');
  };
  sell({"News", "Sport"}, 1);
  const MediaItem news = wait(catalog.streams(MediaKind::live, Audience::unrestricted()))->first();
  // Ten minutes pass first, because a playlist isn't fetched anew twice within that time and the
  // answer would be no for that reason alone.
  const auto isRenewed = [&] {
    Clock::advance(10min);
    return wait(Catalog::findNewAddress(wait(catalog.playUrl(news))));
  };
  // News and Sport were first and second and keep the ids 1 and 2 wherever they stand now. Music
  // comes first in this list but gets the next free id, 3. The listing follows the new order.
  sell({"Music", "Sport", "News"}, 2);
  EXPECT_TRUE(isRenewed());
  EXPECT_EQ(listed(), "3Music:Music TV 2Sport:Sport TV 1News:News TV");
  // None of the known channels is in this answer. It is taken for a notice: the renewal fails, and
  // the list from before goes on being served.
  sell({"Your subscription has ended"}, 3);
  EXPECT_FALSE(isRenewed());
  EXPECT_EQ(listed(), "3Music:Music TV 2Sport:Sport TV 1News:News TV");
}

TEST_F(Facade, WhatAnEarlierVersionKeptOfAPlaylistOutlivesItsSellersChanges) {
  const Source source = sourceOf(peers.playlist());
  Store& store = Store::get();
  store.sources().add(source);
  const auto listed = [&](const PlaylistHabits& habits, MediaKind kind) {
    peers.setPlaylistHabits(habits);
    Catalog::forget(source.id);
    return *wait(Catalog(source).streams(kind, Audience::unrestricted()));
  };
  const QList<MediaItem> channels = listed({.namesakes = 2}, MediaKind::live);
  const auto films = *wait(Catalog(source).streams(MediaKind::vod, Audience::unrestricted()));
  // Places 0 and 2 share their names with the title that follows them, which the two assertions
  // check. A search by name alone could therefore lead to the wrong one.
  const QList<MediaItem> kept{channels[0], channels[5], films[0]}; // the first of two "Arena 1" …
  ASSERT_EQ(channels[1].name, kept[0].name);
  ASSERT_EQ(films[1].name, kept[2].name);
  // Only the path is compared. The host and the token may change while the title stays the same,
  // and both lie outside the path.
  const auto placeOf = [&](const MediaItem& item) {
    return QUrl(wait(Catalog(source).playUrl(item))).path();
  };
  QStringList places;
  for (const MediaItem& item : kept) places << placeOf(item);
  Json favorites = storedItems(kept);
  // Takes the group out of the stored favourites, so that they can't be found by it.
  for (Json& favorite : favorites) favorite.erase("group");
  // The ids file as the first listing left it. The rounds below run with it put back and again
  // without it.
  const QByteArray notes = Files::read(M3uService::idsFile(source.id)).valueOr({});

  // `noted` and `elsewhere` hold places in `kept`: those found with the ids file and those found
  // without it. When its group is dropped, channel 0 must be missing and not be replaced by its
  // namesake, hence "12". After a move to another host, 0 and 2 can't be told from their namesakes
  // without the file, hence "1".
  const struct {
    const char* change;
    PlaylistHabits habits;
    QString noted, elsewhere; ///< which are found
  } cases[] = {
      {"a group is dropped", {.namesakes = 2, .droppedGroups = {"🇩🇪 Arena"}}, "12", "12"},
      {"groups are written anew", {.namesakes = 2, .hasNewGroups = true}, "012", "012"},
      {"another host", {.namesakes = 2, .hasMoved = true}, "012", "1"},
      {"tokens and a third film", {.freshTokens = true, .namesakes = 3}, "012", "1"},
  };
  for (const auto& [change, habits, noted, elsewhere] : cases)
    for (const QString* expected : {&noted, &elsewhere}) {
      // The file and the favourites are set before the listing, which forgets the source and
      // starts anew. Neither may carry over what the round before made of them.
      QFile::remove(M3uService::idsFile(source.id));
      if (expected == &noted)
        ASSERT_TRUE(Files::writeAtomic(M3uService::idsFile(source.id), notes));
      const QString key = Keys::of(Keys::favorites, source.id, store.profiles().currentId());
      store.preferences().setJson(key, favorites);
      // Called for its effect: it sets the habits and fetches the playlist in its new form before
      // the places are asked for.
      std::ignore = listed(habits, MediaKind::live);
      QString found;
      // A title that now leads elsewhere adds "another" and its path, so a wrong match fails the
      // comparison and shows where it went. One that isn't found adds nothing.
      for (int place = 0; place < kept.size(); ++place)
        if (const QString now = placeOf(kept[place]); !now.isEmpty())
          found += now == places[place] ? QString::number(place) : u"another "_qs + now;
      EXPECT_EQ(found, *expected) << change;
    }
}

TEST_F(Facade, AChildsKeptChannelsAreJudgedByThePlaylistOfToday) {
  const Source source{.id = "a", .type = SourceType::m3u, .url = peers.address() + "/list.m3u"};
  const Audience child(ParentalFilter::forKids({}), source.id);
  const auto kept = [&](const QStringList& groups) {
    QByteArray list = "#EXTM3U\n";
    for (const QString& group : groups)
      list += uR"(#EXTINF:-1 group-title="%1",%1 1%2http://tv.test/%1.ts%2)"_qs.arg(group, "\n")
                  .toUtf8();
    peers.serve("/list.m3u", list);
    Catalog::forget(source.id);
    // Static, so the first call alone fills it. The second call judges these old items, Kids 1 and
    // News 1, by a playlist that now begins with Action. If a category were known by its place in
    // the list, News, second before, would now pass for Kids, which is second today.
    static const auto all =
        *wait(Catalog(source).streams(MediaKind::live, Audience::unrestricted()));
    QStringList names;
    for (const auto& channel : *wait(Catalog(source).keptChannels(child, all)))
      names << channel.name;
    return names;
  };
  EXPECT_EQ(kept({"Kids", "News"}), QStringList{"Kids 1"});
  EXPECT_EQ(kept({"Action", "Kids", "News"}), QStringList{"Kids 1"});
}

TEST_F(Facade, AChildKeepsAPanelsChannelOnlyWhileItsCategoryIsOpen) {
  const Source panel = sourceOf(peers.panel());
  const Audience child(ParentalFilter::forKids({}), panel.id);
  const auto inCategory = [&](DemoHousehold::Theme theme) {
    return std::ranges::find(peers.household().channels, theme, &DemoHousehold::Channel::theme)
        ->categoryId;
  };
  const int kids = inCategory(DemoHousehold::Theme::Kids);
  const int news = inCategory(DemoHousehold::Theme::News);
  const MediaItem kept{.kind = MediaKind::live, .id = "5", .name = "Owl TV"};
  struct Row {
    int before, now;
    bool isShown;
  };
  // What counts is the category of today. A channel that moved from Kids to News is lost to the
  // child, and one that moved from News to Kids is shown although it was stored under a closed
  // category.
  for (const auto& [before, now, isShown] :
       {Row{kids, kids, true}, Row{kids, news, false}, Row{news, kids, true}}) {
    const auto row = uR"([{"stream_id":5,"name":"Owl TV","category_id":"%1"}])"_qs.arg(now);
    peers.setFault("action=get_live_streams", {.body = row.toUtf8()});
    // Asked for the old category alone, the panel lists the channel if it is still there and
    // otherwise gives an empty list. The whole list above tells where it is now.
    peers.setFault(u"category_id=%1"_qs.arg(before), {.body = now == before ? row.toUtf8() : "[]"});
    MediaItem channel = kept;
    channel.categoryId = QString::number(before);
    EXPECT_EQ(wait(Catalog(panel).keptChannels(child, {channel}))->size(), isShown);
    peers.clearFaults();
  }
}

TEST_F(Facade, AMinorsKeptChannelsWaitUntilItCanBeToldWhomTheyAreFor) {
  Store& store = Store::get();
  store.sources().add(sourceOf(peers.panel()));
  const auto kept = [&](DemoHousehold::Theme theme) {
    const auto& channel =
        *std::ranges::find(peers.household().channels, theme, &DemoHousehold::Channel::theme);
    // Both channels have the same neutral name, so nothing but the category can give the adult one
    // away.
    return MediaItem{.kind = MediaKind::live,
                     .id = QString::number(channel.id),
                     .name = "One",
                     .categoryId = QString::number(channel.categoryId)};
  };
  const QList<MediaItem> channels{kept(DemoHousehold::Theme::Adult),
                                  kept(DemoHousehold::Theme::News)};
  ASSERT_TRUE(wait(store.profiles().add({.id = "lea"})));
  store.profiles().select("lea");
  store.parental().setAgeLimit("lea", 12);
  // Holds back the panel's answers, so there is a time in which the categories aren't known yet.
  peers.setFault("player_api.php", {.delay = 12s});
  const FastClock clock(100ms);
  const auto shown = [&] { return Remembered::get().permitted(channels); };
  bool isEverAdult = false;
  // Looks at each poll and not just at the end. The adult channel must not appear even for a
  // moment while the panel hasn't answered, and the other one has to come once it has.
  EXPECT_TRUE(waitUntil([&] {
    isEverAdult = isEverAdult || shown().contains(channels[0]);
    return shown() == channels.mid(1);
  }));
  EXPECT_FALSE(isEverAdult);
}

TEST_F(Facade, TheDoctorFindsOutHowManyLinesThereAre) {
  const FastClock clock(100ms);
  // The first and the third channel don't play, so the doctor has to go on to others both for its
  // measurement and for its second connection.
  for (const int dead : {0, 2})
    peers.setFault(u"/%1."_qs.arg(peers.household().channels[dead].id), {.status = 404});
  for (const Account account : {Account::Good, Account::OneConnection, Account::Portal}) {
    const auto typed = account == Account::Portal ? peers.portal() : peers.panel(account);
    const auto found = wait(SourceDoctor::run(sourceOf(typed)));
    EXPECT_GE(found.apiMs, 0);
    EXPECT_GT(found.mbps, 0);
    EXPECT_EQ(found.singleConnection, account != Account::Good);
    // The doctor has to give its streams back. Waiting for that also keeps the lines of one round
    // out of the next.
    EXPECT_TRUE(waitUntil([&] { return peers.openStreams(account) == 0; }));
  }
  // Now no channel plays. Nothing can be measured, and whether a second connection is allowed
  // stays open instead of being answered with no.
  peers.setFault("/live/", {.status = 404});
  const auto found = wait(SourceDoctor::run(sourceOf(peers.panel())));
  EXPECT_EQ(found.mbps, -1);
  EXPECT_EQ(found.singleConnection, std::nullopt);
}

TEST_F(Facade, TheDoctorTellsOfALoginThatIsWrong) {
  I18n::setLang(AppLang::en);
  for (const auto& typed : {peers.panel(), peers.playlist()}) {
    Source source = sourceOf(typed);
    EXPECT_EQ(wait(Catalog(source).standing()), Connection::Works);
    // A panel's password lies in its own field, a playlist's in its address, so both are changed.
    // The new id keeps what was remembered of the working login from answering.
    source.pass = "changed";
    source.url.replace(u"password="_qs, u"password=changed"_qs);
    source.id += "-changed";
    const auto found = wait(SourceDoctor::run(source));
    EXPECT_THAT(found.refusal.toStdString(), testing::HasSubstr("rejected by the server"));
    // The refusal reads the same for both, but the flag that blames the login is set for the panel
    // alone.
    EXPECT_EQ(found.isLoginWrong, source.type == SourceType::xtream);
  }
}

TEST_F(Facade, TheDoctorKnowsAnEndedSubscriptionByWhateverItsPanelAnswers) {
  I18n::setLang(AppLang::en);
  const auto refusal = [this] {
    return wait(SourceDoctor::run(sourceOf(peers.panel(Account::Expired)))).refusal.toStdString();
  };
  EXPECT_THAT(refusal(), testing::HasSubstr("has expired"));
  // Meets only requests that name an action. The account's own answer, which is asked for without
  // one, still tells that the subscription has ended, and it has to outweigh an empty list here
  // and a list with a channel below.
  peers.setFault("action=", {.body = "[]"});
  EXPECT_THAT(refusal(), testing::HasSubstr("has expired"));
  peers.setFault("action=get_live_streams", {.body = R"([{"stream_id":1,"name":"Solenne"}])"});
  EXPECT_THAT(refusal(), testing::HasSubstr("has expired"));
}

TEST_F(Facade, TheDoctorSaysWhereAPortalHasMovedTo) {
  I18n::setLang(AppLang::en);
  peers.setFault("", {.body = "Authorization failed."});
  // The move to another host has to be named, not the failed authorization that the portal's other
  // answers speak of.
  peers.setFault("action=", {.redirects = 1, .toAnotherHost = true});
  EXPECT_THAT(wait(SourceDoctor::run(sourceOf(peers.portal()))).refusal.toStdString(),
              testing::HasSubstr("has moved"));
}

TEST_F(Facade, TheDoctorLeavesARecordingItsOnlyLine) {
  const Source source = sourceOf(peers.panel());
  const LineAccount account = LineAccount::of(source);
  ProviderLines::get().noteLimit(account, 1);
  // Holds the one line until the test ends. The callback fails the test when it is called, so the
  // doctor mustn't ask the recording to make way.
  const LineLease recording =
      ProviderLines::get().request({account, LineUse::Recording, {}, "News"}, [] { FAIL(); });
  EXPECT_EQ(wait(SourceDoctor::run(source)).lineHolder, "News");
  EXPECT_EQ(peers.count("/live/"), 0);
}

TEST_F(Facade, TheDoctorMeasuresAnHlsChannelByItsSegments) {
  peers.serve("/list.m3u", "#EXTM3U\n#EXTINF:-1,One\n" + peers.address().toUtf8() + "/a/all.m3u8");
  // The addresses are relative at both levels: `hd/one.m3u8` is meant from `/a/`, and `1.ts` from
  // `/a/hd/`. Each has to be resolved against the list that it stands in, and the second list also
  // ends its lines with CRLF.
  peers.serve("/a/all.m3u8", "#EXTM3U\n#EXT-X-STREAM-INF:BANDWIDTH=1\nhd/one.m3u8\n");
  peers.serve("/a/hd/one.m3u8", "#EXTM3U\r\n#EXTINF:2,\r\n1.ts\r\n#EXTINF:2,\r\n2.ts\r\n");
  peers.serve("/a/hd/1.ts", QByteArray(250'000, 'G'));
  peers.serve("/a/hd/2.ts", QByteArray(250'000, 'G'));
  Clock::freeze(); // All of it then counts as one millisecond.
  const Source source{.id = "a", .type = SourceType::m3u, .url = peers.address() + "/list.m3u"};
  const auto found = wait(SourceDoctor::run(source));
  // Two segments of 250,000 bytes are 4,000,000 bits, and in one millisecond that makes 4,000
  // Mbit/s. The exact number also shows that the text of the lists isn't counted.
  EXPECT_EQ(found.mbps, 4000);
  EXPECT_EQ(found.singleConnection, std::nullopt);

  peers.setFault("/list.m3u", {.stallAfter = 5}); // a long one comes slowly
  EXPECT_GE(wait(SourceDoctor::run(source)).apiMs, 0);
  peers.setFault("/list.m3u", {.status = 503});
  EXPECT_EQ(wait(SourceDoctor::run(source)).apiMs, -1);
}

} // namespace
