#pragma once

#include <QByteArray>
#include <QCoroTask>
#include <QList>
#include <QPointer>
#include <QString>
#include <chrono>
#include <coroutine>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class HttpCall;
class QTcpServer;
class QTcpSocket;
class QTimer;

/// Names and values of header lines, in their order.
using ServedHeaders = QList<std::pair<QByteArray, QByteArray>>;

/// What a client asked of an `HttpServer`.
struct ServedRequest {
  QByteArray method;
  /// Path and query, as they were sent.
  QByteArray target;
  ServedHeaders headers;
  QByteArray body;

  /// The decoded path, without the query.
  QString path() const;
  /// The decoded value of a query parameter; empty when it is absent or a bare name.
  QString query(QByteArrayView name) const;
  /// The value of a header, whatever the letter case of its name; empty when absent.
  QByteArray header(QByteArrayView name) const;
  /// The first byte that a "Range" asks for; none without one.
  std::optional<qint64> rangeStart() const;
};

/// A reply's body. The server asks for the next piece only when the client has room for it.
class ServedBody {
public:
  virtual ~ServedBody() = default;
  /// The next piece; an empty one ends the body. To end it as a failure, `call.cut()` first.
  virtual QCoro::Task<QByteArray> next(HttpCall& call) = 0;
};

/// What an `HttpServer` answers. A body without a length is sent in chunks.
struct ServedReply {
  /// Opens `length` bytes of a resource, from `offset` on.
  using Opener = std::function<std::shared_ptr<ServedBody>(qint64 offset, qint64 length)>;

  int status = 200;
  ServedHeaders headers;
  std::shared_ptr<ServedBody> body;
  std::optional<qint64> length;

  static ServedReply empty(int status);
  static ServedReply of(const QByteArray& type, QByteArray bytes, int status = 200);
  static ServedReply stream(const QByteArray& type, std::shared_ptr<ServedBody> body);
  /// The part of a resource of `size` bytes that the request's "Range" asks for: 206, or 416 when
  /// it lies outside. Without a single well-formed range the whole resource is answered.
  static ServedReply ranged(const ServedRequest& request, const QByteArray& type, qint64 size,
                            const Opener& open);
  static ServedReply ranged(const ServedRequest& request, const QByteArray& type,
                            const QByteArray& bytes);

  /// Replaces the header of that name, or adds it.
  void setHeader(const QByteArray& name, const QByteArray& value);
};

/// One connection with its one request. It lives until its reply has ended; to act on it from
/// elsewhere, keep `weak_from_this()`.
class HttpCall : public std::enable_shared_from_this<HttpCall> {
public:
  explicit HttpCall(QTcpSocket* socket);
  ~HttpCall();
  Q_DISABLE_COPY_MOVE(HttpCall)

  [[nodiscard]] const ServedRequest& request() const { return _request; }
  /// False once the client has gone, the call was cut or the server has ended.
  bool isOpen() const;
  /// Lets real time pass; answers false, and early, when the call closes. Only the call's handler
  /// and body may wait.
  QCoro::Task<bool> wait(std::chrono::milliseconds time);
  /// Sends what was written and closes, without the mark that ends a body.
  void cut();
  /// Closes at once; what was not yet sent is lost.
  void drop();
  /// Ends the call and gives its connection away, for another protocol. Null when it has closed.
  [[nodiscard]] QTcpSocket* takeSocket();
  /// Runs once, when the connection has closed for whatever reason.
  void whenClosed(std::function<void()> action);

private:
  friend class HttpServer;

  /// Waits for anything to happen on the socket or to the timer.
  struct Activity {
    HttpCall* call;
    bool await_ready() const noexcept { return false; }
    void await_suspend(std::coroutine_handle<> sleeper) noexcept { call->_sleeper = sleeper; }
    void await_resume() const noexcept {}
  };

  /// Answers 0 when a request was read, else the status that refuses it.
  QCoro::Task<int> receive();
  QCoro::Task<> send(ServedReply reply);
  QCoro::Task<> finish();
  void wake();
  void noteClosed();

  QPointer<QTcpSocket> _socket;
  QPointer<QTimer> _timer;
  ServedRequest _request;
  std::coroutine_handle<> _sleeper;
  std::vector<std::function<void()>> _whenClosed;
  bool _closed = false;
};

/// A small HTTP/1.1 server on the loopback interface: one request per connection, a coroutine per
/// request. It works on the thread that made it. Its end closes every call, so that handlers that
/// wait through their `HttpCall` have ended when the destructor returns.
class HttpServer {
public:
  using Handler = std::function<QCoro::Task<ServedReply>(HttpCall& call)>;

  static constexpr qsizetype maxHeadSize = 32 * 1024;
  static constexpr qsizetype maxBodySize = 16 * 1024 * 1024;

  explicit HttpServer(Handler handler);
  ~HttpServer();
  Q_DISABLE_COPY_MOVE(HttpServer)

  /// Port 0 takes any free one.
  bool listen(quint16 port = 0);
  quint16 port() const;
  /// "http://127.0.0.1:" and the port.
  QString address() const;

private:
  void accept();
  static QCoro::Task<> serve(std::shared_ptr<HttpCall> call, Handler handler);

  Handler _handler;
  std::unique_ptr<QTcpServer> _listener;
  std::vector<std::weak_ptr<HttpCall>> _calls;
};
