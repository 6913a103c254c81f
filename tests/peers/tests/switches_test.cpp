/*
 * Switches on faults, line limits and ways of refusing, and checks that the peers misbehave
 * exactly as told. A fault is set under a part of the address, or under an empty text to reach any
 * request, and stays until it is replaced, cleared or used up. `waitUntil` comes before checks on
 * something that the peers notice a little later, such as a closed connection. Long waits are
 * skipped by moving the `Clock`.
 */
#include "asking.h"
#include "peers/stopwatch.h"

TEST(Faults, StrikeOnlyTheRequestsThatTheyName) {
  Peers peers;
  const auto url = peers.serve("/note", "text");
  // One request passes, the next two are struck and then the fault is used up: 200, 429, 429, 200.
  peers.setFault("/note", {.status = 429, .after = 1, .times = 2});
  peers.setFault("/other", {.status = 500});
  for (const int status : {200, 429, 429, 200}) EXPECT_EQ(get(url).status, status);
  EXPECT_EQ(peers.count("/note"), 4);
  EXPECT_EQ(peers.count("/other"), 0);
}

TEST(Faults, ChangeTheReply) {
  Peers peers;
  const auto url = peers.serve("/note", "Séries", "text/plain; charset=utf-8");
  const struct {
    Fault fault;
    QByteArray header, value, body;
  } cases[] = {
      {{.body = "<html>"}, "Content-Type", "text/html", "<html>"},
      {{.charset = Fault::Charset::Latin1Unlabelled}, "Content-Type", "text/plain", "S\xe9ries"},
      {{.charset = Fault::Charset::Utf8Unlabelled}, "Content-Type", "text/plain", "Séries"},
      {{.gzip = true}, "Content-Encoding", "gzip", "Séries"},
      {{.noLength = true}, "Transfer-Encoding", "chunked", "Séries"},
  };
  for (const auto& [fault, header, value, body] : cases) {
    // Replaces the fault of the case before, so "<html>" doesn't linger in the cases after it.
    peers.setFault("", fault);
    const auto response = get(url);
    EXPECT_EQ(response.header(header), value);
    // The client has already unpacked the gzip case and joined the chunks, so the text is whole
    // again while the headers still tell how it came.
    EXPECT_EQ(response.body, body);
  }
  peers.setFault("", {.ignoreRange = true});
  EXPECT_EQ(get(url, {{"Range", "bytes=3-"}}).body, "Séries");
}

TEST(Faults, RedirectToAnotherPort) {
  Peers peers;
  peers.setFault("/note", {.redirects = 3});
  EXPECT_EQ(get(peers.serve("/note", "text") + "?a=1").body, "text");
  const auto requests = peers.requests();
  // Three redirects and the request that is finally answered. The query must survive them all.
  ASSERT_EQ(requests.size(), 4);
  EXPECT_EQ(requests.last().target, "/note?a=1");
  EXPECT_NE(requests.last().header("Host"), requests.first().header("Host"));
}

TEST(Faults, CutStallAndThrottleABody) {
  Peers peers;
  const auto url = peers.serve("/note", "0123456789");
  peers.setFault("", {.cutAfter = 4});
  // Four of ten bytes arrive, and a body that breaks off counts as no response at all, hence 0.
  EXPECT_EQ(get(url).status, 0);

  peers.setFault("", {.stallAfter = 4});
  Viewer stalled(url);
  EXPECT_EQ(*wait(stalled.stream.read()), "0123");
  // The stalled stream looks at the faults again, so clearing them lets the remaining six bytes
  // through.
  peers.clearFaults();
  EXPECT_TRUE(stalled.watchToTheEnd());

  peers.setFault("", {.bytesPerSecond = 50});
  const Stopwatch reading;
  EXPECT_EQ(get(url).body, "0123456789");
  // Ten bytes at 50 a second take about 200 ms; the lower bound leaves room for how the pieces are
  // timed.
  EXPECT_GE(reading.elapsed(), 150ms);
}

TEST(Faults, DelayTheHeadUntilTheClockHasMoved) {
  Peers peers;
  peers.setFault("", {.delay = 1h});
  auto response = Http::send({.url = peers.serve("/note", "text"), .timeout = 0s});
  ASSERT_TRUE(waitUntil([&] { return peers.count() == 1; }));
  EXPECT_EQ(peers.openStreams(), 0); // a round trip, after which the peers are waiting
  // By now the request has arrived and the peers have handled another one, so an answer without
  // the delay would have had its chance.
  EXPECT_FALSE(response.isReady());
  Clock::advance(1h);
  EXPECT_EQ(wait(std::move(response))->body, "text");
}

class OneConnection : public testing::Test {
protected:
  QString channel(int index) const { return peers.liveUrl(index, "ts", Account::OneConnection); }

  Peers peers;
};

TEST_F(OneConnection, TheSameStreamTakesOverTheLineAtOnce) {
  Viewer older(channel(0));
  // Not refused although the line is taken: the same channel counts as the same viewer coming
  // back, and the older stream is cut.
  const Viewer newer(channel(0));
  EXPECT_EQ(newer.status, 200);
  EXPECT_FALSE(older.watchToTheEnd());
  EXPECT_EQ(peers.openStreams(Account::OneConnection), 1);
}

TEST_F(OneConnection, AnotherStreamGetsTheLineASecondAfterItClosed) {
  Viewer first(channel(0));
  EXPECT_EQ(Viewer(channel(1)).status, 403);
  EXPECT_EQ(jsonAt(panelUrl(peers, Account::OneConnection))["user_info"]["active_cons"], "1");

  const Stopwatch sinceClosing;
  first.stream.abort();
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams(Account::OneConnection) == 0; }));
  const int atOnce = Viewer(channel(1)).status;
  // On a slow machine a real second may pass before the request, and then the line may rightly be
  // free. The stopwatch was started before closing, so it never measures too little.
  EXPECT_TRUE(atOnce == 403 || sinceClosing.elapsed() >= 1s);
  Clock::advance(1s);
  EXPECT_EQ(Viewer(channel(1)).status, 200);
}

TEST_F(OneConnection, AStreamCountsFromItsRequestOn) {
  peers.setFault(channel(0).section('/', 3), {.silent = true});
  // A `Viewer` would wait in its constructor for a head that doesn't come.
  HttpStream silent({.url = channel(0), .timeout = 0s});
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams(Account::OneConnection) == 1; }));
  EXPECT_EQ(Viewer(channel(1)).status, 403);
}

TEST_F(OneConnection, AProviderMayCountConnectionsAndTellOfThemLate) {
  peers.setLineHabits(Account::OneConnection,
                      {.freedAfter = 1h, .countsConnections = true, .countLag = 1h});
  const auto told = [&] {
    return jsonAt(panelUrl(peers, Account::OneConnection))["user_info"]["active_cons"];
  };
  Viewer(channel(0)).stream.abort();
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams(Account::OneConnection) == 0; }));
  // The same channel is refused too, unlike in the default habits, because here connections are
  // counted and the closed one holds the line for an hour.
  EXPECT_EQ(Viewer(channel(0)).status, 403);
  Clock::advance(1h);
  const Viewer again(channel(0));
  EXPECT_EQ(again.status, 200);
  // The new stream is open, but the panel lags an hour behind and still gives the old count.
  EXPECT_EQ(told(), "0");
  Clock::advance(1h);
  EXPECT_EQ(told(), "1");
}

TEST_F(OneConnection, AProviderMayGiveItsLineToWhoeverAskedLast) {
  peers.setLineHabits(Account::OneConnection, {.latestWins = true});
  Viewer first(channel(0));
  Viewer second(channel(1));
  EXPECT_EQ(second.status, 200);
  EXPECT_FALSE(first.watchToTheEnd());
  peers.occupyLine();
  EXPECT_FALSE(second.watchToTheEnd());
  EXPECT_EQ(Viewer(channel(0)).status, 200);
  // The second viewer cut the first, the stranger cut the second, and the last viewer cut the
  // stranger.
  EXPECT_EQ(peers.cutStreams(), 3) << "and the stranger";
}

TEST_F(OneConnection, AStrangerHoldsTheLineUntilItIsFreed) {
  peers.occupyLine();
  EXPECT_EQ(Viewer(channel(0)).status, 403);
  EXPECT_EQ(peers.refusedStreams(), 1);
  peers.freeLines();
  EXPECT_EQ(Viewer(channel(0)).status, 200);
}

TEST_F(OneConnection, ARefusalHasManyShapes) {
  peers.occupyLine();
  const struct {
    Refusal refusal;
    int status;
    bool hasVideo;
  } cases[]{{Refusal::Forbidden, 403, false},
            {Refusal::NotFound, 404, false},
            {Refusal::Nothing, 200, false},
            {Refusal::Clip, 200, true}};
  for (const auto& [refusal, status, hasVideo] : cases) {
    peers.setLineHabits(Account::OneConnection, {.refusal = refusal});
    const auto response = get(channel(0));
    EXPECT_EQ(response.status, status);
    // A transport stream packet starts with the byte 0x47, which is "G", so this tells video from
    // an empty or textual body.
    EXPECT_EQ(response.body.startsWith('G'), hasVideo);
  }
}

TEST(LiveStreams, EndCleanlyOrBreakWhenCut) {
  Peers peers;
  for (const auto how : {LiveEnd::Clean, LiveEnd::Broken}) {
    Viewer viewer(peers.liveUrl());
    peers.cutLiveStreams(how);
    // `watchToTheEnd` is true for a proper end and false for a broken connection, which is the
    // difference between the two cuts.
    EXPECT_EQ(viewer.watchToTheEnd(), how == LiveEnd::Clean);
  }
}

TEST(LiveStreams, ComeNoFasterThanRealTime) {
  Peers peers({.liveHeadStart = 0});
  // A finite piece of the same channel, used as a measure of how many bytes two seconds take.
  const auto twoSeconds = get(peers.liveUrl(0, "mpegts").replace("1001.", "1001-now-30.")).body;
  ASSERT_FALSE(twoSeconds.isEmpty());
  const Stopwatch watching;
  Viewer viewer(peers.liveUrl());
  // Three quarters of two seconds is 1.5 seconds of video. Without a head start it can't arrive at
  // once; the bound of 700 ms is generous, as the stream comes in pieces.
  for (qsizetype received = 0; received < twoSeconds.size() * 3 / 4;)
    received += wait(viewer.stream.read())->size();
  EXPECT_GE(watching.elapsed(), 700ms);
}
