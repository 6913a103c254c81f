/*
 * Keeps the one watch party of the process and turns what its room says into playback. A host
 * enters his room at once; a guest's room waits in `_silentRoom` until something other than a
 * hello arrives, and then goes through the same `enter`. From there `take` sorts the messages: a
 * start leads to `follow`, the rest is emitted. Each attempt to enter takes a new turn from
 * `_entering`, so that whatever an earlier attempt still has under way is dropped.
 */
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

QCoro::Task<PartyRoom::Ptr> PartySession::open(QString code) {
  const auto wanted = _entering.next();
  const PartyRoom::Ptr room = co_await PartyRoom::open(u"wp-"_qs + code);
  co_return wanted() ? PartyRoom::Ptr(room) : PartyRoom::Ptr();
}

QCoro::Task<bool> PartySession::host() {
  const QString code = PartyRoom::newCode();
  const PartyRoom::Ptr room = co_await open(code);
  if (room) enter(room, code, Role::Host);
  co_return room != nullptr;
}

QCoro::Task<PartySession::Joined> PartySession::join(QString code) {
  code = code.trimmed();
  if (code.isEmpty()) co_return Joined::No;
  const PartyRoom::Ptr room = co_await open(code);
  if (!room) co_return Joined::No;

  _silentRoom = room;
  connect(room.get(), &PartyRoom::received, this,
          [this, code, wanted = _entering.now()](const RoomFrame& frame) {
            if (!wanted() || frame.as<Room::Hello>()) return; // another guest's
            _silentRoom->disconnect(this);
            enter(_silentRoom, code, Role::Member);
            // The connection that `enter` has just made does not get the message being delivered
            // now, so it is passed on by hand. It may be the very start to follow.
            take(frame);
          });
  // After a silence `_silentRoom` stays connected, so a late answer still enters the party.
  co_return co_await room->reach(Room::Hello{}) ? Joined::Yes : Joined::Unanswered;
}

void PartySession::enter(PartyRoom::Ptr room, const QString& code, Role role) {
  _room = std::move(room);
  _silentRoom.reset();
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
}

void PartySession::leave() {
  _entering.end();
  _room.reset();
  _silentRoom.reset();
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
  // Turns false once the party is left, another is tried, or a later start names another title.
  const auto isStillOn = [this, title = _title, wanted = _entering.now()] {
    return wanted() && title == _title;
  };
  detach(playFromRoom(
      start,
      I18n::l("La watch party passe un titre d'une source absente de cet appareil.",
              "The watch party plays a title from a source this device does not have."),
      isStillOn));
}

/// The title that this member has seen to its end is new again when the host begins anew, and not
/// when he tells the next guest how far he is.
bool PartySession::isNew(const Room::Start& start) const {
  // After an end at 6000 s the same title is new at 2999 s, but not at 3000 s. A start without
  // seconds counts as 0.
  return start.title != _title || (_endedAt && start.seconds.value_or(0) < *_endedAt / 2);
}
