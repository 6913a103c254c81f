#pragma once

#include "base/waiting.h"

#include <QHostAddress>

struct CastDevice {
  QString name;
  QHostAddress host;
  quint16 port = 0;

  bool operator==(const CastDevice&) const = default;
};

/// Finds Cast receivers by DNS-SD. It asks from a port of its own, so the answers come straight
/// back (RFC 6762, 6.7) and the system's own responder is left alone.
namespace CastDiscovery {

/// `target` is "address:port", usually the multicast group. Empty on any failure.
QCoro::Task<QList<CastDevice>> search(QString target, Millis span = 5s);

/// The receivers that a packet from `sender` tells of. It is outside input.
QList<CastDevice> readAnswer(const QByteArray& packet, const QHostAddress& sender);

} // namespace CastDiscovery
