#include "rooms/room_line.h"

#include <QThread>
#include <QWebSocket>

namespace {

/// A larger frame is ignored; one that is not even worth reading ends the connection.
constexpr qsizetype largestFrame = 64 * 1024;
constexpr quint64 largestFrameRead = 4 * 1024 * 1024;
/// Bounds the nesting, since JSON is copied and written by recursion.
constexpr qsizetype mostBrackets = 600;

/// How far a member may be ahead of a person's pace.
constexpr Millis mostHaste = 5s;
constexpr qsizetype mostTalkingAtOnce = 20;

/// What a person needs for one such message. A held key repeats.
Millis timeToSay(const Json& message) {
  return json::text(json::at(message, "type")) == u"key" ? 20ms : 300ms;
}

QThread* lineThread() {
  static QThread* const thread = [] {
    auto* const started = new QThread;
    started->setObjectName("rooms");
    started->start();
    return started;
  }();
  return thread;
}

} // namespace

RoomLine::RoomLine() : _socket(new QWebSocket(QString(), QWebSocketProtocol::VersionLatest, this)) {
  _socket->setMaxAllowedIncomingFrameSize(largestFrameRead);
  _socket->setMaxAllowedIncomingMessageSize(largestFrameRead);
  _socket->setReadBufferSize(qint64(2 * largestFrameRead)); // what comes faster has to wait
  connect(_socket, &QWebSocket::connected, this, &RoomLine::opened);
  connect(_socket, &QWebSocket::pong, this, &RoomLine::answered);
  connect(_socket, &QWebSocket::textMessageReceived, this, &RoomLine::take);
  connect(_socket, &QWebSocket::stateChanged, this, [this](QAbstractSocket::SocketState state) {
    if (state == QAbstractSocket::UnconnectedState) emit closed();
  });
  moveToThread(lineThread());
}

void RoomLine::open(const QUrl& relay, const QSslConfiguration& tls) {
  QMetaObject::invokeMethod(this, [=, this] {
    _socket->setSslConfiguration(tls);
    _socket->open(relay);
  });
}

void RoomLine::send(const QString& text) {
  QMetaObject::invokeMethod(this, [=, this] {
    _socket->sendTextMessage(text);
    _socket->flush();
  });
}

void RoomLine::ping() {
  QMetaObject::invokeMethod(this, [this] { _socket->ping(); });
}

void RoomLine::cut() {
  QMetaObject::invokeMethod(this, [this] { _socket->abort(); });
}

void RoomLine::hangUp() {
  QMetaObject::invokeMethod(this, [this] {
    if (_socket->state() == QAbstractSocket::ConnectedState)
      _socket->close();
    else
      _socket->abort();
    deleteLater();
  });
}

void RoomLine::take(const QString& text) {
  if (text.size() > largestFrame || text.count(u'[') + text.count(u'{') > mostBrackets) return;
  const auto message = json::parse(text);
  if (message && isAtEase(*message)) emit heard(*message);
}

bool RoomLine::isAtEase(const Json& message) {
  const QString sender = json::text(json::at(message, "sid"));
  const Millis now = Clock::steady();
  _busyUntil.removeIf([now](const auto& member) { return member.value() <= now; });
  if (_busyUntil.size() >= mostTalkingAtOnce && !_busyUntil.contains(sender)) return false;
  const Millis busyUntil = std::max(_busyUntil.value(sender), now) + timeToSay(message);
  if (busyUntil > now + mostHaste) return false;
  _busyUntil[sender] = busyUntil;
  return true;
}
