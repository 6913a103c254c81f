/*
 * Fetches from local peers that can be told to misbehave, and from servers made for one test, and
 * checks the text, the failure or the requests that arrived. The tests cover decoding, size and
 * time limits, redirects and what must not be sent twice or to another host. Most compare one
 * string, since `outcome` gives either the text or the failure's detail.
 */
#include "base/app_log.h"
#include "base/endpoints.h"
#include "base/http.h"
#include "base/http_server.h"
#include "peers/gzip.h"
#include "peers/peers.h"
#include "support/testing.h"

namespace {

struct HttpTest : testing::Test {
  QString outcome(const HttpRequest& request) {
    const auto response = wait(Http::fetch(request));
    return response ? response->text() : response.failure().detail;
  }
  Peers peers;
  // Is made with `peers`, so it has to stay declared after it.
  const QString url = peers.serve("/live/anna/secret/1.txt", "L’été, c’est du cœur", "text/plain");
};

} // namespace

TEST_F(HttpTest, EveryFaultEndsInTheTextOrInAFailureWithoutTheAddress) {
  using enum Fault::Charset;
  const char* const word = "L’été, c’est du cœur";
  // The first seven faults must not show in the text at all: wrong or absent charset labels,
  // packing, redirects, a missing length. The others must end in a short reason that doesn't
  // repeat the address.
  for (const auto& [fault, expected] : std::initializer_list<std::pair<Fault, const char*>>{
           {{.charset = Utf8Unlabelled}, word},
           {{.charset = Latin1}, word},
           {{.charset = Latin1Unlabelled}, word},
           {{.charset = Latin1LabelledUtf8}, word},
           {{.gzip = true}, word},
           {{.redirects = 3}, word},
           {{.noLength = true}, word},
           {{.status = 401}, "HTTP 401"},
           {{.status = 503}, "HTTP 503"},
           {{.cutAfter = 3}, "connection closed"},
       }) {
    peers.setFault("", fault);
    EXPECT_EQ(outcome({.url = url}), expected);
  }
  peers.setFault("", {.gzip = true});
  EXPECT_EQ(outcome({.url = url, .mostBytes = 3}), "answer too large");
  // No limit is given here, so the usual one must stop it. Just 20 characters are compared, which
  // keeps 33 MB out of the message if it fails.
  EXPECT_EQ(outcome({.url = peers.serve("/bomb", QByteArray(megabytes(33), 'x'))}).left(20),
            "answer too large");
  // The byte order mark says UTF-16 and wins over the label, which says utf-8.
  const QByteArray marked("\xff\xfeS\0\xe9\0", 6);
  EXPECT_EQ(outcome({.url = peers.serve("/utf16", marked, "text/plain; charset=utf-8"),
                     .onlyText = true}),
            "Sé");
  EXPECT_EQ(outcome({.url = peers.serve("/video", QByteArray("G@\0", 3)), .onlyText = true}),
            "not a text");
  peers.clearFaults();
  // The file itself is packed here, and a caller who wants text gets it unpacked.
  EXPECT_EQ(outcome({.url = peers.serve("/list.gz", gzipped(word)), .onlyText = true}), word);
  EXPECT_EQ(outcome({.url = "http://127.0.0.1:1/live/anna/secret/1.ts"}), "connection refused");
  EXPECT_EQ(outcome({.url = "file:///etc/passwd"}), "network is unreachable");
}

TEST_F(HttpTest, TheHeadersOfAnAddressHoldOverTheUsualOnes) {
  const QString address = url + "|User-Agent=Hearth%2F2&Referer=r";
  // The address is the more specific of the two, so its User-Agent replaces the one given here,
  // although the names differ in case. %2F arrives decoded.
  EXPECT_TRUE(wait(Http::fetch({.url = address, .headers = {{"user-agent", "x"}}})));
  const ServedRequest request = peers.requests().last();
  EXPECT_EQ(request.header("User-Agent"), "Hearth/2");
  EXPECT_EQ(request.header("Referer"), "r");
}

TEST_F(HttpTest, ABombIsGivenUpAtTheLimitAndNeverUnpackedWhole) {
  // Whole it would take a minute, and more memory than there is.
  peers.setFault("", {.body = gzipBomb(30'000), .encoding = "gzip"});
  EXPECT_EQ(outcome({.url = url}), "answer too large");
  qsizetype largest = 0;
  // The reader refuses the first piece, which ends the transfer. That piece is at most 1 MiB, so
  // the limit must hold while unpacking and not only afterwards.
  const auto read = wait(Http::stream({.url = url}, [&](const QByteArray& piece) -> Result<> {
    largest = std::max(largest, piece.size());
    return Failure(Failure::Cancelled);
  }));
  EXPECT_EQ(read.failure().kind, Failure::Cancelled);
  EXPECT_LE(largest, 1024 * 1024);

  // Bytes that are labelled gzip but aren't must give a failure, not pass as text.
  peers.setFault("", {.body = "no gzip", .encoding = "gzip"});
  EXPECT_EQ(outcome({.url = url}), "answer not unpackable");
  EXPECT_EQ(peers.requests().last().header("Accept-Encoding"), "gzip");
}

TEST_F(HttpTest, APostIsSentOnceEvenIfItsConnectionEndsWithoutAnAnswer) {
  peers.setFault("", {.hangUp = true});
  EXPECT_EQ(outcome({.url = url, .method = "POST", .body = "ticket"}), "connection closed");
  // The server may have acted on the request before the connection ended, so sending it again
  // could do the same thing twice.
  ASSERT_EQ(peers.count(), 1);
  EXPECT_EQ(peers.requests().first().body, "ticket");
}

TEST_F(HttpTest, CookieAndAuthorizationStayWithTheirHost) {
  QString nextHost;
  // Answers with the three headers it received, and sends each path but /end on to `nextHost`.
  // That is read at each call, because the port is known only once the server listens.
  HttpServer server([&](HttpCall& call) {
    const ServedRequest& asked = call.request();
    const bool movesOn = asked.path() != "/end";
    Pending<ServedReply> reply;
    auto answer = ServedReply::of("text/plain",
                                  asked.header("Cookie") + asked.header("Authorization") +
                                      asked.header("Referer"),
                                  movesOn ? 302 : 200);
    if (movesOn) answer.setHeader("Location", nextHost.toUtf8() + "/end");
    reply.resolve(answer);
    return asTask(reply);
  });
  ASSERT_TRUE(server.listen());
  const HttpRequest request{
      .url = server.address(),
      .headers = {{"Cookie", "mac,"}, {"Authorization", "token,"}, {"Referer", "box"}}};
  nextHost = server.address();
  EXPECT_EQ(outcome(request), "mac,token,box");
  // The same server under another name. It counts as another host, so the cookie and the
  // authorization are dropped, while the Referer goes along.
  nextHost.replace("127.0.0.1", "localhost");
  EXPECT_EQ(outcome(request), "box");
}

TEST_F(HttpTest, BehindARedirectAQuestionForTheHeadIsStillOneAndGetsItsHeadersAlone) {
  peers.setFault("", {.redirects = 2});
  const auto answer = wait(Http::fetch({.url = peers.serve("/film", "12345"), .method = "HEAD"}));
  ASSERT_TRUE(answer);
  // The length describes a body that doesn't come, and its absence must not be taken for a cut
  // connection.
  EXPECT_EQ(answer->header("Content-Length"), "5");
  for (const ServedRequest& asked : peers.requests()) EXPECT_EQ(asked.method, "HEAD");
}

TEST_F(HttpTest, EachTimeLimitEndsItsWait) {
  Clock::freeze();
  // Each case sets one limit to 20 seconds and meets it with a matching fault: for the whole
  // answer, for the head, and for a gap between pieces. The last two set the limit for the whole
  // to 0, so it can't be what ends the wait.
  for (const auto& [fault, request] : std::initializer_list<std::pair<Fault, HttpRequest>>{
           {{.stallAfter = 1}, {.url = url, .timeout = 20s}},
           {{.silent = true}, {.url = url, .timeout = 0s, .headTimeout = 20s}},
           {{.stallAfter = 1}, {.url = url, .timeout = 0s, .gapTimeout = 20s}},
       }) {
    peers.setFault("", fault);
    auto call = Http::send(request);
    // The frozen clock moves a second per look, so the 20 seconds pass quickly and the network
    // gets its turn in between.
    ASSERT_TRUE(waitUntil([&] { return Clock::advance(1s), call.isReady(); }));
    EXPECT_EQ(wait(std::move(call)).failure().kind, Failure::Timeout);
  }
}

TEST_F(HttpTest, ALongBodyComesInBoundedPiecesAndTheReaderCanEndIt) {
  const QString large = peers.serve("/large", QByteArray(20'000'000, 'x'));
  qint64 total = 0, largest = 0;
  const auto streamed = wait(Http::stream({.url = large}, [&](const QByteArray& piece) -> Result<> {
    total += piece.size();
    largest = std::max<qint64>(largest, piece.size());
    // Failing is how a reader ends the transfer, and its reason comes back to the caller.
    return total > 10'000'000 ? Failure(Failure::Storage) : Result<>();
  }));
  EXPECT_EQ(streamed.failure().kind, Failure::Storage);
  EXPECT_LE(largest, 1024 * 1024);
  // The reader stops in the piece that passes 10,000,000, and a piece has at most 1,048,576 bytes,
  // so the total can't exceed 11,048,576.
  EXPECT_LT(total, 12'000'000);
}

TEST_F(HttpTest, ARootsFileThatCannotBeReadIsToldOnce) {
  Endpoints::set({.rootsFile = "no-such-file.pem"});
  // Both requests need the roots file, and what becomes of them doesn't matter; only the first may
  // write about it to the journal.
  for (int ask = 0; ask < 2; ++ask) outcome({.url = "https://127.0.0.1:1", .backendRoots = true});
  EXPECT_EQ(AppLog::dump(10).count("roots file"), 1);
}
