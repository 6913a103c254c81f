#pragma once

#include "base/turn.h"
#include "rooms/party_room.h"

/// The one watch party of the process. It outlives the players that take part in it, until it is
/// left, replaced by another, or loses its room.
class PartySession : public QObject {
  Q_OBJECT

public:
  static PartySession& get();
  /// Parties need a backend, and are not for children.
  [[nodiscard]] static bool isOffered();

  // Where these fail, the party before goes on.
  QCoro::Task<bool> host();
  /// The host's title opens by itself as soon as the host answers.
  QCoro::Task<bool> join(QString code);
  void leave();

  [[nodiscard]] bool isActive() const { return bool(_room); }
  [[nodiscard]] bool isHost() const { return _role == Role::Host; }
  [[nodiscard]] const QString& code() const { return _code; }

  /// Nothing without a party.
  void send(const room::Message& message);

signals:
  void changed();
  /// A `Sync` only from a sender that the room obeys.
  void received(const RoomFrame& frame);

private:
  enum class Role { None, Host, Arriving, Member };

  PartySession();
  QCoro::Task<bool> enter(QString code, Role role);
  void take(const RoomFrame& frame);

  PartyRoom::Ptr _room;
  QString _code;
  Role _role = Role::None;
  Turn _entering;
};
