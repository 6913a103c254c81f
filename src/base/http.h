#pragma once

#include "base/address.h"
#include "base/json.h"
#include "base/result.h"
#include "base/waiting.h"

class QNetworkReply;
class Unpacking;

using HttpHeaders = Address::Headers;

constexpr qint64 megabytes(qint64 count) { return count << 20; }

struct HttpRequest {
  /// http or https; anything else is unreachable. Headers that it brings hold over `headers`.
  QString url;
  QByteArray method = "GET";
  /// Sent as they stand; there is no cookie jar. "Cookie" and "Authorization" follow no redirect to
  /// another host. With an "Accept-Encoding" of its own the body comes as it was sent.
  HttpHeaders headers;
  QByteArray body;
  Millis timeout = 30s; ///< for the whole exchange; 0: none, then set the next two
  Millis headTimeout{}; ///< until the head is there
  Millis gapTimeout{};  ///< between two pieces of the body
  /// A body that unpacks to more is unreadable. 0: 32 MB for one that is held whole (`send`,
  /// `fetch`), no limit for one that is read piece by piece.
  qint64 mostBytes = 0;
  /// What is held whole and begins like a video is unreadable at once. A gzip file is unpacked.
  bool onlyText = false;
  int mostRedirects = 8;     ///< that are followed; GET and HEAD only
  bool backendRoots = false; ///< trust only the roots that `Endpoints` names, if it names any
  bool toProvider = false;   ///< if it refuses, it is asked once more: see `ProgramName`
};

struct HttpHead {
  int status = 0;
  HttpHeaders headers;

  /// Whatever its letter case; empty when absent.
  QByteArray header(QByteArrayView name) const;
};

struct HttpResponse : HttpHead {
  QByteArray body;
  QString url; ///< where the redirects have led

  /// Decoded by the rule of `decodedText`.
  QString text() const;
  /// The same as bytes.
  QByteArray utf8() const;
  std::optional<Json> json() const;
};

/// An answer whose body is read piece by piece, by one reader. The sender is held back while nobody
/// reads. Letting go of it closes the connection.
class HttpStream {
public:
  explicit HttpStream(const HttpRequest& request);
  ~HttpStream();
  Q_DISABLE_COPY_MOVE(HttpStream)

  QCoro::Task<Result<HttpHead>> head();
  /// Where the redirects have led, once the head is there.
  QString url() const;
  /// The next piece; an empty one is the end.
  QCoro::Task<Result<QByteArray>> read();
  /// Closes the connection; who waits gets `Cancelled`.
  void abort();

private:
  void connect();
  void disconnect();
  void lookForRedirect();
  QCoro::Task<Result<HttpHead>> receiveHead();
  QCoro::Task<Result<QByteArray>> receive();
  QCoro::Task<Result<QByteArray>> unpack();
  QCoro::Task<> change(Millis limit);
  void fail(const Failure& failure);
  bool hasHead() const;
  bool isPacked() const;

  HttpRequest _request;
  const QString _server; ///< that was asked first
  QByteArray _name;      ///< of the program, unless the request brings one
  QNetworkReply* _reply = nullptr;
  std::optional<Failure> _failure;
  int _hops = 0;
  bool _isUntrusted = false;
  qint64 _received = 0;
  std::shared_ptr<Unpacking> _unpacking; ///< once packed bytes have come
  Pending<> _changed;
  Timer _deadline;
  Turn _life;
};

/// The one HTTP client. It works on every thread that has an event loop. Failures are of the kinds
/// unreachable, time-out and unreadable, and never hold the address.
namespace Http {

/// Any status is an answer.
QCoro::Task<Result<HttpResponse>> send(HttpRequest request);
/// Any status but 200 is a failure, "HTTP 404".
QCoro::Task<Result<HttpResponse>> fetch(HttpRequest request);
/// Like `fetch`, but hands the body piece by piece to `take`, which can end it with a failure.
QCoro::Task<Result<>> stream(HttpRequest request, std::function<Result<>(const QByteArray&)> take);

} // namespace Http
