/*
 * Sends HTTP requests through Qt and hands the answers to coroutines, whole or piece by piece. An
 * HttpStream owns one reply at a time: head() waits for the status, following redirects and
 * perhaps asking a second time under another program name, and read() then gives the body,
 * unpacked where it is gzip. Signals of the reply, timers and fail() all wake the one waiting
 * coroutine, which looks at the shared state again. The first failure noted is final. The
 * functions of Http run a stream to its end and differ in how they treat the status and where the
 * body goes.
 */
#include "base/http.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/charset.h"
#include "base/endpoints.h"
#include "base/pattern.h"
#include "base/program_name.h"
#include "base/unpacking.h"
#include "base/worker.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSslConfiguration>
#include <QStringConverter>
#include <QThreadStorage>

namespace {

// Serves as one measure for four things: what Qt may hold unread, the largest piece receive()
// gives, the packed bytes unpack() takes without a result, and the size up to which send() joins
// on its own thread.
constexpr qint64 readBuffer = megabytes(1);
constexpr qint64 mostHeldWhole = megabytes(32);
constexpr qsizetype unpackedPiece = 256 * 1024;
constexpr auto acceptEncoding = "Accept-Encoding";
constexpr auto onlyGzip = "gzip";

/// A request that changes something. Qt repeats one whose connection ends without an answer, but
/// the server may well have acted on it.
bool isSentOnce(const HttpRequest& request) {
  return request.method != "GET" && request.method != "HEAD";
}

/// The body of such a request: Qt can't begin it again.
class BodySentOnce : public QIODevice {
public:
  explicit BodySentOnce(QByteArray bytes) : _bytes(std::move(bytes)) {
    open(ReadOnly | Unbuffered);
  }
  qint64 size() const override { return _bytes.size(); }
  // Refusing to go back makes Qt give up with ContentReSendError where it would otherwise send the
  // body a second time.
  bool seek(qint64) override { return false; }
  bool reset() override { return false; }

private:
  qint64 readData(char* into, qint64 most) override {
    const auto piece = QByteArrayView(_bytes).sliced(_sent).first(std::min(most, size() - _sent));
    std::ranges::copy(piece, into);
    _sent += piece.size();
    return piece.size();
  }
  qint64 writeData(const char*, qint64) override { return -1; }

  const QByteArray _bytes;
  qint64 _sent = 0;
};

QNetworkAccessManager& managerFor(const HttpRequest& request) {
  // Apart, so that a connection made under one trust is never reused under the other, and that none
  // is reused for what is sent once: it may be dead.
  static auto* const managers = new QThreadStorage<QNetworkAccessManager*>[4];
  // The index has one bit for each question: a GET to the backend has 2 * 0 + 1 = 1, a POST to any
  // other server 2 * 1 + 0 = 2. Each thread makes its own managers on first use, since a manager
  // belongs to the thread it was made on.
  auto& manager = managers[2 * isSentOnce(request) + request.backendRoots];
  if (!manager.hasLocalData()) manager.setLocalData(new QNetworkAccessManager);
  return *manager.localData();
}

void trustBackendRoots(QNetworkRequest& request) {
  const QString file = Endpoints::get().rootsFile;
  if (file.isEmpty()) return;
  const auto roots = QSslCertificate::fromPath(file);
  if (roots.isEmpty()) {
    // The flag is shared by all threads, so the message is logged once in a run and not for each
    // request.
    static std::atomic_flag isTold;
    if (!isTold.test_and_set())
      AppLog::add("err",
                  "no certificate can be read from the roots file: the system's are trusted");
    return;
  }
  QSslConfiguration tls = request.sslConfiguration();
  // This replaces the list and does not add to it: the system's roots no longer count for this
  // request.
  tls.setCaCertificates(roots);
  request.setSslConfiguration(tls);
}

QNetworkRequest translated(const HttpRequest& request) {
  QNetworkRequest out{QUrl(request.url)};
  // Qt unpacks only what it has asked for itself: at once, on this thread, whatever it grows to.
  out.setRawHeader(acceptEncoding, onlyGzip);
  if (isSentOnce(request)) out.setRawHeader("Connection", "close");
  // Set after the defaults, so that a request's own "Accept-Encoding" replaces "gzip"; isPacked()
  // later compares the two to tell whether the body is to be unpacked.
  for (const auto& [name, value] : request.headers) out.setRawHeader(name, value);
  // Left to Qt, HEAD would become GET, every header go to every host, and the headers of all
  // answers be joined.
  out.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  // Under Manual the manager's cookie jar neither adds cookies to a request nor keeps those of an
  // answer.
  out.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
  out.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
  // Under HTTP/2 this version of Qt reads on however full the buffer is.
  out.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);
  if (request.backendRoots && out.url().scheme() == u"https") trustBackendRoots(out);
  return out;
}

/// None for the errors that only repeat the status. Qt's own wording holds the address.
std::optional<Failure> failureOf(QNetworkReply::NetworkError error) {
  using enum QNetworkReply::NetworkError;
  switch (error) {
  case NoError:
  case ProtocolInvalidOperationError: return std::nullopt;
  case ConnectionRefusedError: return Failure(Failure::Unreachable, "connection refused");
  // Its value lies among the content errors below, so without a case of its own it would pass for
  // a mere repetition of the status.
  case ContentReSendError: // of what is sent once
  case RemoteHostClosedError: return Failure(Failure::Unreachable, "connection closed");
  case HostNotFoundError: return Failure(Failure::Unreachable, "failed host lookup");
  case SslHandshakeFailedError: return Failure(Failure::Unreachable, "TLS handshake failed");
  case TimeoutError: return Failure(Failure::Timeout);
  case ProtocolFailure: return Failure(Failure::Unreadable);
  default: break;
  }
  // A 404, for example, comes as ContentNotFoundError, which lies in the second range. It gives no
  // failure here, and the caller judges by the status.
  const bool repeatsStatus = error >= InternalServerError ||
                             (error >= ContentAccessDenied && error <= UnknownContentError);
  return repeatsStatus ? std::nullopt : std::optional(Failure(Failure::Unreachable));
}

bool isSameOrigin(const QUrl& one, const QUrl& other) {
  const auto port = [](const QUrl& url) { return url.port(url.scheme() == u"https" ? 443 : 80); };
  return one.scheme() == other.scheme() && one.host() == other.host() && port(one) == port(other);
}

/// Where the answer leads to, if it does.
std::optional<QUrl> redirectOf(const QNetworkReply& reply) {
  const int status = reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
  // Other 3xx answers, such as 304, are left to the caller. A relative target is resolved against
  // the address that gave the answer.
  const bool leadsOn = (status >= 301 && status <= 303) || status == 307 || status == 308;
  const QUrl target = reply.attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl();
  return leadsOn && !target.isEmpty() ? std::optional(reply.url().resolved(target)) : std::nullopt;
}

bool isCredential(const std::pair<QByteArray, QByteArray>& header) {
  const QByteArray name = header.first.toLower();
  return name == "cookie" || name == "authorization";
}

/// "Cookie" and "Authorization" stay with their host.
void follow(HttpRequest& request, const QUrl& target) {
  if (target.host() != QUrl(request.url).host()) request.headers.removeIf(isCredential);
  request.url = target.toString(QUrl::FullyEncoded);
}

/// Moves the headers of the address to the others.
void takeHeadersOfAddress(HttpRequest& request) {
  // Read before the address is cut down to its bare form, which no longer has them.
  const HttpHeaders own = Address::headersOf(request.url);
  if (own.isEmpty()) return;
  request.url = Address::bare(request.url);
  for (const auto& [name, value] : own)
    request.headers.removeIf(
        [&](const auto& header) { return header.first.compare(name, Qt::CaseInsensitive) == 0; });
  request.headers += own;
}

/// Aborts a reply, and drops what Qt's network thread has still to tell it: an error status that
/// arrives after the abort would be a second error, about which Qt warns.
void silence(QNetworkReply& reply) {
  struct Deaf : QObject {
    using QObject::QObject;
    bool eventFilter(QObject*, QEvent* event) override { return event->type() == QEvent::MetaCall; }
  };
  // Aborting a running reply sets its error, so the second call, when fail() is followed by
  // disconnect(), ends here and installs no second filter.
  if (reply.error() != QNetworkReply::NoError) return;
  reply.abort();
  reply.installEventFilter(new Deaf(&reply));
}

/// As a "list.m3u.gz" that its server takes for any other file.
bool beginsLikeGzip(const QByteArray& bytes) { return bytes.startsWith("\x1F\x8B"); }

QCoro::Task<Result<>> readToEnd(HttpStream& stream,
                                std::function<Result<>(const QByteArray&)> take) {
  for (;;) {
    // An empty piece means the end, which is why unpack() goes on until it has some bytes and
    // never passes on an empty result in between.
    const auto piece = co_await stream.read();
    if (!piece) co_return piece.failure();
    if (piece->isEmpty()) co_return Result<>();
    if (auto taken = take(*piece); !taken) co_return taken;
  }
}

QByteArray charsetOf(const HttpHead& head) {
  // From `text/plain; charset="windows-1251"` the group takes windows-1251, without the quotes.
  static const Pattern charset(uR"(charset\s*=\s*"?([\w-]+))", Pattern::IgnoreCase);
  const QString type = QString::fromLatin1(head.header("Content-Type"));
  return charset.match(type).view(1).toLatin1();
}

} // namespace

QByteArray HttpHead::header(QByteArrayView name) const {
  for (const auto& [key, value] : headers)
    if (key.compare(name, Qt::CaseInsensitive) == 0) return value;
  return {};
}

QString HttpResponse::text() const { return decodedText(body, charsetOf(*this)); }

QByteArray HttpResponse::utf8() const {
  const auto named = QStringConverter::encodingForName(charsetOf(*this));
  // The body is returned without a copy if its charset is UTF-8, unnamed or unknown to Qt, its
  // bytes are valid UTF-8 and it has no byte order mark. Everything else is decoded and encoded
  // anew.
  const bool asItIs = named.value_or(QStringConverter::Utf8) == QStringConverter::Utf8 &&
                      body.isValidUtf8() && !QStringConverter::encodingForData(body);
  return asItIs ? body : text().toUtf8();
}

std::optional<Json> HttpResponse::json() const { return json::parse(utf8()); }

HttpStream::HttpStream(const HttpRequest& request)
    : _request(request), _server(Address::bare(request.url)) {
  takeHeadersOfAddress(_request);
  // Here alone _reply stays null, and _failure is set along with it. Code that uses _reply must
  // therefore look at _failure first, or test the pointer as isPacked(), url() and the destructor
  // do.
  if (!Address::isHttp(request.url)) {
    _failure = Failure(Failure::Unreachable);
    return;
  }
  // With 0, lookForRedirect() leaves a redirect alone and the caller gets it as the answer:
  // following it would send the request again.
  if (isSentOnce(request)) _request.mostRedirects = 0;
  if (!ProgramName::isIn(_request.headers)) _name = ProgramName::at(_server, "Tavlo");
  connect();
  // Started once and not renewed by connect(), so redirects, the second asking in head() and the
  // body share the one limit.
  if (request.timeout > 0ms) _deadline.once(request.timeout, [this] { fail(Failure::Timeout); });
}

HttpStream::~HttpStream() {
  if (_reply) disconnect();
}

void HttpStream::connect() {
  auto& manager = managerFor(_request);
  QNetworkRequest request = translated(_request);
  if (!_name.isEmpty()) request.setHeader(QNetworkRequest::UserAgentHeader, _name);
  auto* const body = isSentOnce(_request) ? new BodySentOnce(_request.body) : nullptr;
  _reply = _request.method == "GET"    ? manager.get(request)
           : _request.method == "HEAD" ? manager.head(request) // else Qt waits for a body
                                       : manager.sendCustomRequest(request, _request.method, body);
  // Qt reads the body while it sends, so it must live as long as the reply, and goes with it.
  if (body) body->setParent(_reply);
  _reply->setReadBufferSize(readBuffer);
  const auto wake = [this] { _changed.resolve(); };
  QObject::connect(_reply, &QNetworkReply::metaDataChanged, _reply, [this, wake] {
    // Must come before the wake: after a redirect _reply is already the new one, without a head,
    // and the waiter sleeps on. The other way round it could take the redirect for the answer.
    lookForRedirect();
    wake();
  });
  // The errors are not ignored, so Qt ends the connection. The flag lets receiveHead() tell a bad
  // certificate from other handshake failures.
  QObject::connect(_reply, &QNetworkReply::sslErrors, _reply, [this] { _isUntrusted = true; });
  QObject::connect(_reply, &QNetworkReply::readyRead, _reply, wake);
  QObject::connect(_reply, &QNetworkReply::finished, _reply, wake);
}

void HttpStream::disconnect() {
  // Cut first, because the abort emits finished, which would wake the waiter for a reply that is
  // being given up. The reply is deleted later since this may run inside one of its own signals.
  _reply->disconnect(_reply);
  silence(*_reply);
  _reply->deleteLater();
}

void HttpStream::lookForRedirect() {
  const auto target = redirectOf(*_reply);
  if (!target || _failure || _request.mostRedirects == 0) return;
  const QUrl from(_request.url);
  // The backend's token must stay with its own host. Providers redirect from https to http.
  if (!Address::isHttp(target->toString()) ||
      (_request.backendRoots && !isSameOrigin(from, *target)))
    return fail({Failure::Unreachable, "refused redirect"});
  // With the usual limit of 8, the eighth redirect is followed and the ninth fails.
  if (++_hops > _request.mostRedirects) return fail({Failure::Unreachable, "redirect loop"});
  follow(_request, *target);
  disconnect();
  connect();
}

QCoro::Task<Result<HttpHead>> HttpStream::head() {
  Timer limit;
  // One limit for all that happens in here: the redirects, and the second asking with its own.
  if (_request.headTimeout > 0ms)
    limit.once(_request.headTimeout, [this] { fail(Failure::Timeout); });
  auto head = co_await receiveHead();
  if (!_request.toProvider || _name.isEmpty() || !head) co_return head;
  // The second asking starts again at the first address with a fresh count of redirects, since
  // follow() may have moved the request elsewhere. A request that brought its own program name
  // never gets here, as _name is empty then.
  if (ProgramName::mayBeRefused(_server, _name, head->status)) {
    _name = ProgramName::wellKnown;
    _request.url = _server;
    _hops = 0;
    disconnect();
    connect();
    head = co_await receiveHead();
  }
  if (head && head->status < 400) ProgramName::noteAccepted(_server, _name);
  co_return head;
}

QCoro::Task<Result<HttpHead>> HttpStream::receiveHead() {
  while (!_failure && !hasHead() && !_reply->isFinished()) co_await change(0ms);
  // The order matters. A failure of our own aborts the reply, whose error would then say less, and
  // an untrusted certificate would otherwise be reported as a failed handshake.
  if (_failure) co_return Failure(*_failure);
  if (_isUntrusted) co_return Failure(Failure::Untrusted);
  if (!hasHead()) co_return failureOf(_reply->error()).value_or(Failure::Unreadable);
  co_return HttpHead{_reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(),
                     _reply->rawHeaderPairs()};
}

QString HttpStream::url() const {
  return _reply ? _reply->url().toString(QUrl::FullyEncoded) : _request.url;
}

QCoro::Task<Result<QByteArray>> HttpStream::read() {
  auto piece = co_await (isPacked() ? unpack() : receive());
  // Only the first piece is looked at. Once _unpacking is set, isPacked() holds for the rest of
  // the body, so later calls go straight to unpack().
  if (piece && _request.onlyText && _received == 0 && !isPacked() && beginsLikeGzip(*piece)) {
    _unpacking = std::make_shared<Unpacking>();
    _unpacking->add(*piece);
    piece = co_await unpack();
  }
  if (!piece) co_return piece;
  // Counts unpacked bytes, so a small packed answer can't grow past the limit. Exactly mostBytes
  // still passes; the piece that goes beyond it is dropped whole and the connection closed.
  _received += piece->size();
  if (_request.mostBytes == 0 || _received <= _request.mostBytes) co_return piece;
  fail({Failure::Unreadable, "answer too large"});
  co_return Failure(*_failure);
}

/// The next piece as it was sent.
QCoro::Task<Result<QByteArray>> HttpStream::receive() {
  // Yields once even when there is data, so that a fast sender never holds the thread.
  if (!_failure && _reply->bytesAvailable() > 0) {
    Pending<> turn;
    later([turn] { turn.resolve(); });
    co_await turn;
  }
  while (!_failure) {
    QByteArray piece = _reply->read(std::min(_reply->bytesAvailable() + 1, readBuffer));
    if (!piece.isEmpty()) co_return piece;
    // Reached only when nothing is left to read: bytes that came before a connection broke are
    // handed out first, and the failure follows them.
    if (!_reply->isFinished())
      co_await change(_request.gapTimeout);
    else if (const auto failure = failureOf(_reply->error()))
      co_return *failure;
    else
      co_return QByteArray();
  }
  co_return Failure(*_failure);
}

QCoro::Task<Result<QByteArray>> HttpStream::unpack() {
  if (!_unpacking) _unpacking = std::make_shared<Unpacking>();
  // The stream may be destroyed while the background thread works. The task therefore shares
  // ownership of _unpacking, and no member may be touched after the wait until alive() has been
  // asked.
  const auto alive = _life.now();
  qint64 inVain = 0;
  // Counts the packed bytes added in this call without any result. Beyond 1 MB of them the body is
  // given up as unreadable.
  while (inVain <= readBuffer && !_unpacking->isBroken()) {
    if (_unpacking->wantsMore()) {
      const auto packed = co_await receive();
      if (!packed || packed->isEmpty()) co_return packed;
      _unpacking->add(*packed);
      inVain += packed->size();
    }
    const QByteArray piece = co_await inBackground([unpacking = _unpacking] {
      QByteArray room(unpackedPiece, Qt::Uninitialized);
      room.truncate(qsizetype(unpacking->read({room.data(), size_t(room.size())})));
      // Frees the unused part of the 256 KB, as send() may hold many such pieces at once.
      room.squeeze();
      return room;
    });
    if (!alive()) co_return Failure(Failure::Cancelled);
    if (_failure) co_return Failure(*_failure);
    if (!piece.isEmpty()) co_return piece;
  }
  fail({Failure::Unreadable, "answer not unpackable"});
  co_return Failure(*_failure);
}

void HttpStream::abort() { fail(Failure::Cancelled); }

QCoro::Task<> HttpStream::change(Millis limit) {
  Timer silence;
  // Runs anew for each wait, so it limits the silence between two signs of life and not the whole
  // body.
  if (limit > 0ms) silence.once(limit, [this] { fail(Failure::Timeout); });
  // There is room for one waiter: a second would take the place of the first, which nothing would
  // then wake. Hence the single reader.
  const auto changed = _changed = {};
  co_await changed;
}

void HttpStream::fail(const Failure& failure) {
  if (_failure) return;
  // Noted before the abort, which emits finished and so may wake the waiter: it must find the
  // failure there. Later failures, such as a time-out after abort(), change nothing.
  _failure = failure;
  silence(*_reply);
  _changed.resolve();
}

bool HttpStream::hasHead() const {
  return _reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt() > 0;
}

/// What has its own "Accept-Encoding" is taken as it is sent.
bool HttpStream::isPacked() const {
  if (_unpacking) return true;
  // The comparison of the ending takes in the older name "x-gzip" too.
  return _reply && _reply->rawHeader("Content-Encoding").toLower().endsWith("gzip") &&
         _reply->request().rawHeader(acceptEncoding) == onlyGzip;
}

QCoro::Task<Result<HttpResponse>> Http::send(HttpRequest request) {
  if (request.mostBytes == 0) request.mostBytes = mostHeldWhole;
  HttpStream stream(request);
  const auto head = co_await stream.head();
  if (!head) co_return head.failure();
  QByteArrayList pieces;
  qsizetype size = 0;
  const auto read = co_await readToEnd(stream, [&](const QByteArray& piece) -> Result<> {
    // Tested on the first piece alone, so that a video is turned down before the rest of it is
    // fetched.
    if (request.onlyText && size == 0 && !looksLikeText(piece))
      return Failure(Failure::Unreadable, "not a text");
    pieces += piece;
    size += piece.size();
    return {};
  });
  if (!read) co_return read.failure();
  // Copying a playlist of 30 MB would hold this thread for several frames.
  auto join = [pieces = std::move(pieces)]() mutable { return std::exchange(pieces, {}).join(); };
  if (size <= readBuffer) co_return HttpResponse{*head, join(), stream.url()};
  co_return HttpResponse{*head, co_await inBackground(std::move(join)), stream.url()};
}

QCoro::Task<Result<HttpResponse>> Http::fetch(HttpRequest request) {
  auto response = co_await send(std::move(request));
  if (response && response->status != 200) co_return Failure::ofStatus(response->status);
  co_return response;
}

QCoro::Task<Result<>> Http::stream(HttpRequest request,
                                   std::function<Result<>(const QByteArray&)> take) {
  HttpStream stream(request);
  const auto head = co_await stream.head();
  if (!head) co_return head.failure();
  // Asked before the body is read, so that `take` never gets the text of an error page.
  if (head->status != 200) co_return Failure::ofStatus(head->status);
  co_return co_await readToEnd(stream, std::move(take));
}
