#pragma once

#include "base/clock.h"
#include "base/json.h"

#include <QHash>
#include <QObject>
#include <QSslConfiguration>
#include <QUrl>

class QWebSocket;

/// The connection to a room. It has a thread of its own, so that no flood holds up the interface.
/// Devices of the same account are always heard; all others together only at the pace of persons.
/// Any thread may call.
class RoomLine : public QObject {
  Q_OBJECT

public:
  explicit RoomLine(QString roomId);

  void open(const QUrl& relay, const QSslConfiguration& tls);
  /// Whose devices sign what they say.
  void setAccount(const QString& token);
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
  void heard(const Json& message, bool isOwnAccount);

private:
  void dial();
  void onDisconnected();
  bool isOpen() const;
  void take(const QString& text);
  bool isAtEase(const Json& message);

  const QString _roomId;
  QString _accountToken;
  QUrl _relay;
  QSslConfiguration _tls;
  QWebSocket* _socket = nullptr;
  QHash<QString, Millis> _busyUntil; ///< by sender: when a person would have said all that
};
