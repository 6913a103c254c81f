#pragma once

#include "base/turn.h"
#include "rooms/party_room.h"
#include "ui/theme/shared_singleton.h"

#include <QtQml/qqmlregistration.h>

/// This device as a receiver: it carries out the titles, keys and texts that arrive in its room.
/// It goes on when its screen is left, or a phone could drive nothing but that screen.
class DevicePairing : public QObject, public SharedSingleton<DevicePairing> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  /// Empty unless it receives. The same for the whole run.
  Q_PROPERTY(QString code READ code NOTIFY changed)
  /// Why it doesn't, if there is anything to say.
  Q_PROPERTY(QString status MEMBER _status NOTIFY changed)

public:
  /// Each call forgets which phone of another account was obeyed.
  Q_INVOKABLE void receive();
  Q_INVOKABLE void stop();

  QString code() const { return _room ? _code : QString(); }

signals:
  void changed();

private:
  friend SharedSingleton;

  DevicePairing() = default;
  QCoro::Task<> enterRoom();
  void carryOut(const RoomFrame& frame);

  const QString _code = PartyRoom::newCode();
  PartyRoom::Ptr _room;
  QString _status;
  SingleFlight<> _entering;
  Turn _casting;
};
