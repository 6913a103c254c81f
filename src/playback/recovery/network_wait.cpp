#include "playback/recovery/network_wait.h"

#include "base/address.h"
#include "base/endpoints.h"
#include "store/store.h"

#include <QTcpSocket>
#include <QUrl>

namespace {

constexpr Millis longestKnock = 3s;
constexpr Millis betweenKnocks = 2s;
/// Shorter absences cost no try.
constexpr Millis betweenLooks = 5s;
constexpr Millis longestAbsence = 10min;

enum class Refusal { IsAnswer, IsNone };

QCoro::Task<bool> knock(QStringList addresses, Refusal refusal) {
  const Pending<bool> answered;
  std::vector<std::unique_ptr<QTcpSocket>> sockets;
  for (const QString& address : addresses) {
    const QUrl url(address);
    QTcpSocket* const socket = sockets.emplace_back(new QTcpSocket).get();
    QObject::connect(socket, &QTcpSocket::connected, [answered] { answered.resolve(true); });
    QObject::connect(socket, &QTcpSocket::errorOccurred, [answered, refusal](auto error) {
      if (error == QTcpSocket::ConnectionRefusedError)
        answered.resolve(refusal == Refusal::IsAnswer);
    });
    socket->connectToHost(url.host(), quint16(url.port(url.scheme() == u"https" ? 443 : 80)));
  }
  const auto isThere = co_await withTimeout(answered, longestKnock);
  answered.resolve(false); // or its task would wait for ever
  co_return isThere.value_or(false);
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

NetworkWait::Probe NetworkWait::anyAnswers = [](QStringList addresses) {
  return knock(std::move(addresses), Refusal::IsAnswer);
};

QCoro::Task<bool> NetworkWait::takesConnections(QString server) {
  return knock({std::move(server)}, Refusal::IsNone);
}

QCoro::Task<bool> NetworkWait::isAway(QString stream) {
  if (Address::isHttp(stream) && co_await anyAnswers({stream})) co_return false;
  const QStringList servers = knownServers(stream);
  co_return !servers.isEmpty() && !co_await anyAnswers(servers);
}

void NetworkAbsence::follow(bool isWaiting) {
  if (_stream.isEmpty() || std::exchange(_isWaiting, isWaiting) == isWaiting) return;
  _wait.end();
  _timer.stop();
  _isNow = _wasAway = false;
  if (isWaiting) lookLater();
}

void NetworkAbsence::lookLater() {
  _timer.once(betweenLooks, [this] { detach(look()); });
}

QCoro::Task<> NetworkAbsence::look() {
  const auto wanted = _wait.now();
  const bool isAway = co_await NetworkWait::isAway(_stream);
  if (!wanted()) co_return;
  lookLater();
  note(isAway);
}

QCoro::Task<bool> NetworkAbsence::isOver() {
  if (_stream.isEmpty()) co_return false;
  const auto alive = _life.now();
  const Millis began = Clock::steady();
  for (bool wasAway = false;; wasAway = true) {
    const bool isAway = co_await NetworkWait::isAway(_stream);
    if (!alive()) co_return false;
    note(isAway);
    if (!isAway) co_return std::exchange(_wasAway, false) || wasAway;
    if (Clock::steady() - began > longestAbsence) co_return false;
    co_await delay(betweenKnocks);
    if (!alive()) co_return false;
  }
}

void NetworkAbsence::note(bool isAway) {
  _wasAway = _wasAway || isAway;
  if (std::exchange(_isNow, isAway) != isAway) _changed();
}
