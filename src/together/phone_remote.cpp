#include "together/phone_remote.h"

#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

void PhoneRemote::show(PartyRoom::Ptr tv) {
  auto remote = std::make_unique<PhoneRemote>();
  remote->_tv = tv;
  Page* page =
      Pages::get().push(u"party_remote"_qs, {{"remote", QVariant::fromValue(remote.get())}});
  if (!page) return;
  remote.release()->setParent(page);
  connect(tv.get(), &PartyRoom::dropped, page, [page] {
    page->close();
    showToast(I18n::l("La connexion à la TV est perdue.", "The connection to the TV was lost."));
  });
}

void PhoneRemote::press(const QString& key) { _tv->send(Room::Key{key}); }

void PhoneRemote::sendText(const QString& text) {
  if (text.trimmed().isEmpty()) return;
  _tv->send(Room::Text{text.trimmed()});
  showToast(I18n::l("Envoyé sur la TV ✓", "Sent to the TV ✓"), 1s);
}
