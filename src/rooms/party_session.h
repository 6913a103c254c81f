#pragma once

#include "base/turn.h"
#include "rooms/party_room.h"

/// The one watch party of the process: all see what the host plays, from one title to the next. It
/// outlives the players that take part in it, until it is left, replaced by another, or loses its
/// room.
class PartySession : public QObject {
  Q_OBJECT

public:
  static PartySession& get();
  /// Parties need a backend, and are not for children.
  static bool isOffered();

  enum class Joined { No, Unanswered, Yes };

  // Where these fail, the party before goes on.
  QCoro::Task<bool> host();
  /// The party counts, and its title opens by itself, as soon as somebody answers, even if that is
  /// later than this does.
  QCoro::Task<Joined> join(QString code);
  void leave();

  bool isActive() const { return bool(_room); }
  bool isHost() const { return _role == Role::Host; }
  const QString& code() const { return _code; }
  /// Whether a player of that title keeps step with the others: a member may also watch another.
  bool shows(const QString& title) const { return isHost() || title == _title; }
  /// The member has entered the host's title, or left it before its end. He isn't taken on to the
  /// next one until he comes back.
  void stepIn() { _isAway = false; }
  void stepOut(const QString& title) { _isAway |= title == _title; }
  /// The member has seen the host's title to its end, at this second. None: he watches it again.
  void noteEnd(std::optional<int> second) { _endedAt = second; }

  /// Nothing without a party.
  void send(const Room::Message& message);

signals:
  void changed();
  /// A `Sync` only from a sender that the room obeys.
  void received(const RoomFrame& frame);

private:
  enum class Role { None, Host, Member };

  PartySession();
  QCoro::Task<PartyRoom::Ptr> open(QString code);
  void enter(PartyRoom::Ptr room, const QString& code, Role role);
  void take(const RoomFrame& frame);
  void follow(const Room::Start& start);
  bool isNew(const Room::Start& start) const;

  PartyRoom::Ptr _room;
  PartyRoom::Ptr _silentRoom; ///< where nobody has answered yet: its code may be wrong
  QString _code;
  Role _role = Role::None;
  QString _title; ///< that the host has led this member to
  bool _isAway = false;
  std::optional<int> _endedAt;
  Turn _entering;
};
