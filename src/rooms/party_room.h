#pragma once

#include "base/endpoints.h"
#include "base/waiting.h"
#include "rooms/room_messages.h"

#include <QObject>

class RoomLine;

/// What it takes to enter a room.
struct RoomAccess {
  Endpoints endpoints;
  /// Asked for every message; empty while signed out.
  std::function<QString()> accountToken;

  /// The program's backend, and the account that it is signed in to.
  static RoomAccess ofProgram();
};

/// A message from another device. All of it is outside input.
struct RoomFrame {
  Room::Message message;
  QString sender;
  bool isOwnAccount = false; ///< proven by its signature

  template <class Content> const Content* as() const { return std::get_if<Content>(&message); }
};

/// A named room of the backend's relay, which hands every message to the other devices in it.
/// It is left with its last owner, who may be one of its slots. It never reconnects.
class PartyRoom : public QObject {
  Q_OBJECT

public:
  using Ptr = std::shared_ptr<PartyRoom>;

  /// Null when the relay can't be reached within 6 s.
  static QCoro::Task<Ptr> open(QString roomId, RoomAccess access = RoomAccess::ofProgram());
  /// Eight random digits.
  static QString newCode();

  /// Lost without a word once the room has dropped.
  void send(const Room::Message& message);
  /// Sends it, and says whether somebody has answered within 4 s. Programs of before never do, so a
  /// silence proves nothing.
  [[nodiscard]] QCoro::Task<bool> reach(Room::Message message);

  /// Whether the sender may command this device: any of the same account may, and of all others
  /// the first that was asked about.
  bool obeys(const RoomFrame& frame);
  void forgetCommander() { _commander.reset(); }

signals:
  /// Never for what is malformed, oversized or replayed, nor for what a member says faster than a
  /// person can.
  void received(const RoomFrame& frame);
  /// The relay has ended the connection, or the network has broken.
  void dropped();

private:
  PartyRoom(QString roomId, RoomAccess access);
  Pending<bool> dial();
  void take(const Json& object, bool isOwnAccount);
  void beat();
  void leave();

  const QString _roomId;
  const RoomAccess _access;
  RoomLine* const _line; ///< ends by itself once it was hung up
  bool _isOpen = false;
  std::optional<QString> _commander;
  Pending<> _answer; ///< the next one
  Timer _heartbeat;
  bool _awaitsPong = false;
};
