#pragma once

#include "rooms/party_room.h"

#include <QtQml/qqmlregistration.h>

/// This device as the remote control and keyboard of the one whose room it is in.
class PhoneRemote : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by PhoneRemote::show")

public:
  /// Opens the remote's screen; the room is left with it.
  static void show(PartyRoom::Ptr tv);

  Q_INVOKABLE void press(const QString& key);
  Q_INVOKABLE void sendText(const QString& text);

private:
  PartyRoom::Ptr _tv;
};
