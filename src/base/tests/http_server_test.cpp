/*
 * Talks to the server over real local sockets with requests written out as bytes, so that framing
 * and faulty input can be checked exactly. Small handlers supply a fixed text or a body in pieces.
 * The later tests watch counters and shared ownership to see that work stops when either side
 * goes.
 */
#include "base/http_server.h"

#include "support/testing.h"

#include <QTcpSocket>

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

/// All that the server sends in answer to these bytes.
std::string answerTo(const HttpServer& server, const QByteArray& request) {
  // Waits for the server to close the connection, which marks the end of the answer here.
  QTcpSocket socket;
  socket.connectToHost(QHostAddress::LocalHost, server.port());
  socket.write(request);
  EXPECT_TRUE(waitUntil([&] { return socket.state() == QAbstractSocket::UnconnectedState; }));
  return socket.readAll().toStdString();
}

QCoro::Task<ServedReply> digits(HttpCall& call) {
  co_return ServedReply::ranged(call.request(), "text/plain", "0123456789");
}

QCoro::Task<ServedReply> answerWith(std::shared_ptr<ServedBody> body) {
  co_return ServedReply::stream("text/plain", body);
}

// Gives `piece` as often as `left` says, then an empty one, which means the end. With `fails` the
// call is cut first, so the end doesn't pass for a complete one. `left` drops below zero at the
// end and must be set anew before the next use.
struct Pieces : ServedBody {
  QByteArray piece = "abc";
  qint64 left = 2;
  bool fails = false;

  QCoro::Task<QByteArray> next(HttpCall& call) override {
    if (left-- > 0) co_return QByteArray(piece);
    if (fails) call.cut();
    co_return {};
  }
};

} // namespace

TEST(HttpServer, ReadsARequest) {
  ServedRequest seen;
  HttpServer server([&](HttpCall& call) {
    seen = call.request();
    return digits(call);
  });
  ASSERT_TRUE(server.listen());
  const QByteArray body(200'000, 'x');
  // In a query %C3%A9 is é, a plus is a space and %2B is a plus, which gives "é +". The header is
  // found whatever its case and without the spaces before its value.
  answerTo(server, "POST /a%20b?bare&q=%C3%A9+%2B HTTP/1.1\r\nx-token:  7\r\n"
                   "Content-Length: 200000\r\n\r\n" +
                       body);
  EXPECT_EQ(seen.path(), "/a b");
  EXPECT_EQ(seen.query("q"), "é +");
  EXPECT_EQ(seen.header("X-Token"), "7");
  EXPECT_TRUE(seen.body == body);
}

TEST(HttpServer, AnswersRanges) {
  HttpServer server(digits);
  ASSERT_TRUE(server.listen());
  const struct {
    QByteArray range;
    // Of ten bytes, "-2" asks for the last two, and "8-99" is clipped to 8-9. A start at 10 lies
    // behind the end and is refused with the true size. A reversed range, several ranges, or a
    // number too large for 64 bits are ignored, and the whole text is sent.
    std::string status, header, body;
  } cases[] = {
      {"bytes=2-4", "206", "bytes 2-4/10", "234"},
      {"bytes=7-", "206", "bytes 7-9/10", "789"},
      {"bytes=-2", "206", "bytes 8-9/10", "89"},
      {"bytes=8-99", "206", "bytes 8-9/10", "89"},
      {"bytes=10-", "416", "bytes */10", ""},
      {"bytes=4-2", "200", "Content-Length: 10", "0123456789"},
      {"bytes=0-1,5-6", "200", "Content-Length: 10", "0123456789"},
      {"bytes=99999999999999999999-", "200", "Content-Length: 10", "0123456789"},
  };
  for (const auto& [range, status, header, body] : cases) {
    EXPECT_THAT(
        answerTo(server, "GET / HTTP/1.1\r\nRange: " + range + "\r\n\r\n"),
        AllOf(StartsWith("HTTP/1.1 " + status), HasSubstr(header), EndsWith("\r\n\r\n" + body)));
  }
  // HEAD tells the length that GET would have, but sends no body.
  EXPECT_THAT(answerTo(server, "HEAD / HTTP/1.1\r\n\r\n"),
              AllOf(HasSubstr("Content-Length: 10"), EndsWith("\r\n\r\n")));
}

TEST(HttpServer, RefusesWhatItCannotRead) {
  HttpServer server(digits);
  ASSERT_TRUE(server.listen());
  // The refusals come from the head alone: no body follows the huge length. The last request has
  // no blank line to end it, so its size must be enough to refuse it.
  const std::pair<QByteArray, std::string> cases[] = {
      {"nonsense\r\n\r\n", "400"},
      {"POST / HTTP/1.1\r\nContent-Length: -1\r\n\r\n", "400"},
      {"POST / HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n", "411"},
      {"POST / HTTP/1.1\r\nContent-Length: 999999999\r\n\r\n", "413"},
      {"GET / HTTP/1.1\r\nA: " + QByteArray(HttpServer::maxHeadSize, 'a'), "431"},
  };
  for (const auto& [request, status] : cases)
    EXPECT_THAT(answerTo(server, request), StartsWith("HTTP/1.1 " + status));
}

TEST(HttpServer, MarksTheEndOfAChunkedBodyUnlessItIsCut) {
  auto body = std::make_shared<Pieces>();
  HttpServer server([&](HttpCall&) { return answerWith(body); });
  ASSERT_TRUE(server.listen());
  // Each chunk is its length in hex and its bytes; a chunk of length 0 ends the body.
  EXPECT_THAT(answerTo(server, "GET / HTTP/1.1\r\n\r\n"),
              EndsWith("\r\n\r\n3\r\nabc\r\n3\r\nabc\r\n0\r\n\r\n"));
  body->left = 1;
  body->fails = true;
  // Without the closing chunk the client can tell that the body is incomplete.
  EXPECT_THAT(answerTo(server, "GET / HTTP/1.1\r\n\r\n"), EndsWith("\r\n\r\n3\r\nabc\r\n"));
}

TEST(HttpServer, HoldsABodyBackForASlowReaderAndLetsGoWhenItLeaves) {
  auto body = std::make_shared<Pieces>();
  body->piece = QByteArray(100'000, 'x');
  body->left = 1000;
  HttpServer server([&](HttpCall&) { return answerWith(body); });
  ASSERT_TRUE(server.listen());
  QTcpSocket socket;
  // Qt stops reading from the system at 1000 bytes, so the connection fills up and the server has
  // to wait.
  socket.setReadBufferSize(1000);
  socket.connectToHost(QHostAddress::LocalHost, server.port());
  socket.write("GET / HTTP/1.1\r\n\r\n");
  ASSERT_TRUE(waitUntil([&] { return socket.bytesAvailable() > 0; }));
  for (int round = 0; round < 1000; ++round) settle();
  // Of 100 MB, fewer than 100 pieces, under 10 MB, may have been taken by now. Without the holding
  // back, the body would run on into memory.
  EXPECT_GT(body->left, 900);

  socket.abort();
  // Only the test's own pointer is left once the server has let go of the body.
  EXPECT_TRUE(waitUntil([&] { return body.use_count() == 1; }));
}

TEST(HttpServer, EndsAWaitingHandlerWhenTheClientOrTheServerGoes) {
  int waiting = 0;
  // Captures nothing and takes the counter as an argument: captures of a coroutine lambda live in
  // the lambda, not in the coroutine's frame. The count drops only if the wait ends before its
  // hour.
  const auto waitLong = [](HttpCall& call, int& count) -> QCoro::Task<ServedReply> {
    ++count;
    if (!co_await call.wait(1h)) --count;
    co_return {};
  };
  std::optional<HttpServer> server(std::in_place,
                                   [&](HttpCall& call) { return waitLong(call, waiting); });
  ASSERT_TRUE(server->listen());
  QTcpSocket sockets[2];
  for (auto& socket : sockets) {
    socket.connectToHost(QHostAddress::LocalHost, server->port());
    socket.write("GET / HTTP/1.1\r\n\r\n");
  }
  ASSERT_TRUE(waitUntil([&] { return waiting == 2; }));
  sockets[0].close();
  EXPECT_TRUE(waitUntil([&] { return waiting == 1; }));
  server.reset();
  // Checked without waiting: the server's destructor itself must have ended the handler.
  EXPECT_EQ(waiting, 0);
}
