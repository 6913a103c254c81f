#pragma once

#include <QWebSocket>

#include "base/json.h"
#include "peers/peers.h"
#include "peers/services/room_relay.h"
#include "support/waits.h"

/// A stranger in one of the peers' rooms, who hears every frame and may say anything.
class RoomGuest {
public:
  RoomGuest(const Peers& peers, const QString& room) {
    QObject::connect(&_socket, &QWebSocket::textMessageReceived,
                     [this](const QString& frame) { heard << frame; });
    _socket.open(QUrl(u"ws%1/ws/room/%2?t=%3"_qs.arg(peers.backendAddress().mid(4), room,
                                                     Peers::backendToken())));
    if (!waitUntil([this] { return _socket.state() == QAbstractSocket::ConnectedState; }))
      throw std::runtime_error("the room can't be entered");
  }

  void sayText(const QString& frame) {
    _socket.sendTextMessage(frame);
    _socket.flush();
  }
  void say(const Json& message) { sayText(json::dump(message)); }
  /// The relay drops everybody in the room.
  void cutRoom() { sayText(RoomRelay::cutWord); }

  /// Waits for a frame that holds the text.
  bool hears(const QString& text) const {
    return waitUntil([&] { return !heard.filter(text).isEmpty(); });
  }

  QStringList heard;

private:
  QWebSocket _socket;
};
