#include "rooms/party_room.h"

#include "account/user_account.h"
#include "base/address.h"
#include "rooms/room_seal.h"

#include <QRandomGenerator>
#include <QSslConfiguration>
#include <QWebSocket>

namespace {

constexpr Millis longestDial = 6s;
constexpr Millis heartbeatPeriod = 20s;
/// A larger frame is ignored; one that is not even worth reading ends the connection.
constexpr qsizetype largestFrame = 64 * 1024;
constexpr quint64 largestFrameRead = 4 * 1024 * 1024;
/// Bounds the nesting, since JSON is copied and written by recursion.
constexpr qsizetype mostBrackets = 600;

} // namespace

RoomAccess RoomAccess::ofProgram() {
  return {Endpoints::get(), [] { return UserAccount::get().token(); }};
}

PartyRoom::PartyRoom(QString roomId, RoomAccess access)
    : _roomId(std::move(roomId)), _access(std::move(access)),
      _socket(new QWebSocket(QString(), QWebSocketProtocol::VersionLatest, this)) {
  _socket->setMaxAllowedIncomingFrameSize(largestFrameRead);
  _socket->setMaxAllowedIncomingMessageSize(largestFrameRead);
  // Queued, so that whoever has waited for `open` is listening by the first message.
  connect(_socket, &QWebSocket::textMessageReceived, this, &PartyRoom::take, Qt::QueuedConnection);
  connect(_socket, &QWebSocket::disconnected, this, &PartyRoom::dropped, Qt::QueuedConnection);
  connect(_socket, &QWebSocket::connected, this,
          [this] { _heartbeat.every(heartbeatPeriod, [this] { beat(); }); });
  connect(_socket, &QWebSocket::pong, this, [this] { _awaitsPong = false; });
  connect(_socket, &QWebSocket::disconnected, this, [this] { _heartbeat.stop(); });
}

QCoro::Task<PartyRoom::Ptr> PartyRoom::open(QString roomId, RoomAccess access) {
  if (!access.endpoints.hasBackend()) co_return Ptr();
  Ptr room(new PartyRoom(std::move(roomId), std::move(access)), [](auto* left) { left->leave(); });
  const Pending<bool> dialled = room->dial();
  Timer limit;
  limit.once(longestDial, [dialled] { dialled.resolve(false); });
  if (!co_await dialled) co_return Ptr();
  co_return room;
}

Pending<bool> PartyRoom::dial() {
  const Endpoints& endpoints = _access.endpoints;
  if (!endpoints.rootsFile.isEmpty()) {
    QSslConfiguration tls = QSslConfiguration::defaultConfiguration();
    const auto roots = QSslCertificate::fromPath(endpoints.rootsFile);
    if (!roots.isEmpty()) tls.setCaCertificates(roots);
    _socket->setSslConfiguration(tls);
  }
  const Pending<bool> dialled;
  connect(_socket, &QWebSocket::connected, this, [dialled] { dialled.resolve(true); });
  connect(_socket, &QWebSocket::stateChanged, this, [dialled](QAbstractSocket::SocketState state) {
    if (state == QAbstractSocket::UnconnectedState) dialled.resolve(false);
  });
  const QString relay = u"ws"_qs + endpoints.backend.mid(qstrlen("http")) + u"/ws/room/"_qs;
  _socket->open(
      QUrl(address::withQuery(relay + address::encoded(_roomId), {{"t", endpoints.token}})));
  return dialled;
}

/// A room may be silent for hours. Without this nobody would learn that its network is gone, and
/// many a proxy would end the connection.
void PartyRoom::beat() {
  if (std::exchange(_awaitsPong, true))
    _socket->abort();
  else
    _socket->ping();
}

void PartyRoom::leave() {
  blockSignals(true);
  if (_socket->state() == QAbstractSocket::ConnectedState)
    _socket->close();
  else
    _socket->abort();
  deleteLater();
}

QString PartyRoom::newCode() {
  return QString::number(QRandomGenerator::system()->bounded(10'000'000, 100'000'000));
}

void PartyRoom::send(const room::Message& message) {
  if (_socket->state() != QAbstractSocket::ConnectedState) return;
  _socket->sendTextMessage(
      json::dump(RoomSeal::stamp(_roomId, room::write(message), _access.accountToken())));
  _socket->flush();
}

void PartyRoom::take(const QString& text) {
  if (text.size() > largestFrame || text.count(u'[') + text.count(u'{') > mostBrackets) return;
  const auto object = json::parse(text);
  const auto message = object ? room::read(*object) : std::nullopt;
  if (!message) return;

  using enum RoomSeal::Verdict;
  const auto verdict = RoomSeal::verify(_roomId, *object, _access.accountToken());
  if (verdict != Replay)
    emit received({*message, json::text(json::at(*object, "sid")), verdict == Valid});
}

bool PartyRoom::obeys(const RoomFrame& frame) {
  if (frame.isOwnAccount) return true;
  if (!_commander) _commander = frame.sender;
  return _commander == frame.sender;
}
