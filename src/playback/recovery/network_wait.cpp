#include "playback/recovery/network_wait.h"

#include "base/address.h"
#include "base/endpoints.h"
#include "store/store.h"

#include <QTcpSocket>
#include <QUrl>

namespace {

constexpr Millis longestKnock = 3s;
constexpr Millis betweenKnocks = 2s;
constexpr Millis longestAbsence = 10min;

QCoro::Task<bool> knock(QStringList addresses) {
  const Pending<bool> answered;
  std::vector<std::unique_ptr<QTcpSocket>> sockets;
  for (const QString& address : addresses) {
    const QUrl url(address);
    QTcpSocket* const socket = sockets.emplace_back(new QTcpSocket).get();
    QObject::connect(socket, &QTcpSocket::connected, [answered] { answered.resolve(true); });
    QObject::connect(socket, &QTcpSocket::errorOccurred, [answered](auto error) {
      if (error == QTcpSocket::ConnectionRefusedError) answered.resolve(true);
    });
    socket->connectToHost(url.host(), quint16(url.port(url.scheme() == u"https" ? 443 : 80)));
  }
  co_return (co_await withTimeout(answered, longestKnock)).value_or(false);
}

/// Those that the household uses anyway. Most have one provider and no backend: without a public
/// service, one that is down would pass for the network.
QStringList knownServers(const QString& stream) {
  QStringList addresses{stream, Endpoints::get().backend, Endpoints::get().weather};
  for (const Source& source : Store::get().sources().all()) addresses << source.url;
  addresses.removeIf([](const QString& address) { return !Address::isHttp(address); });
  return addresses;
}

} // namespace

NetworkWait::Probe NetworkWait::anyAnswers = knock;

QCoro::Task<bool> NetworkWait::isAway(QString stream) {
  const QStringList servers = knownServers(stream);
  co_return !servers.isEmpty() && !co_await anyAnswers(servers);
}

QCoro::Task<bool> NetworkWait::untilBack(QString stream, std::function<void()> onAway) {
  const Millis began = Clock::steady();
  for (bool wasAway = false;; wasAway = true) {
    if (!co_await isAway(stream)) co_return wasAway;
    if (Clock::steady() - began > longestAbsence) co_return false;
    if (!wasAway) onAway();
    co_await delay(betweenKnocks);
  }
}
