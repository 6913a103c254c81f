#include "rooms/room_line.h"

#include "rooms/room_seal.h"

#include <QThread>
#include <QWebSocket>

namespace {

/// A larger frame is ignored; one that is not even worth reading costs the connection, which is
/// then made anew.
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

RoomLine::RoomLine(QString roomId) : _roomId(std::move(roomId)) { moveToThread(lineThread()); }

void RoomLine::open(const QUrl& relay, const QSslConfiguration& tls) {
  QMetaObject::invokeMethod(this, [=, this] {
    _relay = relay;
    _tls = tls;
    dial();
  });
}

void RoomLine::setAccount(const QString& token) {
  QMetaObject::invokeMethod(this, [=, this] { _accountToken = token; });
}

void RoomLine::dial() {
  if (_socket) _socket->deleteLater();
  _socket = new QWebSocket(QString(), QWebSocketProtocol::VersionLatest, this);
  _socket->setMaxAllowedIncomingFrameSize(largestFrameRead);
  _socket->setMaxAllowedIncomingMessageSize(largestFrameRead);
  _socket->setReadBufferSize(qint64(2 * largestFrameRead)); // what comes faster has to wait
  connect(_socket, &QWebSocket::connected, this, &RoomLine::opened);
  connect(_socket, &QWebSocket::pong, this, &RoomLine::answered);
  connect(_socket, &QWebSocket::textMessageReceived, this, &RoomLine::take);
  connect(_socket, &QWebSocket::stateChanged, this, [this](QAbstractSocket::SocketState state) {
    if (state == QAbstractSocket::UnconnectedState) onDisconnected();
  });
  _socket->setSslConfiguration(_tls);
  _socket->open(_relay);
}

/// No member can throw the others out: whoever had to refuse his frame goes back in.
void RoomLine::onDisconnected() {
  if (_socket->closeCode() == QWebSocketProtocol::CloseCodeTooMuchData)
    QMetaObject::invokeMethod(this, &RoomLine::dial, Qt::QueuedConnection);
  else
    emit closed();
}

/// Whoever speaks may not have heard yet that the line has ended.
bool RoomLine::isOpen() const { return _socket->state() == QAbstractSocket::ConnectedState; }

void RoomLine::send(const QString& text) {
  QMetaObject::invokeMethod(this, [=, this] {
    if (!isOpen()) return;
    _socket->sendTextMessage(text);
    _socket->flush();
  });
}

void RoomLine::ping() {
  QMetaObject::invokeMethod(this, [this] {
    if (isOpen()) _socket->ping();
  });
}

void RoomLine::cut() {
  QMetaObject::invokeMethod(this, [this] { _socket->abort(); });
}

void RoomLine::hangUp() {
  QMetaObject::invokeMethod(this, [this] {
    if (isOpen())
      _socket->close();
    else
      _socket->abort();
    deleteLater();
  });
}

void RoomLine::take(const QString& text) {
  if (text.size() > largestFrame || text.count(u'[') + text.count(u'{') > mostBrackets) return;
  const auto message = json::parse(text);
  if (!message) return;
  using enum RoomSeal::Verdict;
  const auto verdict = RoomSeal::verify(_roomId, *message, _accountToken);
  // Anybody can borrow a sender's name, and use up what he may say. A signature can't be borrowed.
  if (verdict == Valid || (verdict == NotMine && isAtEase(*message)))
    emit heard(*message, verdict == Valid);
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
