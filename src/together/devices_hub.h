/*
 * Lets QML start the ways into another device's room; driveTv() runs detached and asks _life after
 * each wait whether to go on.
 */
#pragma once

#include "base/turn.h"
#include "base/waiting.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The ways from "Devices & household" into another device's room.
class DevicesHub : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool offersParty READ offersParty CONSTANT)

public:
  using QObject::QObject;

  Q_INVOKABLE void openRemote() { detach(driveTv()); }
  Q_INVOKABLE void joinParty();
  Q_INVOKABLE void openMatch(bool asHost);

  bool offersParty() const;

private:
  QCoro::Task<> driveTv();

  Turn _life;
};
