/*
 * Opens the remote's page for a room that has already been entered and sends keys and text into
 * it. Keys are sent without waiting, while Hello and text use reach(), whose result decides the
 * toast.
 */
#include "together/phone_remote.h"

#include "rooms/room_dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

void PhoneRemote::show(PartyRoom::Ptr tv) {
  auto remote = std::make_unique<PhoneRemote>();
  remote->_tv = tv;
  Page* page =
      Pages::get().push(u"party_remote"_qs, {{"remote", QVariant::fromValue(remote.get())}});
  if (!page) return;
  // The page owns the remote from here on; if no page opened, the unique_ptr has deleted it.
  remote.release()->setParent(page);
  connect(tv.get(), &PartyRoom::dropped, page, [page] {
    page->close();
    showToast(I18n::l("La connexion à la TV est perdue.", "The connection to the TV was lost."));
  });
  // The answer can come after the page has closed, hence the QPointer.
  whenDone(tv->reach(Room::Hello{}), [page = QPointer(page)](bool answered) {
    if (page && !answered) showToast(nobodyAnswered());
  });
}

void PhoneRemote::press(const QString& key) { _tv->send(Room::Key{key}); }

void PhoneRemote::sendText(const QString& text) {
  if (text.trimmed().isEmpty()) return;
  whenDone(_tv->reach(Room::Text{text.trimmed()}), [](bool answered) {
    if (answered)
      showToast(I18n::l("Envoyé sur la TV ✓", "Sent to the TV ✓"), 1s);
    else
      showToast(nobodyAnswered());
  });
}
