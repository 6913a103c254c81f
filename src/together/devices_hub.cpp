/*
 * Asks for a code where one is needed and then hands over to the remote, the watch party or the
 * movie match. The waits run as detached coroutines, so the buttons that start them return at
 * once.
 */
#include "together/devices_hub.h"

#include "rooms/party_session.h"
#include "rooms/room_dialogs.h"
#include "together/phone_remote.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

QString couldNotConnect() { return I18n::l("Connexion impossible.", "Could not connect."); }

QCoro::Task<> joinMatch() {
  const QString code =
      co_await askRoomCode({.title = I18n::l("Rejoindre une soirée à deux", "Join a movie match")});
  // MovieMatch takes an empty code to mean that this device hosts, so a dialog without an answer
  // must open nothing.
  if (!code.isEmpty()) Pages::get().push(u"match"_qs, {{"code", code}});
}

} // namespace

bool DevicesHub::offersParty() const { return PartySession::isOffered(); }

QCoro::Task<> DevicesHub::driveTv() {
  const auto isAlive = _life.now();
  const QString code =
      co_await askRoomCode({.title = I18n::l("Code affiché sur la TV", "Code shown on the TV")});
  // The hub may go while the dialog or the spinner waits, hence the check after both.
  if (!isAlive() || code.isEmpty()) co_return;
  const auto tv = co_await runWithSpinner(PartyRoom::open(u"dev-"_qs + code));
  if (!isAlive() || tv.cancelled) co_return;
  if (*tv.value)
    PhoneRemote::show(*tv.value);
  else
    showToast(couldNotConnect());
}

void DevicesHub::joinParty() {
  detach(joinWatchParty({.title = I18n::l("Code de la watch party", "Watch party code")},
                        couldNotConnect()));
}

void DevicesHub::openMatch(bool asHost) {
  if (asHost)
    Pages::get().push(u"match"_qs);
  else
    detach(joinMatch());
}
