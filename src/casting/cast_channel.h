#pragma once

#include "base/json.h"
#include "casting/cast_discovery.h"

#include <QSslSocket>

/// The connection to a Cast receiver: TLS, with one length-prefixed protocol buffer per message. It
/// greets the receiver and keeps the heartbeat by itself.
class CastChannel : public QObject {
  Q_OBJECT

public:
  /// The device itself, as opposed to an app on it.
  static constexpr auto platform = "receiver-0";
  static constexpr auto connectionSpace = "urn:x-cast:com.google.cast.tp.connection";

  explicit CastChannel(const CastDevice& device);

  void send(const std::string& destination, const std::string& space, const Json& payload);
  /// Lets what was sent leave, then deletes itself. No signal follows.
  void hangUp();

signals:
  void connected();
  void received(const std::string& space, const Json& payload);
  /// Refused, ended by the receiver, silent for too long, or garbled. It may come twice.
  void closed();

private:
  void greet();
  void beat();
  void readFrames();
  [[nodiscard]] bool take(const QByteArray& frame);

  QSslSocket _socket;
  QByteArray _unread;
  Timer _heartbeat;
  int _silentBeats = 0;
};
