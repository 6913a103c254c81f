/*
 * Opens a room named after this device's code and turns the frames that arrive there into key
 * presses, typed text and playback. receive() enters the room, whose signals then lead to
 * carryOut(), and stop() leaves it. _room is the shared state: while it is null, code() is empty,
 * so each change of it is followed by changed().
 */
#include "together/device_pairing.h"

#include "rooms/room_streams.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/pages/remote_text.h"
#include "ui/pages/search_requests.h"
#include "ui/texts/i18n.h"

namespace {

// An open account page takes the text for itself. Otherwise it becomes a search, and the toast
// appears only while another page covers the root.
void takePhoneText(const QString& text) {
  const Pages& pages = Pages::get();
  if (pages.find(u"account"_qs)) return emit RemoteText::get().pushed(text);
  SearchRequests::get().send(text);
  if (pages.top() != pages.root())
    showToast(I18n::l("Texte reçu : ouvre la Recherche pour l'utiliser.",
                      "Text received: open Search to use it."));
}

} // namespace

// Calling this while in the room keeps the room and its code.
void DevicePairing::receive() {
  if (_room)
    _room->forgetCommander();
  else
    detach(_entering.run([this] { return enterRoom(); }));
}

void DevicePairing::stop() {
  _casting.end();
  _room.reset();
  emit changed();
}

QCoro::Task<> DevicePairing::enterRoom() {
  _status = u"…"_qs;
  emit changed();
  _room = co_await PartyRoom::open(u"dev-"_qs + _code);
  _status = _room ? QString()
                  : I18n::l("Service temps réel indisponible pour le moment.",
                            "Realtime service unavailable right now.");
  emit changed();
  if (!_room) co_return;

  connect(_room.get(), &PartyRoom::received, this, &DevicePairing::carryOut);
  connect(_room.get(), &PartyRoom::dropped, this, [this] {
    stop();
    showToast(I18n::l("Connexion perdue : cet appareil ne reçoit plus.",
                      "Connection lost: this device is no longer receiving."));
  });
}

void DevicePairing::carryOut(const RoomFrame& frame) {
  if (!_room->obeys(frame)) return;
  // Answers Hello, Text and Cast, but not Key.
  if (frame.as<Room::Hello>() || frame.as<Room::Text>() || frame.as<Room::Cast>())
    _room->send(Room::Here{});
  if (const auto* key = frame.as<Room::Key>()) RemoteText::injectKey(key->name);
  if (const auto* text = frame.as<Room::Text>()) takePhoneText(text->value);
  // Each cast takes the next turn of _casting, which stop() ends.
  if (const auto* cast = frame.as<Room::Cast>())
    detach(playFromRoom(*cast,
                        I18n::l("Ce titre vient d'une source absente de cet appareil.",
                                "This title comes from a source this device does not have."),
                        _casting.next()));
}
