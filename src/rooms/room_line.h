#pragma once

#include "base/clock.h"
#include "base/json.h"

#include <QHash>
#include <QObject>
#include <QSslConfiguration>

class QUrl;
class QWebSocket;

/// The connection to a room. It has a thread of its own, so that no flood holds up the interface,
/// and lets through only what its senders can have said as persons. Any thread may call.
class RoomLine : public QObject {
  Q_OBJECT

public:
  RoomLine();

  void open(const QUrl& relay, const QSslConfiguration& tls);
  void send(const QString& text);
  void ping();
  /// As if the network had broken.
  void cut();
  /// Ends the connection and then the line.
  void hangUp();

signals:
  void opened();
  void answered(); ///< a ping
  void closed();   ///< also when it couldn't be opened
  void heard(const Json& message);

private:
  void take(const QString& text);
  bool isAtEase(const Json& message);

  QWebSocket* const _socket;
  QHash<QString, Millis> _busyUntil; ///< by sender: when a person would have said all that
};
