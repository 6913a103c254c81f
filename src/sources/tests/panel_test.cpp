/*
 * Runs the panel client against simulated peers whose panel can be told to fail, stall, cut its
 * answers short or show odd habits. A test sets a fault or habit first and then waits for the
 * client's call; faults are picked by a piece of the request's address and stay until they are
 * replaced or cleared. Results are compared with the peers' own household or with the answer to an
 * undisturbed request. The tests at the end need no panel: they feed episode lists and raw bytes
 * straight to the parsers.
 */
#include "base/files.h"
#include "base/program_name.h"
#include "sources/json_array_counter.h"
#include "sources/provider_wire.h"
#include "sources/testing/peer_sources.h"
#include "sources/xtream_service.h"
#include "store/store.h"
#include "support/testing.h"

#include "peers/habits.h"
#include <QFile>

namespace {

// The members are built in this order because the client takes its address from the running peers.
// The store is initialised in the constructor's body, after both and before a test asks anything.
struct Panel : testing::Test {
  Panel() { wait(Store::get().init()); }
  Peers peers{{.size = {.films = 20, .series = 5}}};
  std::shared_ptr<XtreamService> panel = std::make_shared<XtreamService>(sourceOf(peers.panel()));
};

// Of the five elements the number, the broken object and the empty list are dropped, which leaves
// two. The name holds a lone Latin-1 byte, invalid as UTF-8, that still has to be read as é, and
// an id may be a number or a string.
TEST_F(Panel, ADirtyRowCostsOnlyItself) {
  peers.setFault("get_live_streams",
                 {.body = "[7,{\"stream_id\":1,\"name\":\"S\xe9ries\"},{\"stream_id\":,},[],"
                          "{\"stream_id\":\"2\"}]"});
  const auto channels = wait(panel->streams(MediaKind::live, {}));
  ASSERT_TRUE(channels);
  ASSERT_EQ(channels->size(), 2);
  EXPECT_EQ(channels->first().name, "Séries");
  EXPECT_EQ(channels->last().id, "2");
}

// No failure kind means success with nothing in the list. An empty object is not an empty list,
// and a list that breaks off inside its second element fails as a whole instead of giving its
// first channel.
TEST_F(Panel, TellsAnEmptyListFromAFailure) {
  const std::pair<Fault, std::optional<Failure::Kind>> cases[] = {
      {{.body = "[]"}, std::nullopt},
      {{.body = "{}"}, Failure::Unreadable},
      {busyAnswer(), Failure::Server},
      {{.status = 401}, Failure::Refused},
      {{.body = "<html>"}, Failure::Unreadable},
      {{.body = R"([{"stream_id":1},{"str)"}, Failure::Unreadable},
      {{.cutAfter = 500}, Failure::Unreachable},
  };
  for (const auto& [fault, kind] : cases) {
    peers.setFault("get_live_streams", fault);
    const auto channels = wait(panel->streams(MediaKind::live, {}));
    // A success becomes an empty optional, so that one comparison covers both outcomes.
    EXPECT_EQ(channels ? std::nullopt : std::optional(channels.failure().kind), kind);
    if (fault.cutAfter) continue;
    peers.setFault("get_live_categories", fault);
    EXPECT_EQ(wait(panel->categories(MediaKind::live)).ok(), !kind);
  }
}

// The path already holds the complete file of the first download when the second is cut at half
// its size. Neither the old file nor the half may be left, or a caller could take it for today's
// list.
TEST_F(Panel, ABrokenDownloadLeavesNoFile) {
  const QString path = Paths::data("list.json");
  const auto size = wait(panel->downloadCatalogTo(MediaKind::vod, path));
  ASSERT_TRUE(size);
  EXPECT_EQ(*size, QFile(path).size());

  peers.setFault("get_vod_streams", {.cutAfter = *size / 2});
  EXPECT_FALSE(wait(panel->downloadCatalogTo(MediaKind::vod, path)));
  EXPECT_FALSE(QFile::exists(path));
}

// At size / 200 bytes a second the list takes about 200 seconds and has to succeed; one that falls
// silent at its half has to end in Timeout. The limit is thus on silence and not on the whole
// duration.
TEST_F(Panel, ALongListMayTakeItsTimeButNotFallSilent) {
  const QString path = Paths::data("list.json");
  const qint64 size = *wait(panel->downloadCatalogTo(MediaKind::vod, path));
  const FastClock clock(5s);
  peers.setFault("get_vod_streams", {.bytesPerSecond = size / 200});
  EXPECT_TRUE(wait(panel->downloadCatalogTo(MediaKind::vod, path)));
  peers.setFault("get_vod_streams", {.stallAfter = size / 2});
  EXPECT_EQ(wait(panel->downloadCatalogTo(MediaKind::vod, path)).failure().kind, Failure::Timeout);
}

// The password is taken literally: its % becomes %25, so %41 is not read as an A, and # ? / are
// escaped to keep them from splitting the address. A space stays in the path but turns into + in
// the query.
TEST_F(Panel, BuildsAddresses) {
  XtreamService client({.url = "http://h", .user = "a b", .pass = "%41#?/"});
  const MediaItem channel{.kind = MediaKind::live, .id = "7"};
  EXPECT_EQ(client.knownUrl(channel), "http://h/live/a b/%2541%23%3F%2F/7.ts");
  // The ending is kept per server address. Without a setting it is ts; bare drops both the live
  // part and the ending.
  Store::get().settings().set("live_fmt|http://h", "m3u8");
  EXPECT_EQ(client.knownUrl(channel), "http://h/live/a b/%2541%23%3F%2F/7.m3u8");
  Store::get().settings().set("live_fmt|http://h", "bare");
  EXPECT_EQ(client.knownUrl(channel), "http://h/a b/%2541%23%3F%2F/7");
  const QDateTime start(QDate(2025, 3, 3), QTime(9, 5));
  // The length is given in whole minutes: 2730 s are 45.5 and come out as 45.
  EXPECT_EQ(client.timeshiftUrl(channel, {.start = start, .end = start.addSecs(2730)}),
            "http://h/timeshift/a b/%2541%23%3F%2F/45/2025-03-03:09-05/7.ts");
  EXPECT_EQ(client.listRequest(MediaKind::series).url,
            "http://h/player_api.php?username=a+b&password=%2541%23%3F%2F&action=get_series");
}

TEST_F(Panel, IsAskedUnderAKnownNameOnceItHasRefusedOurs) {
  peers.setFault("_api.php", refusalOfStrangers());
  EXPECT_EQ(wait(panel->testConnection()), Connection::Works);
  const auto names = [this] {
    QByteArrayList names;
    for (const auto& request : peers.requests()) names += request.header("User-Agent");
    return names;
  };
  // Three requests: the refused one under our own name, then two under the well-known one. A
  // further try under our own name would show up in this list.
  EXPECT_EQ(names(), (QByteArrayList{"Tavlo"} + QByteArrayList(2, ProgramName::wellKnown)));
}

// The name learnt from a refusal has to survive a restart, which is played by emptying ProgramName
// and loading it from the store again.
TEST_F(Panel, KeepsTheNameThatWorkedForTheNextStart) {
  rememberProgramNames();
  peers.setFault("_api.php", refusalOfStrangers());
  EXPECT_TRUE(wait(panel->categories(MediaKind::live)));
  // The setting may be written some time after the answer, so the test waits for it before it
  // forgets the names in memory.
  ASSERT_TRUE(waitUntil(
      [] { return !Store::get().settings().get(setting::wellKnownNameServers).is_null(); }));
  ProgramName::restore({});
  rememberProgramNames();
  // What was learnt from the API counts for the whole server, so an image address there gets the
  // well-known name too.
  EXPECT_EQ(ProgramName::at(panel->source().url + "/images/1.jpg", "own"), ProgramName::wellKnown);
}

// The panel answers the request for the whole list with nothing or with an error, so the client
// has to gather it category by category. The result has to equal the whole list fetched before the
// habit was set.
TEST_F(Panel, PutsAListTogetherThatItGivesOnlyByCategory) {
  const auto whole = *wait(panel->streams(MediaKind::live, {}));
  QSet<QString> ids;
  // Channels without a category are left out of the expectation, as asking by category cannot find
  // them.
  for (const MediaItem& channel : whole)
    if (!channel.categoryId.isEmpty()) ids << channel.id;
  const int failing = peers.household().channelCategories[1].id;
  for (const auto habit : {PanelHabits::WholeList::Empty, PanelHabits::WholeList::Error}) {
    peers.setPanelHabits({.wholeList = habit, .categories = PanelHabits::Categories::AlsoListed});
    EXPECT_EQ(wait(panel->testConnection()), Connection::Works);
    EXPECT_EQ(*wait(panel->streamCount([] { return true; })), ids.size());
    const auto channels = *wait(panel->streams(MediaKind::live, {}));
    QSet<QString> found;
    int inTwo = 0;
    // A channel listed in two categories has to come out as one item that names the second in
    // otherCategoryIds(). Equal sets together with equal sizes rule out duplicates.
    for (const MediaItem& channel : channels) {
      found << channel.id;
      inTwo += int(channel.otherCategoryIds().size());
    }
    EXPECT_EQ(found, ids);
    EXPECT_EQ(channels.size(), ids.size());
    EXPECT_GT(inTwo, 0);

    // One that always fails costs only its own.
    peers.setFault(u"category_id=%1"_qs.arg(failing), {.status = 500});
    const auto titles = *wait(panel->titlesByCategory(MediaKind::live));
    EXPECT_EQ(titles.missing, QSet{QString::number(failing)});
    EXPECT_GT(titles.items.size(), 0);
    EXPECT_LT(titles.items.size(), ids.size());
    // Otherwise the failing category would still be missing when the next habit is tried.
    peers.clearFaults();
  }
  // The habits of the last round still hold, so the list is being gathered in pieces when the
  // panel hangs up. What has arrived by then must not pass for the full list.
  peers.setFault("get_live_streams", {.hangUp = true, .after = 3});
  EXPECT_FALSE(wait(panel->streams(MediaKind::live, {}))) << "it went away half-way";
}

// The same guide is read twice, the second time with the panel telling its local times. A new
// client does it, so nothing the first one holds can help.
TEST_F(Panel, ReadsAGuideThatTellsThePanelsOwnTime) {
  const QString channel = QString::number(peers.household().channels.first().id);
  const auto stamped = *wait(panel->shortEpg(channel, 3));
  peers.setPanelHabits({.tellsLocalTimes = true});
  EXPECT_EQ(*wait(std::make_shared<XtreamService>(panel->source())->shortEpg(channel, 3)), stamped);
}

// 23:05 UTC is 00:05 on the next day for these panels, so the date has to move along with the
// hour. The 600 s become the 10 in the address.
TEST_F(Panel, AsksForAReplayInThePanelsOwnTime) {
  const QDateTime start(QDate(2025, 3, 3), QTime(23, 5), Qt::UTC);
  // The second has no name for it, but a clock.
  for (const Account account : {Account::Good, Account::OneConnection}) {
    const auto client = std::make_shared<XtreamService>(sourceOf(peers.panel(account)));
    const auto url =
        wait(client->timeshiftPlayUrl({.id = "7"}, {.start = start, .end = start.addSecs(600)}));
    EXPECT_TRUE(url.value().endsWith("/10/2025-03-04:00-05/7.ts")) << *url;
  }
}

// Comparing the lists in order shows a name that was read wrongly as well as a channel that is
// lost or out of place.
TEST_F(Panel, GivesNamesAsTheyAreMeant) {
  QStringList meant, read;
  for (const auto& channel : peers.household().channels) meant << channel.name;
  for (const auto& channel : *wait(panel->streams(MediaKind::live, {}))) read << channel.rawName();
  EXPECT_EQ(read, meant);
}

// Keys of an object are sorted as numbers, so season 2 comes before 10 and episode 9 before 11; a
// key that is no number counts as season 0. Lists keep their order. What is not an object is
// skipped.
TEST(PanelEpisodes, ComeInEveryShape) {
  // An episode's own season goes first, even 0. Failing that it is the key, or the place in a list
  // of lists counted from 1, as with b in the third row, or else 1. A string that holds JSON is
  // parsed once more, so season 3 with id 5 reads 35.
  const std::pair<const char*, QString> cases[] = {
      {R"({"10":[{"id":"c"}],"2":{"11":{"id":"b"},"9":{"id":"a"}},"x":[{"id":"z"},3]})",
       "0z 2a 2b 10c"},
      {R"([{"id":"a","season":"4"},null,{"id":"b"}])", "4a 1b"},
      {R"([[{"id":"a","season":0}],[{"id":"b"},{"id":"c","season":"1"}]])", "0a 2b 1c"},
      {R"("{\"3\":[{\"id\":5}]}")", "35"},
      {R"("soon")", ""},
  };
  for (const auto& [episodes, expected] : cases) {
    QStringList found;
    for (const Episode& episode :
         XtreamService::parseEpisodes({{"episodes", *json::parse(episodes)}}))
      found += QString::number(episode.season) + episode.id;
    EXPECT_EQ(found.join(u' '), expected);
  }
}

// Feeding single bytes makes the counter carry its state from one call to the next. Commas in
// nested lists or strings, even after an escaped quote, do not count, and blanks alone are no
// element.
TEST(JsonArrayCounter, CountsByteByByte) {
  const std::pair<QByteArray, int> cases[] = {
      {"[ \n]", 0}, {"[5]", 1}, {R"([{"a":[1,2],"b":"x\",]\\"},{"c":","}])", 2}};
  for (const auto& [text, count] : cases) {
    JsonArrayCounter counter;
    for (const char& byte : text) counter.feed({&byte, 1});
    EXPECT_EQ(counter.count(), count) << text.data();
  }
}

} // namespace
