#pragma once

#include <QWebSocketServer>

#include "peers/services/service.h"

class QWebSocket;

/// The backend's rooms: every text frame goes to the other connections of its room, unread.
class RoomRelay final : public Service {
public:
  /// The one frame that isn't passed on: it cuts every connection of the room.
  static constexpr auto cutWord = "cut this room";

  RoomRelay();
  ~RoomRelay() override;

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

private:
  void admit(QWebSocket* member);
  void pass(const QWebSocket* sender, const QString& frame);

  QWebSocketServer _handshakes{{}, QWebSocketServer::NonSecureMode};
  QList<QWebSocket*> _members;
};
