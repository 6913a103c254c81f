/*
 * Speaks to the peers as their clients would and checks what the backend, picture proxy, panel,
 * portal, playlist archive and guides reply. Most checks use a single request through `get` or
 * `jsonAt`; a `Viewer` stands in where a stream must be held open or where its status is enough.
 * The tests that need peers make their own, so an ended subscription, changed ids or an expired
 * token don't reach the next test. The last test needs no server and looks at the generated
 * household directly.
 */
#include "asking.h"

#include <QImage>
#include <QSet>
#include <QXmlStreamReader>

TEST(Backend, WantsItsTokenAndKeepsDocumentsAsTheyCome) {
  Peers peers;
  const HttpHeaders token{{"X-Token", Peers::backendToken().toUtf8()},
                          {"Content-Type", "application/json"}};
  const auto post = [&](const QString& path, const QByteArray& body) {
    return ask({peers.backendAddress() + path, "POST", token, body}).status;
  };
  // A wrong token is refused with 403 even here, while the version below is given without one.
  EXPECT_EQ(get(peers.backendAddress() + "/health", {{"X-Token", "0"}}).status, 403);
  EXPECT_EQ(get(peers.backendAddress() + "/app/version").status, 200);
  // The token alone isn't enough for the account: the same headers that may write a document get
  // 401 here.
  EXPECT_EQ(post("/account/lang", R"({"lang":"fr"})"), 401);
  EXPECT_EQ(post("/event", "not JSON"), 400);
  // A document that was never stored reads as an empty object, not as 404.
  EXPECT_EQ(get(peers.backendAddress() + "/sync/a", token).body, R"({"data":{}})");
  EXPECT_EQ(post("/sync/a", R"({"data":{"z":1.0,"a":2}})"), 200);
  // The stored text is compared byte for byte. Parsing and writing it again could turn 1.0 into 1
  // or put "a" before "z". The "data" wrapper isn't part of the document.
  EXPECT_EQ(peers.cloudDocument("a"), R"({"z":1.0,"a":2})");
}

TEST(Pictures, AreScaledByTheProxyInTheShapeOfTheirAddress) {
  Peers peers;
  const HttpHeaders token{{"X-Token", Peers::backendToken().toUtf8()}};
  // The picture's address is itself a value in the query, so its own "?", "&" and accents must be
  // escaped, or the proxy would take them for its own.
  const auto proxied = [&](const QString& shape, const QString& name) -> QString {
    return peers.backendAddress() +
           "/img?w=320&u=" + peers.pictureUrl(shape, name).toUtf8().toPercentEncoding();
  };
  // Heights that follow from a width of 320: a poster of 2:3 gives 320 * 3 / 2 = 480, a backdrop
  // of 16:9 gives 320 * 9 / 16 = 180.
  const std::pair<QString, int> heights[] = {{"poster", 480}, {"backdrop", 180}, {"logo", 229}};
  for (const auto& [shape, height] : heights) {
    EXPECT_EQ(QImage::fromData(get(proxied(shape, "Un été"), token).body).size(),
              QSize(320, height));
  }
  EXPECT_EQ(get(proxied("poster", "Un été")).status, 403);
  EXPECT_EQ(get(proxied("poster", "missing"), token).status, 404);
}

TEST(Panel, TreatsEachAccountAsItDeserves) {
  Peers peers;
  const QString stranger = peers.address() + "/player_api.php?username=anna.morel&password=x";
  // A failed login is told in the body of the plain call; a status of 401 comes when an action is
  // asked for.
  EXPECT_EQ(jsonAt(stranger)["user_info"]["auth"], 0);
  EXPECT_EQ(get(stranger + "&action=get_series").status, 401);
  // An expired account can still read its own status, but gets neither lists nor films.
  EXPECT_EQ(jsonAt(panelUrl(peers, Account::Expired))["user_info"]["status"], "Expired");
  EXPECT_EQ(get(panelUrl(peers, Account::Expired, "get_series")).status, 401);
  EXPECT_EQ(get(peers.filmUrl(0, "mkv", Account::Expired)).status, 401);
  EXPECT_EQ(get(panelUrl(peers, Account::Empty, "get_series")).body, "[]");
  EXPECT_EQ(jsonAt(panelUrl(peers, Account::Good, "get_vod_streams")).size(),
            peers.household().films.size());
}

TEST(Panel, EndsASubscriptionUnderAStreamAndRenewsIt) {
  Peers peers;
  // Both ends of a range count, so this asks for 100'000 bytes: enough to tell a film from the
  // notice without loading all of it.
  const auto beginOf = [](const QString& url) {
    return get(url, {{"Range", "bytes=0-99999"}}).body;
  };
  const auto status = [&] {
    return textOf(jsonAt(panelUrl(peers, Account::Good))["user_info"]["status"]);
  };
  const QByteArray film = beginOf(peers.filmUrl());
  // Opened before the subscription ends, since the point is that a running stream is broken off
  // and doesn't end properly.
  Viewer watching(peers.liveUrl());
  peers.endSubscription(Account::Good, {.clipSeconds = 30, .hasEmptyLists = true});
  EXPECT_FALSE(watching.watchToTheEnd());
  EXPECT_EQ(status(), "Expired");
  EXPECT_TRUE(jsonAt(panelUrl(peers, Account::Good, "get_live_streams")).empty());
  const QByteArray notice = beginOf(peers.filmUrl());
  EXPECT_EQ(notice.size(), 100'000);
  EXPECT_NE(notice, film);
  // An ended subscription makes the live address finite, so a plain `get` can return. It starts
  // with the same clip that replaces the films.
  EXPECT_EQ(get(peers.liveUrl()).body.first(notice.size()), notice);

  peers.renewSubscription();
  EXPECT_EQ(beginOf(peers.filmUrl()), film);
  EXPECT_EQ(status(), "Active");
}

TEST(Panel, GivesEpisodesInEveryShape) {
  Peers peers;
  // `place` is an index into the household's series, not an id. The first four stand for four
  // shapes: an object of arrays, an object of objects, a bare array and a string.
  const auto episodes = [&](int place) {
    const auto action = u"get_series_info&series_id=%1"_qs.arg(peers.household().series[place].id);
    return jsonAt(panelUrl(peers, Account::Good, action))["episodes"];
  };
  EXPECT_TRUE(episodes(0)["2"].is_array());
  EXPECT_TRUE(episodes(1)["1"].is_object());
  EXPECT_TRUE(episodes(2).is_array());
  EXPECT_TRUE(episodes(3).is_string());
}

TEST(Panel, GivesNewIdsOverNightAndTheOldOnesToOthers) {
  Peers peers;
  const auto ask = [&](const QString& action) {
    return jsonAt(panelUrl(peers, Account::Good, action));
  };
  // Keeps the order of the list, so the same place before and after the change means the same work
  // or channel.
  const auto ids = [&](const char* action, const char* member) {
    QStringList all;
    for (const Json& row : ask(action)) all << json::text(row[member]);
    return all;
  };
  // Loads the whole film and keeps its last `titleMark` bytes, by which the test tells one film
  // from another.
  const auto film = [&](const QString& url) { return get(url).body.last(Peers::titleMark); };
  // The order matters: below, index 0 means channels, 1 films and 2 series.
  const std::pair<const char*, const char*> lists[] = {{"get_live_streams", "stream_id"},
                                                       {"get_vod_streams", "stream_id"},
                                                       {"get_series", "series_id"}};
  QList<QStringList> before;
  for (const auto& [action, member] : lists) before << ids(action, member);
  const QString info = u"get_series_info&series_id="_qs;
  const QString guide = u"get_short_epg&stream_id="_qs;
  // Read while the old ids still hold, to be compared with what the new ids give for the same
  // places.
  const Json series = ask(info + before[2][0])["info"], programmes = ask(guide + before[0][0]);
  const QString oldUrl = peers.filmUrl(30);
  const QByteArray oldFilm = film(oldUrl);

  EXPECT_EQ(get(peers.address() + "/desk/panel/new-ids").status, 200);
  QList<QStringList> after;
  for (const auto& [action, member] : lists) after << ids(action, member);
  for (qsizetype list = 0; list < before.size(); ++list) {
    ASSERT_EQ(after[list].size(), before[list].size());
    int others = 0;
    for (qsizetype place = 0; place < before[list].size(); ++place) {
      EXPECT_NE(after[list][place], before[list][place]);
      // Counts old ids that are still in use. The check above rules out their own place, so they
      // now belong to something else. In a list of 10, at least 7 must do so, as 10 * 2 / 3 is 6.
      others += after[list].contains(before[list][place]);
    }
    EXPECT_GT(others, before[list].size() * 2 / 3) << list;
    // A set drops duplicates, so equal sizes mean that no id was given twice.
    EXPECT_EQ(QSet<QString>(after[list].begin(), after[list].end()).size(), after[list].size());
  }
  EXPECT_EQ(ask(info + after[2][0])["info"], series);
  EXPECT_EQ(ask(guide + after[0][0]), programmes);
  EXPECT_EQ(film(peers.filmUrl(30)), oldFilm);
  EXPECT_NE(film(oldUrl), oldFilm);

  peers.setPanelHabits({.halvesLists = true});
  const QStringList half = ids("get_vod_streams", "stream_id");
  // Half is rounded up: 5 films would leave 3.
  EXPECT_EQ(half.size(), (before[1].size() + 1) / 2);
  // Compared with the ids from before the change: setting these habits also ends the new
  // numbering.
  EXPECT_EQ(half.first(), before[1].first());
}

TEST(Panel, ListsProgrammesFromTheClocksNowWithoutGaps) {
  Peers peers;
  // Frozen, so that the peers and the checks below share one "now" however long the request takes.
  Clock::freeze();
  Clock::set(QDateTime({2031, 3, 9}, {3, 50}, Qt::UTC));
  const auto listings = jsonAt(
      panelUrl(peers, Account::Good, "get_short_epg&stream_id=1001&limit=30"))["epg_listings"];
  ASSERT_EQ(listings.size(), 30);
  // The start expected of the next programme. It moves to each stop in turn, so a gap or an
  // overlap fails. As the first one starts no later than now and stops after it, the list begins
  // with what is on.
  qint64 moment = textOf(listings[0]["start_timestamp"]).toLongLong();
  EXPECT_LE(moment, Clock::nowMs() / 1000);
  for (const auto& programme : listings) {
    EXPECT_EQ(textOf(programme["start_timestamp"]).toLongLong(), moment);
    moment = textOf(programme["stop_timestamp"]).toLongLong();
    EXPECT_GT(moment, Clock::nowMs() / 1000);
  }
}

class PortalTest : public testing::Test {
protected:
  QString url(const QString& query) const { return peers.address() + "/server/load.php?" + query; }

  // Gives cookie, referer and authorization, in that order. The handshake goes out with the first
  // two, since the token comes with its reply. A further call makes the earlier token useless.
  HttpHeaders shakeHands() {
    HttpHeaders headers{{"Cookie", "mac=" + peers.portal().mac.toUtf8().toPercentEncoding()},
                        {"Referer", peers.portal().url.toUtf8()}};
    const auto token =
        textOf(jsonAt(url("type=stb&action=handshake&token"), headers)["js"]["token"]);
    headers.append({"Authorization", "Bearer " + token.toUtf8()});
    return headers;
  }

  Peers peers;
};

TEST_F(PortalTest, WantsCookieRefererAndTheNewestToken) {
  const auto genres = url("type=itv&action=get_genres");
  const auto older = shakeHands();
  const auto newest = shakeHands();
  // Refusals here are an empty body, so a client can't go by an error status.
  EXPECT_EQ(get(genres, older).body, "");
  // Leaves out one of the three headers at a time, to show that none of them can be spared.
  for (int left = 0; left < newest.size(); ++left) {
    auto lacking = newest;
    lacking.removeAt(left);
    EXPECT_EQ(get(genres, lacking).body, "") << left;
  }
  EXPECT_EQ(jsonAt(genres, newest)["js"].size(), 10);

  peers.expirePortalToken(PortalRefusal::Text);
  const auto refused = get(genres, newest);
  EXPECT_EQ(refused.status, 200);
  EXPECT_EQ(refused.body, "Authorization failed.");
  // Moving the portal makes the old address unknown, which gives 404 and no longer the refusal
  // text.
  peers.setPortalPath("/portal.php");
  EXPECT_EQ(get(genres, newest).status, 404);
}

TEST_F(PortalTest, HandsOutLinksThatPlayOnce) {
  const auto headers = shakeHands();
  // A limit of 0 doesn't refuse streams, as the 200s below show. So the 403 comes from the used
  // link and not from a busy line.
  peers.setConnectionLimit(Account::Portal, 0);
  const auto yesterday = QString::number(Clock::nowMs() / 1000 - 86'400);
  for (const QString& query :
       QStringList{"type=itv&cmd=ffrt+http://localhost/ch/1001", "type=vod&cmd=/media/100001.mpg",
                   "type=vod&cmd=/media/700001_2.mpg&series=3",
                   "type=tv_archive&cmd=auto+/media/1001_" + yesterday + ".mpg"}) {
    // The command is a word, a space and the address; `section` from 1 on drops the word.
    const auto command = textOf(jsonAt(url("action=create_link&" + query), headers)["js"]["cmd"]);
    EXPECT_EQ(Viewer(command.section(u' ', 1)).status, 200) << query;
    EXPECT_EQ(Viewer(command.section(u' ', 1)).status, 403) << query;
  }
}

TEST(Playlist, ServesTheArchiveInEveryFormOfAddress) {
  Peers peers;
  const auto list = get(peers.playlist().url).text();
  for (const auto* mode : {"default", "append", "shift", "flussonic", "xc"})
    EXPECT_TRUE(list.contains(u"catchup=\"%1\""_qs.arg(mode))) << mode;

  // %1 becomes the login. Two cases are client mistakes that must give 404: a placeholder sent
  // unfilled, and a date without its leading zeros.
  const std::pair<QString, int> cases[] = {
      {"/archive/%1/1001.ts?utc=1700000000&duration=600", 200},
      {"/archive/%1/1001.ts?utc={utc}", 404},
      {"/live/%1/1001.ts?utc=1700000000&lutc=1700009000", 200},
      {"/flussonic/%1/1001/index-1700000000-600.m3u8", 200},
      {"/flussonic/%1/1001/timeshift_abs-1700000000.ts", 200},
      {"/timeshift/%1/45/2025-03-03:09-05/1001.ts", 200},
      {"/timeshift/%1/45/2025-3-3:9-5/1001.ts", 404},
      {"/timeshift/%1/45/2025-03-03:09-05/1003.ts", 404}, // no archive
  };
  for (const auto& [path, status] : cases) {
    const auto url = peers.address() + path.arg(Login::of(Account::Playlist).inPath());
    EXPECT_EQ(Viewer(url).status, status) << path;
  }
}

TEST(Guides, AreWellFormedUnlessDamagedOnPurpose) {
  Peers peers;
  const auto isWellFormed = [&](GuideFile file) {
    // The reader also counts as being at its end after an error, so the loop stops at the first
    // damage and `hasError` tells which end it was.
    QXmlStreamReader reader(get(peers.guideUrl(file)).body);
    while (!reader.atEnd()) reader.readNext();
    return !reader.hasError();
  };
  EXPECT_TRUE(isWellFormed(GuideFile::Plain));
  EXPECT_TRUE(isWellFormed(GuideFile::ChannelsLast));
  EXPECT_FALSE(isWellFormed(GuideFile::BareAmpersands));
  EXPECT_FALSE(isWellFormed(GuideFile::CutOff));
  // The two bytes with which gzip data begins: the body arrives still packed.
  EXPECT_TRUE(get(peers.guideUrl(GuideFile::Gzip)).body.startsWith("\x1f\x8b"));
}

TEST(DemoHousehold, NeverInventsTheSameWorkOrChannelTwice) {
  // Far more than a usual household, so that names made from a limited stock of words would run
  // into each other.
  const DemoHousehold household({.films = 12'000, .channels = 3000}, Clock::now());
  QSet<QString> works;
  for (const auto& film : household.films) works.insert(film.work);
  EXPECT_EQ(works.size(), 12'000);
  QSet<QString> brands;
  for (const auto& channel : household.channels)
    brands.insert(channel.brand.isEmpty() ? channel.name : channel.brand);
  EXPECT_EQ(brands.size(), 3000);
}
