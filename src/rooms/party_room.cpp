/*
 * Keeps one connection to a shared room on the relay and turns its traffic into messages. Opening
 * dials the line and hands out a room only if it opens in time; the last holder to let go leaves
 * it. What is heard passes through the event queue, is read, and goes out as `received`, while a
 * heartbeat notices a line that has died. Whether a sender may command is decided apart from this,
 * when a listener asks `obeys`.
 */
#include "rooms/party_room.h"

#include "account/user_account.h"
#include "base/address.h"
#include "rooms/room_line.h"
#include "rooms/room_seal.h"

#include <QRandomGenerator>
#include <QUrl>

namespace {

constexpr Millis longestDial = 6s;
constexpr Millis heartbeatPeriod = 20s;
constexpr Millis longestAnswer = 4s;

/// A host who has something to show for a hello may say nothing else.
bool isAnswer(const Room::Message& message) {
  return std::holds_alternative<Room::Here>(message) ||
         std::holds_alternative<Room::Start>(message) ||
         std::holds_alternative<Room::Deck>(message) ||
         std::holds_alternative<Room::DeckFail>(message);
}

} // namespace

RoomAccess RoomAccess::ofProgram() {
  // The token is fetched by a function instead of being copied, so each use sees the account of
  // that moment.
  return {Endpoints::get(), [] { return UserAccount::get().token(); }};
}

PartyRoom::PartyRoom(QString roomId, RoomAccess access)
    : _roomId(std::move(roomId)), _access(std::move(access)), _line(new RoomLine(_roomId)) {
  const auto nameAccount = [this] { _line->setAccount(_access.accountToken()); };
  nameAccount();
  connect(&UserAccount::get(), &UserAccount::changed, this, nameAccount);
  connect(_line, &RoomLine::opened, this, [this] {
    _isOpen = true;
    _awaitsPong = false;
    _heartbeat.every(heartbeatPeriod, [this] { beat(); });
  });
  // Once more through the queue: by then whoever has waited for `open` is listening.
  connect(_line, &RoomLine::heard, this, [this](const Json& object, bool isOwnAccount) {
    // The object is captured by value, since the reference is no longer valid when the queue gets
    // to it.
    QMetaObject::invokeMethod(
        this, [=, this] { take(object, isOwnAccount); }, Qt::QueuedConnection);
  });
  connect(_line, &RoomLine::answered, this, [this] { _awaitsPong = false; });
  connect(_line, &RoomLine::closed, this, [this] {
    _heartbeat.stop();
    // Only a room that was open reports a drop, and does so once. A dial that fails ends in an
    // empty result from `open` instead.
    if (std::exchange(_isOpen, false))
      QMetaObject::invokeMethod(this, &PartyRoom::dropped, Qt::QueuedConnection);
  });
}

QCoro::Task<PartyRoom::Ptr> PartyRoom::open(QString roomId, RoomAccess access) {
  if (!access.endpoints.hasBackend()) co_return Ptr();
  // Letting go of the pointer leaves the room, also on the failed path below.
  Ptr room(new PartyRoom(std::move(roomId), std::move(access)), [](auto* left) { left->leave(); });
  const Pending<bool> dialled = room->dial();
  Timer limit;
  // Opening, closing and this limit all resolve the same promise, so a relay that never answers
  // can't hold the caller longer than six seconds.
  limit.once(longestDial, [dialled] { dialled.resolve(false); });
  if (!co_await dialled) co_return Ptr();
  co_return room;
}

Pending<bool> PartyRoom::dial() {
  const Endpoints& endpoints = _access.endpoints;
  QSslConfiguration tls = QSslConfiguration::defaultConfiguration();
  if (!endpoints.rootsFile.isEmpty())
    if (const auto roots = QSslCertificate::fromPath(endpoints.rootsFile); !roots.isEmpty())
      tls.setCaCertificates(roots);
  const Pending<bool> dialled;
  connect(_line, &RoomLine::opened, this, [dialled] { dialled.resolve(true); });
  connect(_line, &RoomLine::closed, this, [dialled] { dialled.resolve(false); });
  const QString relay = u"ws"_qs + endpoints.backend.mid(qstrlen("http")) + u"/ws/room/"_qs;
  _line->open(QUrl(Address::withQuery(relay + Address::encoded(_roomId), {{"t", endpoints.token}})),
              tls);
  return dialled;
}

/// A room may be silent for hours. Without this nobody would learn that its network is gone, and
/// many a proxy would end the connection.
void PartyRoom::beat() {
  // Each beat sends a ping unless the last one is still unanswered. A ping at 20 seconds with no
  // answer gets the line cut at 40.
  if (std::exchange(_awaitsPong, true))
    _line->cut();
  else
    _line->ping();
}

void PartyRoom::leave() {
  // Comes first, so that hanging up tells nobody of a drop. Deletion waits for the event loop, as
  // the last holder may let go inside one of the room's own signals.
  blockSignals(true);
  _line->hangUp();
  deleteLater();
}

QString PartyRoom::newCode() {
  // The upper bound is excluded, so a code always has eight digits and never starts with zero.
  return QString::number(QRandomGenerator::system()->bounded(10'000'000, 100'000'000));
}

void PartyRoom::send(const Room::Message& message) {
  // While the line isn't open the message is dropped, not kept for later.
  if (_isOpen)
    _line->send(json::dump(RoomSeal::stamp(_roomId, Room::write(message), _access.accountToken())));
}

// The room may be left meanwhile.
QCoro::Task<bool> PartyRoom::reach(Room::Message message) {
  // An answer that came earlier must not count for this message. One still awaited is shared, so a
  // single answer serves overlapping calls. The local copy is taken before sending, and nothing
  // after the wait touches the room.
  if (_answer.isResolved()) _answer = {};
  const Pending<> answer = _answer;
  send(message);
  co_return (co_await withTimeout(answer, longestAnswer)).has_value();
}

void PartyRoom::take(const Json& object, bool isOwnAccount) {
  const auto message = Room::read(object);
  if (!message) return;
  if (isAnswer(*message)) _answer.resolve();
  emit received({*message, json::text(json::at(object, "sid")), isOwnAccount});
}

bool PartyRoom::obeys(const RoomFrame& frame) {
  // Frames of the own account are obeyed without taking the commander's place. Otherwise the first
  // sender asked about gets it: after A, B is refused.
  if (frame.isOwnAccount) return true;
  if (!_commander) _commander = frame.sender;
  return _commander == frame.sender;
}
