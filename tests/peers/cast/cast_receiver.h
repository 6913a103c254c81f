#pragma once

#include <QSslServer>
#include <QSslSocket>
#include <QTimer>
#include <QUdpSocket>

#include "base/json.h"

/// A Chromecast on loopback, on the thread that makes it: it answers a DNS-SD search, and speaks
/// the Cast protocol to one sender at a time. Its media app takes a moment to start, and it hangs
/// up on anything malformed or out of order.
class CastReceiver {
public:
  explicit CastReceiver(QString name = u"Living room TV"_qs);

  /// For `Endpoints::castSearch`.
  QString searchAddress() const;
  quint16 port() const { return _server.serverPort(); }
  bool runsApp() const { return !_session.empty(); }

  void switchOff();
  /// As its own remote control does.
  void quitApp();

  bool refusesLaunch = false;
  /// The LOAD messages that it has taken.
  std::vector<Json> loads;
  /// Why it has hung up, each time.
  QStringList complaints;
  int pongs = 0;

private:
  struct Envelope {
    std::string source;
    std::string destination;
    std::string space;
    Json payload;
  };

  void answerSearch();
  void accept();
  void read();
  /// The complaint, or null.
  const char* take(const Envelope& message);
  const char* command(const Envelope& message, const QString& type);
  void reply(const Envelope& to, Json payload);
  Json status() const;
  std::string transport() const { return "transport-" + _session; }

  const QString _name;
  QUdpSocket _search;
  QSslServer _server;
  QSslSocket* _sender = nullptr;
  QByteArray _unread;
  QList<std::string> _greeted; ///< the destinations that the sender has connected to
  Envelope _launch;
  QTimer _appStart;
  std::string _session;
  int _sessions = 0;
};
