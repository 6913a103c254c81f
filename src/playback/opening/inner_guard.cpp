/*
 * Runs a small HTTP proxy on the loopback address and cuts connections to servers whose address
 * passes the `isInner` test. Each accepted connection gets a `GuardedWay`, which collects the
 * request head, connects to the host it names, tests the peer address and then passes bytes both
 * ways until one side closes. The test runs after connecting but before anything is sent, so it
 * judges the address really reached, not a name. Targets that `EngineDoor` recognises are exempt.
 */
#include "playback/opening/inner_guard.h"

#include "base/pattern.h"
#include "playback/engine/engine_door.h"

#include <QTcpSocket>
#include <QUrl>

namespace {

constexpr qint64 mostWaiting = 256 * 1024;
constexpr qsizetype longestHead = 32 * 1024;

/// One connection of the engine's, and the one to the server that it wants. It ends with either.
class GuardedWay : public QObject {
public:
  GuardedWay(QTcpSocket* engine, InnerGuard::Test isInner, QObject* parent)
      : QObject(parent), _engine(engine), _isInner(std::move(isInner)) {
    // The socket comes as a child of the listening server; from here it is deleted together with
    // this object.
    engine->setParent(this);
    for (QTcpSocket* const socket : {_engine, &_server}) {
      socket->setReadBufferSize(mostWaiting);
      connect(socket, &QTcpSocket::readyRead, this, &GuardedWay::goOn);
      // Bytes that `pass` held back cause no new `readyRead`, so a drained socket has to restart
      // the flow.
      connect(socket, &QTcpSocket::bytesWritten, this, &GuardedWay::goOn);
      connect(socket, &QTcpSocket::disconnected, this, &GuardedWay::end);
    }
    connect(&_server, &QTcpSocket::errorOccurred, this, &GuardedWay::end);
    connect(&_server, &QTcpSocket::connected, this, &GuardedWay::begin);
  }
  ~GuardedWay() override {
    // `_server` is destroyed before the base class would drop the connections, and its closing
    // signal must not reach a half-destroyed object.
    _server.disconnect(this);
    _engine->disconnect(this);
  }
  Q_DISABLE_COPY_MOVE(GuardedWay)

private:
  void goOn() {
    if (_server.state() == QAbstractSocket::ConnectedState) {
      pass(*_engine, _server);
      pass(_server, *_engine);
    } else if (!_isAsked) {
      // The head may arrive in pieces. One that hasn't ended after 32 KB closes the connection.
      _head += _engine->read(longestHead);
      if (_head.contains("\r\n\r\n"))
        ask();
      else if (_head.size() >= longestHead)
        end();
    }
  }

  static void pass(QTcpSocket& from, QTcpSocket& to) {
    // A slow reader thus slows the sender: unread data stays in the other socket, whose read
    // buffer is limited as well.
    if (from.isOpen() && to.isOpen() && to.bytesToWrite() < mostWaiting) to.write(from.readAll());
  }

  /// For "GET http://host/path HTTP/1.1", or "CONNECT host:443 HTTP/1.1" before what is encrypted.
  void ask() {
    // Set at once, so that more bytes arriving while the server connects don't ask again; they
    // wait in the socket until `begin` calls `goOn`.
    _isAsked = true;
    const QByteArray target = _head.split(' ').value(1);
    _isTunnel = _head.startsWith("CONNECT ");
    _isForDoor = EngineDoor::isDoor(QString::fromLatin1(target));
    // "host:443" alone would parse with the host as its scheme, hence the made-up one. A plain
    // address without a port gets 80.
    const QUrl url = QUrl::fromEncoded(_isTunnel ? "tunnel://" + target : target);
    _server.connectToHost(url.host(), quint16(url.port(80)));
  }

  void begin() {
    // Aborting emits `disconnected`, so `end` closes the engine's side too.
    if (!_isForDoor && _isInner(_server.peerAddress())) return _server.abort();
    // The engine starts its encryption only after this answer, and the server never sees the
    // CONNECT.
    if (_isTunnel)
      _engine->write("HTTP/1.1 200 OK\r\n\r\n");
    else
      _server.write(requestForServer());
    goOn();
  }

  /// As a server expects it, and for one answer: the next may lead elsewhere.
  QByteArray requestForServer() const {
    static const Pattern server(uR"(^(\S+ )https?://[^/\s]*/?)", Pattern::IgnoreCase);
    static const Pattern ofThisConnection(uR"(\r\n(?:Proxy-)?Connection:[^\r]*)",
                                          Pattern::IgnoreCase);
    const QString request = server.replaced(QString::fromLatin1(_head), u"$1/");
    return ofThisConnection.replaced(request, u"")
        .toLatin1()
        .replace("\r\n\r\n", "\r\nConnection: close\r\n\r\n");
  }

  void end() {
    // The server may have closed right after its last bytes, which are still unread here.
    if (_server.isOpen() && _engine->isOpen()) _engine->write(_server.readAll());
    // Usually runs twice: the first call lets the engine's socket finish, and its `disconnected`
    // brings the second, which deletes this object. Deletion is deferred because a socket's signal
    // is still being handled.
    if (_engine->state() == QAbstractSocket::UnconnectedState)
      deleteLater();
    else
      _engine->disconnectFromHost(); // once all is written
  }

  QTcpSocket* const _engine;
  QTcpSocket _server;
  const InnerGuard::Test _isInner;
  QByteArray _head;
  bool _isAsked = false;
  bool _isTunnel = false;
  bool _isForDoor = false;
};

} // namespace

bool InnerGuard::isThisMachine(const QHostAddress& address) {
  return address.isLoopback() || address == QHostAddress::AnyIPv4 ||
         address == QHostAddress::AnyIPv6;
}

InnerGuard& InnerGuard::get() {
  static auto& guard = *new InnerGuard;
  return guard;
}

InnerGuard::InnerGuard(Test isInner) : _isInner(std::move(isInner)) {
  QObject::connect(&_door, &QTcpServer::newConnection, [this] {
    while (QTcpSocket* const engine = _door.nextPendingConnection())
      new GuardedWay(engine, _isInner, &_door);
  });
  // No port is given, so the system picks a free one, which `address` reads back.
  _door.listen(QHostAddress::LocalHost);
}

QString InnerGuard::address() const { return u"http://127.0.0.1:%1"_qs.arg(_door.serverPort()); }
