/*
 * Answers HTTP requests on the loopback address, one for each connection. accept() wraps every new
 * socket in an HttpCall and starts serve(), a coroutine that receives the request, has the handler
 * make a reply, sends it and waits for the close. All waits of a call work alike: the coroutine
 * sleeps, any signal of the socket or the timer wakes it, and it tests its condition again. The
 * coroutine owns the call, while the server keeps only weak pointers, to drop what is still open
 * when it goes.
 */
#include "base/http_server.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>
#include <algorithm>
#include <utility>

using namespace std::chrono_literals;

namespace {

// Also the most that Qt holds unread for a socket; a client that sends faster has to wait.
constexpr qint64 pieceSize = 64 * 1024;
/// How far a body may run ahead of its reader, in our buffer and again in the system's.
constexpr int sendWindow = 256 * 1024;
// Covers the whole request with its body, and is not renewed when a part arrives.
constexpr auto requestTimeLimit = 30s;

class BytesBody final : public ServedBody {
public:
  BytesBody(QByteArray bytes, qint64 offset, qint64 length)
      : _bytes(std::move(bytes)), _at(offset), _end(offset + length) {}

  QCoro::Task<QByteArray> next(HttpCall&) override {
    // At the end the length is 0 and the piece empty, which tells send() to stop. 150000 bytes
    // come as 65536, 65536 and 18928, then an empty piece.
    const auto piece = _bytes.mid(_at, std::min(pieceSize, _end - _at));
    _at += piece.size();
    co_return piece;
  }

private:
  QByteArray _bytes;
  qint64 _at;
  qint64 _end;
};

// Both ends are included, as in the header: 0 to 99 are 100 bytes.
struct ByteRange {
  qint64 first;
  qint64 last;
};

std::optional<qint64> unsignedNumber(const QByteArray& text) {
  // toLongLong() alone would also take a sign or spaces. Empty text passes this test but fails the
  // conversion.
  const bool digitsOnly = std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
  bool fits = false;
  const qint64 number = text.toLongLong(&fits);
  return digitsOnly && fits ? std::optional(number) : std::nullopt;
}

/// The result may lie outside the resource; a header that is to be ignored gives none.
std::optional<ByteRange> parseRange(const QByteArray& header, qint64 size) {
  if (!header.startsWith("bytes=")) return std::nullopt;
  // A list of ranges, as "bytes=0-1,5-9", splits into three parts and is ignored, so the whole
  // resource is sent.
  const auto ends = header.mid(6).split('-');
  if (ends.size() != 2) return std::nullopt;
  const auto first = unsignedNumber(ends[0]);
  const auto last = unsignedNumber(ends[1]);
  // For 1000 bytes, "200-" gives 200 to 999, "-300" gives 700 to 999, and "0-4999" is cut to 0 to
  // 999. "5-2" fits no case and is ignored.
  if (first && ends[1].isEmpty()) return ByteRange{*first, size - 1};
  if (last && ends[0].isEmpty()) return ByteRange{std::max<qint64>(size - *last, 0), size - 1};
  if (first && last && *first <= *last) return ByteRange{*first, std::min(*last, size - 1)};
  return std::nullopt;
}

bool sameName(QByteArrayView one, QByteArrayView other) {
  return one.compare(other, Qt::CaseInsensitive) == 0;
}

std::optional<ServedRequest> parseHead(const QByteArray& head) {
  // Split at the line feed alone; the carriage return before it goes with trimmed().
  const auto lines = head.split('\n');
  const auto words = lines.first().trimmed().split(' ');
  if (words.size() != 3 || !words[1].startsWith('/') || !words[2].startsWith("HTTP/1.")) {
    return std::nullopt;
  }
  ServedRequest request;
  request.method = words[0];
  request.target = words[1];
  for (const auto& line : lines.sliced(1)) {
    const auto colon = line.indexOf(':');
    // One line without a colon or without a name spoils the whole request, which receive() answers
    // with 400.
    if (colon <= 0) return std::nullopt;
    request.headers.append({line.first(colon), line.sliced(colon + 1).trimmed()});
  }
  return request;
}

const char* reasonOf(int status) {
  switch (status) {
  case 200: return "OK";
  case 206: return "Partial Content";
  case 302: return "Found";
  case 400: return "Bad Request";
  case 401: return "Unauthorized";
  case 403: return "Forbidden";
  case 404: return "Not Found";
  case 416: return "Range Not Satisfiable";
  case 429: return "Too Many Requests";
  case 500: return "Internal Server Error";
  case 502: return "Bad Gateway";
  case 503: return "Service Unavailable";
  // Clients go by the number, so any text will do here, as for the 408, 411, 413 and 431 of
  // receive().
  default: return "Status";
  }
}

QByteArray headOf(const ServedReply& reply) {
  QByteArray head = "HTTP/1.1 " + QByteArray::number(reply.status) + ' ' + reasonOf(reply.status);
  for (const auto& [name, value] : reply.headers) {
    // A value may come from outside, and must not start a line of its own.
    head += "\r\n" + name + ": " + QByteArray(value).replace('\r', ' ').replace('\n', ' ');
  }
  head += reply.length ? "\r\nContent-Length: " + QByteArray::number(*reply.length)
                       : QByteArray("\r\nTransfer-Encoding: chunked");
  return head + "\r\nConnection: close\r\n\r\n";
}

QByteArray chunkOf(const QByteArray& piece) {
  // The size is in hexadecimal: 65536 bytes begin with "10000". An empty piece becomes "0" and a
  // blank line, which is the mark that ends a chunked body.
  return QByteArray::number(piece.size(), 16) + "\r\n" + piece + "\r\n";
}

} // namespace

QString ServedRequest::path() const {
  // Cut before decoding, so that an encoded question mark stays part of the path.
  const auto mark = target.indexOf('?');
  return QString::fromUtf8(QByteArray::fromPercentEncoding(mark < 0 ? target : target.first(mark)));
}

QString ServedRequest::query(QByteArrayView name) const {
  const auto mark = target.indexOf('?');
  if (mark < 0) return {};
  const QByteArray start = name.toByteArray() + '=';
  for (const auto& parameter : target.sliced(mark + 1).split('&')) {
    if (!parameter.startsWith(start)) continue;
    return QString::fromUtf8(
        QByteArray::fromPercentEncoding(parameter.sliced(start.size()).replace('+', ' ')));
  }
  return {};
}

QByteArray ServedRequest::header(QByteArrayView name) const {
  for (const auto& [known, value] : headers) {
    if (sameName(known, name)) return value;
  }
  return {};
}

std::optional<qint64> ServedRequest::rangeStart() const {
  const auto range = header("Range");
  if (!range.startsWith("bytes=") || !range.contains('-')) return std::nullopt;
  // "bytes=-300" has no first number and gives none, since the start then depends on the size.
  return unsignedNumber(range.sliced(6).split('-').first());
}

ServedReply ServedReply::empty(int status) { return {status, {}, nullptr, 0}; }

ServedReply ServedReply::of(const QByteArray& type, QByteArray bytes, int status) {
  // Taken before the bytes are moved into the body.
  const qint64 size = bytes.size();
  auto body = std::make_shared<BytesBody>(std::move(bytes), 0, size);
  return {status, {{"Content-Type", type}}, std::move(body), size};
}

ServedReply ServedReply::stream(const QByteArray& type, std::shared_ptr<ServedBody> body) {
  return {200, {{"Content-Type", type}}, std::move(body), std::nullopt};
}

ServedReply ServedReply::ranged(const ServedRequest& request, const QByteArray& type, qint64 size,
                                const Opener& open) {
  const auto range = parseRange(request.header("Range"), size);
  const auto total = '/' + QByteArray::number(size);
  if (range && range->first >= size) {
    return {416, {{"Content-Range", "bytes *" + total}}, nullptr, 0};
  }
  const auto [first, last] = range.value_or(ByteRange{0, size - 1});
  // "bytes=200-" of 1000 bytes gives status 206, a length of 800 and "bytes 200-999/1000". An
  // empty resource without a range gets last = -1 and so the length 0.
  const qint64 length = last - first + 1;
  ServedReply reply{range ? 206 : 200,
                    {{"Content-Type", type}, {"Accept-Ranges", "bytes"}},
                    open(first, length),
                    length};
  if (range) {
    reply.setHeader("Content-Range",
                    "bytes " + QByteArray::number(first) + '-' + QByteArray::number(last) + total);
  }
  return reply;
}

ServedReply ServedReply::ranged(const ServedRequest& request, const QByteArray& type,
                                const QByteArray& bytes) {
  // A reference is enough, because `open` is called before ranged() returns, and the body keeps
  // its own QByteArray.
  return ranged(request, type, bytes.size(), [&bytes](qint64 offset, qint64 length) {
    return std::make_shared<BytesBody>(bytes, offset, length);
  });
}

void ServedReply::setHeader(const QByteArray& name, const QByteArray& value) {
  headers.removeIf([&name](const auto& header) { return sameName(header.first, name); });
  headers.append({name, value});
}

// The timer is Qt's own: a socket's waits are real, whatever the program's clock is set to.
HttpCall::HttpCall(QTcpSocket* socket) : _socket(socket), _timer(new QTimer(socket)) {
  socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
  socket->setSocketOption(QAbstractSocket::SendBufferSizeSocketOption, sendWindow);
  socket->setReadBufferSize(pieceSize);
  _timer->setSingleShot(true);
  _timer->setTimerType(Qt::PreciseTimer);
  // The timer is the context of all four connections, so disconnecting the socket from it cuts
  // exactly these. They hold `this` and must be gone before the call is.
  QObject::connect(_timer, &QTimer::timeout, _timer, [this] { wake(); });
  QObject::connect(socket, &QTcpSocket::readyRead, _timer, [this] { wake(); });
  QObject::connect(socket, &QTcpSocket::bytesWritten, _timer, [this] { wake(); });
  QObject::connect(socket, &QTcpSocket::disconnected, _timer, [this] { noteClosed(); });
}

HttpCall::~HttpCall() {
  if (!_socket) return;
  _socket->disconnect(_timer);
  _timer->disconnect();
  _socket->deleteLater();
}

bool HttpCall::isOpen() const {
  // _closed is asked first, since after takeSocket() there is no socket to ask.
  return !_closed && _socket->state() == QAbstractSocket::ConnectedState;
}

QCoro::Task<bool> HttpCall::wait(std::chrono::milliseconds time) {
  // Data coming in or going out wakes the sleeper too, so the loop goes on until the timer has run
  // out or the connection is closed.
  if (isOpen()) _timer->start(std::max(time, 0ms));
  while (isOpen() && _timer->isActive()) co_await Activity{this};
  co_return isOpen();
}

void HttpCall::cut() {
  // Unlike the abort in drop(), this still sends what has been written.
  if (isOpen()) _socket->disconnectFromHost();
}

void HttpCall::drop() {
  // noteClosed() resumes the coroutine, which may end and let go of the last reference while this
  // function is still running.
  const auto alive = shared_from_this();
  if (!_closed) _socket->abort();
  noteClosed();
}

QTcpSocket* HttpCall::takeSocket() {
  if (!isOpen()) return nullptr;
  _socket->disconnect(_timer);
  _timer->disconnect();
  _timer->deleteLater();
  // For serve() the call is now over: send() and finish() return without touching the socket,
  // which belongs to the caller.
  noteClosed();
  return std::exchange(_socket, nullptr);
}

void HttpCall::whenClosed(std::function<void()> action) {
  if (_closed) {
    action();
  } else {
    _whenClosed.push_back(std::move(action));
  }
}

QCoro::Task<int> HttpCall::receive() {
  if (isOpen()) _timer->start(requestTimeLimit);
  QByteArray received;
  std::optional<qint64> bodySize;
  while (isOpen() && _timer->isActive()) {
    received += _socket->readAll();
    if (!bodySize) {
      const auto end = received.indexOf("\r\n\r\n");
      // Until the blank line is found all that came counts as head, so a head without an end is
      // stopped as well.
      if ((end < 0 ? received.size() : end) > HttpServer::maxHeadSize) co_return 431;
      if (end >= 0) {
        auto request = parseHead(received.first(end));
        if (!request) co_return 400;
        _request = std::move(*request);
        if (!_request.header("Transfer-Encoding").isEmpty()) co_return 411;
        const auto announced = _request.header("Content-Length");
        bodySize = announced.isEmpty() ? 0 : unsignedNumber(announced);
        if (!bodySize) co_return 400;
        if (*bodySize > HttpServer::maxBodySize) co_return 413;
        // What remains after the blank line is the beginning of the body, which often comes in the
        // same packet.
        received.remove(0, end + 4);
      }
    }
    // Without a body this holds at once. Anything beyond the announced size is dropped, as a
    // connection serves one request.
    if (bodySize && received.size() >= *bodySize) {
      _request.body = received.first(*bodySize);
      co_return 0;
    }
    co_await Activity{this};
  }
  // Also reached when the client has gone; send() then does nothing.
  co_return 408;
}

QCoro::Task<> HttpCall::send(ServedReply reply) {
  if (!isOpen()) co_return;
  // Otherwise headOf() would announce chunks, and no last chunk would ever follow.
  if (!reply.body && !reply.length) reply.length = 0;
  _socket->write(headOf(reply));
  if (!reply.body || _request.method == "HEAD") co_return;
  while (isOpen()) {
    const QByteArray piece = co_await reply.body->next(*this);
    if (!isOpen()) break;
    // Written before the test for the end, because in a chunked reply the empty piece is what
    // makes the last chunk.
    _socket->write(reply.length ? piece : chunkOf(piece));
    if (piece.isEmpty()) break;
    while (isOpen() && _socket->bytesToWrite() > sendWindow) co_await Activity{this};
  }
}

QCoro::Task<> HttpCall::finish() {
  cut();
  while (!_closed) co_await Activity{this};
}

void HttpCall::wake() {
  // Emptied before resuming: the coroutine may go to sleep again at once and leave a new handle
  // here.
  if (const auto sleeper = std::exchange(_sleeper, nullptr)) sleeper.resume();
}

void HttpCall::noteClosed() {
  // Runs once, however many ways lead to it. As _closed is already set, an action that calls
  // whenClosed() has its own run immediately. Waking comes last, since the sleeper may release the
  // call.
  if (std::exchange(_closed, true)) return;
  for (const auto& action : std::exchange(_whenClosed, {})) action();
  wake();
}

HttpServer::HttpServer(Handler handler)
    : _handler(std::move(handler)), _listener(std::make_unique<QTcpServer>()) {
  _listener->setListenBacklogSize(512);
  QObject::connect(_listener.get(), &QTcpServer::newConnection, [this] { accept(); });
}

HttpServer::~HttpServer() {
  // Done while the listener still lives, for it is the parent of the sockets and deletes them with
  // itself.
  for (const auto& known : _calls) {
    if (const auto call = known.lock()) call->drop();
  }
}

bool HttpServer::listen(quint16 port) { return _listener->listen(QHostAddress::LocalHost, port); }

quint16 HttpServer::port() const { return _listener->serverPort(); }

QString HttpServer::address() const { return u"http://127.0.0.1:%1"_qs.arg(port()); }

void HttpServer::accept() {
  std::erase_if(_calls, [](const auto& call) { return call.expired(); });
  while (auto* socket = _listener->nextPendingConnection()) {
    auto call = std::make_shared<HttpCall>(socket);
    _calls.push_back(call);
    // The handler goes along as a copy, as the coroutine may outlast the server.
    serve(std::move(call), _handler);
  }
}

QCoro::Task<> HttpServer::serve(std::shared_ptr<HttpCall> call, Handler handler) {
  try {
    const int refusal = co_await call->receive();
    auto reply = ServedReply::empty(refusal);
    if (refusal == 0) reply = co_await handler(*call);
    co_await call->send(std::move(reply));
  } catch (const std::exception& error) {
    // Whether the handler or a body threw, the connection is still closed below; if the head was
    // not yet sent, the client gets no answer.
    qWarning("A request to the loopback server failed: %s", error.what());
  }
  co_await call->finish();
}
