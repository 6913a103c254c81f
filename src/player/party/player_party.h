#pragma once

#include "player/party/party_chat.h"
#include "rooms/room_messages.h"

class Playback;
class PlayerControls;
struct RoomFrame;

/// Keeps one playback in step with the watch party, whenever one shows its title: what the viewer
/// does is told to the others, what they do is done here, and the host's position holds.
class PlayerParty : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a PlayerSession")
  Q_PROPERTY(bool active READ isActive NOTIFY changed)
  Q_PROPERTY(PartyChat* chat READ chat CONSTANT)

public:
  static constexpr Millis syncPeriod = 10s;

  PlayerParty(Playback& playback, PlayerControls& controls);
  ~PlayerParty() override;

  /// Opens a new party, and shows its code.
  QCoro::Task<> host();
  Q_INVOKABLE void showChat();

  bool isActive() const;
  PartyChat* chat() { return &_chat; }

signals:
  void changed();

private:
  bool takesPart() const;
  void tell(const Room::Message& message);
  void followSession();
  void take(const RoomFrame& frame);
  void welcome();
  /// As the host, to all members.
  void nameTitle(int second);
  void keepStep(const Room::Sync& sync);
  Millis position() const;

  Playback& _playback;
  PlayerControls& _controls;
  PartyChat _chat;
  Timer _sync;
  bool _hasEnded = false;
};
