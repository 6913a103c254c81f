#include "rooms/party_session.h"

#include "rooms/room_streams.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

PartySession& PartySession::get() {
  static auto* const session = new PartySession;
  return *session;
}

PartySession::PartySession() {
  connect(&Store::get(), &Store::audienceChanged, this, [this] {
    if (!isOffered()) leave();
  });
}

bool PartySession::isOffered() {
  return Endpoints::get().hasBackend() && !Store::get().profiles().currentIsKids();
}

QCoro::Task<bool> PartySession::host() { return enter(PartyRoom::newCode(), Role::Host); }

QCoro::Task<PartySession::Joined> PartySession::join(QString code) {
  if (!co_await enter(code.trimmed(), Role::Member) || !_room) co_return Joined::No;
  co_return co_await _room->reach(Room::Hello{}) ? Joined::Yes : Joined::Unanswered;
}

QCoro::Task<bool> PartySession::enter(QString code, Role role) {
  if (code.isEmpty()) co_return false;
  const auto wanted = _entering.next();
  const PartyRoom::Ptr opened = co_await PartyRoom::open(u"wp-"_qs + code);
  if (!opened || !wanted()) co_return false;

  _room = opened;
  _code = code;
  _role = role;
  _title.clear();
  _isAway = false;
  connect(_room.get(), &PartyRoom::received, this, &PartySession::take);
  connect(_room.get(), &PartyRoom::dropped, this, [this] {
    leave();
    showToast(I18n::l("La connexion à la watch party est perdue.",
                      "The connection to the watch party was lost."));
  });
  emit changed();
  co_return true;
}

void PartySession::leave() {
  _entering.end();
  _room.reset();
  _code.clear();
  _title.clear();
  _role = Role::None;
  emit changed();
}

void PartySession::send(const Room::Message& message) {
  if (_room) _room->send(message);
}

void PartySession::take(const RoomFrame& frame) {
  const auto* start = frame.as<Room::Start>();
  const bool leads = start || frame.as<Room::Sync>();
  if (leads && !_room->obeys(frame)) return;
  if (isHost() && frame.as<Room::Hello>()) send(Room::Here{});
  if (start)
    follow(*start);
  else
    emit received(frame);
}

/// The host names his title to everybody who comes, and whenever his stream has opened.
void PartySession::follow(const Room::Start& start) {
  if (isHost() || _isAway || !isNew(start)) return;
  _title = start.title;
  _endedAt.reset();
  detach(playFromRoom(
      start,
      I18n::l("La watch party passe un titre d'une source absente de cet appareil.",
              "The watch party plays a title from a source this device does not have."),
      _entering.now()));
}

/// The title that this member has seen to its end is new again when the host begins anew, and not
/// when he tells the next guest how far he is.
bool PartySession::isNew(const Room::Start& start) const {
  return start.title != _title || (_endedAt && start.seconds.value_or(0) < *_endedAt / 2);
}
