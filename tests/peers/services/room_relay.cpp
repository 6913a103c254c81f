/*
 * Checks a request's token and room, then hands its socket to Qt's handshake server. The
 * connections that come out of the handshake join one member list, and a frame received from a
 * member goes to the others whose request path is the same.
 */
#include "peers/services/room_relay.h"

#include <QRegularExpression>
#include <QTcpSocket>
#include <QWebSocket>

#include "peers/services/backend.h"

RoomRelay::RoomRelay() {
  QObject::connect(&_handshakes, &QWebSocketServer::newConnection, [this] {
    while (auto* member = _handshakes.nextPendingConnection()) admit(member);
  });
}

// The list is emptied first, so a disconnected signal during the deletion finds no member to
// remove and doesn't delete it a second time.
RoomRelay::~RoomRelay() { qDeleteAll(std::exchange(_members, {})); }

std::optional<ServedReply> RoomRelay::answer(const ServedRequest& request, HttpCall& call) {
  if (!request.target.startsWith(Backend::root + QByteArray("/ws/room/"))) return std::nullopt;
  static const QRegularExpression room(R"(/ws/room/(wp|dev|match)-[1-9]\d{7}$)");
  if (request.query("t") != Backend::token) return ServedReply::empty(403);
  if (!room.match(request.path()).hasMatch()) return ServedReply::empty(404);

  QTcpSocket* socket = call.takeSocket();
  if (!socket) return ServedReply::empty(400);
  // Qt's server wants to read the request itself.
  QByteArray head = "GET " + request.target + " HTTP/1.1\r\n";
  for (const auto& [name, value] : request.headers) head += name + ": " + value + "\r\n";
  head += "\r\n";
  // ungetChar puts a byte in front of what is unread, so the head goes back last byte first.
  for (auto byte = head.crbegin(); byte != head.crend(); ++byte) socket->ungetChar(*byte);
  socket->setReadBufferSize(0); // a frame is read whole
  socket->setParent(&_handshakes);
  _handshakes.handleConnection(socket);
  return ServedReply::empty(101);
}

void RoomRelay::admit(QWebSocket* member) {
  member->setParent(&_handshakes);
  _members << member;
  QObject::connect(member, &QWebSocket::textMessageReceived, &_handshakes,
                   [this, member](const QString& frame) { pass(member, frame); });
  QObject::connect(member, &QWebSocket::disconnected, &_handshakes, [this, member] {
    if (_members.removeOne(member)) member->deleteLater();
  });
}

void RoomRelay::pass(const QWebSocket* sender, const QString& frame) {
  for (QWebSocket* member : QList(_members)) {
    if (member->requestUrl().path() != sender->requestUrl().path()) continue;
    // The abort waits for the event loop, so the sender isn't torn down inside its own signal and
    // this loop can finish.
    if (frame == cutWord)
      QMetaObject::invokeMethod(member, [member] { member->abort(); }, Qt::QueuedConnection);
    else if (member != sender)
      member->sendTextMessage(frame);
  }
}
