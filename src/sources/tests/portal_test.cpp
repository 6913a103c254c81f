#include "peers/programme_times.h"
#include "sources/stalker_catchup.h"
#include "sources/stalker_rows.h"
#include "sources/stalker_service.h"
#include "sources/testing/peer_sources.h"
#include "support/testing.h"

namespace {

struct Portal : testing::Test {
  MediaItem channelWithArchive() {
    const auto channels = *wait(portal->streams(MediaKind::live, {}));
    return *std::ranges::find_if(channels, [](const auto& one) { return one.archiveDays > 1; });
  }

  std::shared_ptr<StalkerService> newClient() {
    return std::make_shared<StalkerService>(sourceOf(peers.portal()));
  }
  bool plays(StalkerService& client, const MediaItem& item) {
    return !wait(client.playUrl(item)).isEmpty();
  }

  Peers peers{{.size = {.films = 100, .series = 5, .channels = 400}}};
  std::shared_ptr<StalkerService> portal = newClient();
};

struct OriginalPortal : testing::Test {
  explicit OriginalPortal(PortalKind kind = PortalKind::Original)
      : peers({.size = {.films = 20, .series = 5}, .portal = kind}) {}

  const FastClock clock; // the client pauses between its tries
  Peers peers;
  std::shared_ptr<StalkerService> portal =
      std::make_shared<StalkerService>(sourceOf(peers.portal()));
};

struct PortalWithFiles : OriginalPortal {
  PortalWithFiles() : OriginalPortal(PortalKind::OriginalWithFiles) {}

  MediaItem titleOf(MediaKind kind, int id) {
    const auto titles = wait(portal->titles(MediaKind::vod, {}, 900))->items;
    const auto found = std::ranges::find(titles, "st_" + QString::number(id), &MediaItem::id);
    return found != titles.end() && found->kind == kind ? *found : MediaItem();
  }
};

TEST(PortalAddress, LosesThePortalsOwnPages) {
  const std::pair<QString, QString> cases[] = {
      {" h:88/stalker_portal/c/ ", "http://h:88"},
      {"https://h/tv/C?x=/c", "https://h/tv"},
      {"http://h/tv/stalker_portal/c/index.html", "http://h/tv"},
      {"http://h/portal.php", "http://h"},
      {"http://c", "http://c"},
  };
  for (const auto& [typed, base] : cases) EXPECT_EQ(StalkerSession::stalkerBase(typed), base);
  EXPECT_EQ(StalkerSession::normMac("00-1a-79-aB-cd-0e"), "00:1A:79:AB:CD:0E");
  EXPECT_EQ(StalkerSession::normMac(" 001a79abcd0 "), "001A79ABCD0");
}

TEST_F(Portal, OverlappingCallsShareOneWalkOverItsAddresses) {
  peers.setPortalPath("/c/portal.php");
  auto genres = portal->categories(MediaKind::live);
  auto films = portal->categories(MediaKind::vod);
  EXPECT_TRUE(wait(std::move(genres)));
  EXPECT_TRUE(wait(std::move(films)));
  EXPECT_EQ(peers.count("?type=stb&action=handshake&token&prehash=0&JsHttpRequest=1-xml"), 2);
  EXPECT_EQ(peers.count("/c/portal.php?type=stb&action=get_profile"), 1);
}

TEST_F(Portal, SaysWhereItHasMovedTo) {
  const FastClock clock;
  for (const Fault& answer : {Fault{.body = "Authorization failed."}, Fault{.status = 401},
                              Fault{.body = R"({"js":{"token":""}})"}}) {
    peers.clearFaults();
    peers.setFault("", answer);
    peers.setFault("action=", {.redirects = 1, .toAnotherHost = true});
    const Connection connection = wait(portal->testConnection());
    EXPECT_EQ(connection.outcome, Connection::Moved);
    EXPECT_THAT(connection.newAddress.toStdString(), testing::MatchesRegex("localhost:[0-9]+"));
  }
}

TEST_F(Portal, IsNotMissingWhenTheNetworkComesBackDuringTheWalk) {
  const FastClock clock;
  peers.setFault("/server/load.php", {.hangUp = true});
  const auto genres = wait(portal->categories(MediaKind::live));
  ASSERT_FALSE(genres);
  EXPECT_EQ(genres.failure().kind, Failure::Unreachable);
}

TEST_F(Portal, RenewsARejectedTokenOnceForAllCalls) {
  ASSERT_EQ(wait(portal->signIn()), Connection::Works);
  for (const auto how : {PortalRefusal::Nothing, PortalRefusal::Status, PortalRefusal::Text}) {
    peers.expirePortalToken(how);
    peers.clearRequests();
    auto genres = portal->categories(MediaKind::live);
    auto films = portal->categories(MediaKind::vod);
    EXPECT_TRUE(wait(std::move(genres)));
    EXPECT_TRUE(wait(std::move(films)));
    EXPECT_EQ(peers.count("action=handshake"), 1);
  }
}

TEST_F(Portal, TurnsAwayAnUnknownDevice) {
  Source mistyped = sourceOf(peers.portal());
  mistyped.mac.back() = u'0';
  const FastClock clock;
  EXPECT_EQ(wait(std::make_shared<StalkerService>(mistyped)->testConnection()),
            Connection::Refused);
}

TEST_F(Portal, ViewersTakeTheSessionFromAnotherTelevisionAndTheProgramWaits) {
  const MediaItem channel = channelWithArchive();
  const auto other = newClient();
  for (int turn = 0; turn < 2; ++turn) {
    EXPECT_TRUE(plays(*other, channel));
    EXPECT_TRUE(plays(*portal, channel));
    auto atOnce = other->playUrl(channel);
    EXPECT_TRUE(plays(*portal, channel));
    EXPECT_NE(wait(std::move(atOnce)), "");
  }
  EXPECT_TRUE(plays(*other, channel));
  peers.clearRequests();
  std::optional<int> total;
  whenDone(portal->firstPage(MediaKind::vod, {}),
           [&](const PortalFirstPage& page) { total = page.total; });
  EXPECT_FALSE(waitUntil([&] { return total || peers.count("action=handshake") > 0; }, 500ms));
  Clock::advance(5min);
  ASSERT_TRUE(waitUntil([&] { return total.has_value(); }));
  EXPECT_EQ(*total, peers.household().films.size());
  EXPECT_EQ(peers.count("action=handshake"), 1);
}

TEST_F(Portal, ListsTitlesInPageOrderUpToTheLimit) {
  peers.setFault("&p=2&", {.delay = 100ms});
  peers.setFault("&p=5&", {.body = "oops"});
  const auto films = *wait(portal->streams(MediaKind::vod, {}));
  EXPECT_EQ(peers.count("get_ordered_list"), 6);
  ASSERT_EQ(films.size(), 5 * 14);
  for (int i = 0; i < 4 * 14; ++i)
    ASSERT_EQ(films[i].id, "st_" + QString::number(peers.household().films[i].id));
}

TEST_F(Portal, PagesChannelsWhenItGivesNoWholeList) {
  for (const char* answer : {"", R"({"js":[]})"}) {
    peers.setFault("get_all_channels", {.body = answer});
    const auto client = newClient();
    peers.clearRequests();
    for (int turn = 0; turn < 2; ++turn)
      EXPECT_EQ(wait(client->streams(MediaKind::live, {}))->size(),
                peers.household().channels.size());
    EXPECT_EQ(peers.count("get_all_channels"), 1);
    EXPECT_EQ(peers.count("action=handshake"), 1) << "no answer is no lost session here";

    MediaItem kept = wait(client->streams(MediaKind::live, {}))->at(1);
    kept.raw = {};
    peers.clearRequests();
    EXPECT_NE(wait(newClient()->playUrl(kept)), "");
    EXPECT_EQ(peers.count("genre=*"), 0) << "its category tells enough";
    kept.categoryId = "999";
    EXPECT_NE(wait(newClient()->playUrl(kept)), "");
  }
}

TEST_F(OriginalPortal, PlaysWhatItListsWithAnAddressWithoutALink) {
  MediaItem channel = wait(portal->streams(MediaKind::live, {}))->at(1);
  const auto films = *wait(portal->streams(MediaKind::vod, {}));
  const auto film = *std::ranges::find_if(films, [](auto& one) { return one.raw.has("_url"); });
  EXPECT_TRUE(film.cover.startsWith(peers.address())) << film.cover;
  channel.raw = {}; // as a favourite is kept
  for (const MediaItem& item : {channel, film})
    EXPECT_TRUE(wait(portal->playUrl(item)).startsWith(peers.address() + "/open/"));
  EXPECT_EQ(peers.count("create_link"), 0);

  const auto linked = *std::ranges::find_if(films, [](auto& one) { return !one.raw.has("_url"); });
  EXPECT_TRUE(wait(portal->playUrl(linked)).startsWith(peers.address() + "/play/"));
}

TEST_F(OriginalPortal, HasTheSeasonsOfItsSeriesAmongTheFilms) {
  EXPECT_TRUE(wait(portal->categories(MediaKind::series))->isEmpty());
  const auto titles = wait(portal->titles(MediaKind::vod, {}, 900))->items;
  const auto season = std::ranges::find_if(
      titles, [](const MediaItem& one) { return one.name.contains(u"Saison 2"); });
  ASSERT_NE(season, titles.end());
  EXPECT_EQ(season->kind, MediaKind::series);

  MediaItem stored = *season; // before the last episodes came
  stored.raw.set("_episodes", {1});
  const auto episodes = wait(portal->listedSeries(stored))->episodes;
  ASSERT_GT(episodes.size(), 2);
  EXPECT_EQ(episodes[2].season, 2);
  EXPECT_EQ(episodes[2].episodeNum, 3);
  EXPECT_NE(wait(portal->episodePlayUrl(episodes[2])), "");
  EXPECT_EQ(peers.count("&series=3&"), 1);

  peers.setFault("search=", {.body = R"({"js":{"data":[]}})"});
  EXPECT_EQ(wait(portal->listedSeries(stored))->episodes.size(), 1);
}

TEST_F(PortalWithFiles, PlaysTheFilesOfAFilmAsItsVersions) {
  const int id = peers.household().films.first().id;
  const MediaItem film = titleOf(MediaKind::vod, id);
  EXPECT_EQ(peers.count("movie_id="), 0) << "nothing is asked ahead";
  EXPECT_NE(wait(portal->playUrl(film)), "");

  const auto versions = *wait(portal->filesOf(film));
  ASSERT_EQ(versions.size(), 2);
  EXPECT_EQ(versions[1].name, "720p / English");
  for (const MediaItem& listed : versions) {
    MediaItem kept = film;
    kept.id = listed.id;
    for (const MediaItem& version : {listed, kept}) {
      peers.clearRequests();
      EXPECT_NE(wait(portal->playUrl(version)), "");
      EXPECT_EQ(peers.count(u"cmd=/media/file_%1.mpg"_qs.arg(listed.id.section(':', 1))), 1);
    }
  }
}

TEST_F(PortalWithFiles, FindsTheEpisodesBelowTheSeasons) {
  const auto& series = peers.household().series.first();
  const MediaItem listed = titleOf(MediaKind::series, series.id);
  auto episodes = wait(portal->listedSeries(listed))->episodes;
  const auto aired = DemoHousehold::episodes(series);
  ASSERT_EQ(episodes.size(), 2 + aired.size());
  EXPECT_EQ(episodes[1].season, 0);
  EXPECT_EQ(episodes[1].episodeNum, 2);
  EXPECT_EQ(episodes.last().season, aired.last().season);
  EXPECT_EQ(episodes.last().episodeNum, aired.last().number);
  EXPECT_NE(wait(portal->episodePlayUrl(episodes.last())), "");
  EXPECT_EQ(peers.count("cmd=/media/file_" + QString::number(aired.last().id) + "0.mpg"), 1);

  peers.setFault("season_id=" + episodes.last().id.section(':', 1, 1), {.status = 503});
  EXPECT_FALSE(wait(portal->listedSeries(listed))) << "half a series has a wrong last episode";
}

TEST_F(PortalWithFiles, SaysThatAnAccountIsBlocked) {
  Source blocked = sourceOf(peers.portal());
  blocked.mac = blockedMac;
  EXPECT_EQ(wait(std::make_shared<StalkerService>(blocked)->testConnection()), Connection::Refused);
}

TEST_F(Portal, NeverHandsOnALocalFile) {
  const MediaItem channel = channelWithArchive();
  peers.setFault("create_link", {.body = R"({"js":{"cmd":"ffmpeg file:///etc/passwd"}})"});
  EXPECT_EQ(wait(portal->playUrl(channel)), "");
}

TEST_F(Portal, LooksForWhatIsOnInTodaysGuide) {
  const MediaItem channel = channelWithArchive();
  peers.clearRequests();
  EXPECT_TRUE(wait(portal->archiveProgramAt(channel, Clock::now())));
  EXPECT_GT(peers.count("date=" + Clock::now().date().toString(Qt::ISODate)), 0);
  EXPECT_EQ(peers.count("date="), peers.count(Clock::now().date().toString(Qt::ISODate)));
}

TEST_F(Portal, GathersItsArchiveDayByDay) {
  goBetweenProgrammes();
  const MediaItem channel = channelWithArchive();
  QList<EpgProgram> programs;
  int lists = 0;
  wait(portal->archivePrograms(channel, [&](const QList<EpgProgram>& found) {
    programs = found;
    return ++lists < 3;
  }));
  // Today, tomorrow, yesterday: all of yesterday is there, and nothing that hasn't ended.
  const qint64 midnight = Clock::now().date().addDays(-1).startOfDay().toSecsSinceEpoch();
  auto aired = DemoHousehold::programmes(*peers.household().channel(channel.id.mid(3).toInt()),
                                         midnight, Clock::nowMs() / 1000);
  aired.removeIf(
      [&](const auto& one) { return one.start < midnight || one.stop * 1000 > Clock::nowMs(); });
  EXPECT_EQ(programs.size(), aired.size());
}

TEST(PortalRows, ComeInManyTypes) {
  const std::pair<Json, int> days[] = {{30, 30}, {31, 2},  {"168", 7}, {" 5 ", 5},
                                       {2.9, 2}, {"x", 0}, {"inf", 0}, {nullptr, 0}};
  for (const auto& [value, count] : days) EXPECT_EQ(StalkerCatchup::archiveDaysOf(value), count);
  EXPECT_TRUE(StalkerCatchup::channelHasArchive({{"tv_archive", 0}, {"archive", "Yes"}}));

  const QDateTime start(QDate(2025, 3, 3), QTime(20, 0));
  for (const Json& row :
       {Json{{"id", 1}, {"time", "2025-03-03 20:00"}, {"time_to", "2025-03-03T20:30:00"}},
        Json{{"id", 1}, {"start_timestamp", start.toMSecsSinceEpoch()}, {"duration", "1800"}}}) {
    EXPECT_EQ(StalkerCatchup::programOf(row),
              (EpgProgram{"—", "", start, start.addSecs(1800), true, "1"}));
  }
  EXPECT_FALSE(StalkerCatchup::programOf({{"id", "null"}, {"start_timestamp", 5}}));

  const std::tuple<const char*, const char*, const char*> seasons[] = {{"123:2", "Season 1", "2"},
                                                                       {"123:0", "Season 1", "0"},
                                                                       {"9", "Saison 3", "3"},
                                                                       {"9", "Specials", "0"},
                                                                       {"9", "Pilot", "1"}};
  for (const auto& [id, name, season] : seasons) {
    const auto episodes =
        StalkerRows::episodesOf({{"id", id}, {"name", name}, {"series", {0, "2"}}}, "123");
    ASSERT_EQ(episodes.size(), 1);
    EXPECT_EQ(episodes[0].id, u"123:%1:2"_qs.arg(season));
  }
}

TEST(PortalArchive, MatchesAProgrammeByItsMiddle) {
  const auto at = [](int hour, int minute) {
    return QDateTime(QDate(2025, 3, 3), QTime(hour, minute));
  };
  Clock::freeze();
  const std::pair<QDateTime, QDateTime> cases[] = {
      {at(22, 0), at(20, 30)}, {at(20, 10), at(20, 10)}, {at(19, 50), at(20, 0)}};
  for (const auto& [now, expected] : cases) {
    Clock::set(now);
    EXPECT_EQ(StalkerCatchup::matchTime({.start = at(20, 0), .end = at(21, 0)}), expected);
  }
}

} // namespace
