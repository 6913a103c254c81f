#include "rooms/room_streams.h"

#include "playback/open_player.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

std::optional<StreamLink> linkForRoom(const QString& address, const QString& sourceId) {
  const SourceList& sources = Store::get().sources();
  const Source* named = sources.byId(sourceId);
  return StreamLink::outgoing(address, sources.all(), named ? named : sources.current());
}

void playFromRoom(const room::Stream& stream, const QString& whenMissing) {
  if (Store::get().profiles().currentIsKids())
    return showToast(I18n::l("Un profil enfant ne lit pas ce qu'un autre appareil envoie.",
                             "A kids profile does not play what another device sends."));
  const auto address = stream.link.incoming(Store::get().sources().all());
  if (!address) return showToast(whenMissing);

  if (Page* player = Pages::get().find(u"player"_qs)) {
    Pages::get().closeAbove(player);
    player->close();
  }
  detach(openPlayer(
      {.title = stream.title, .url = *address, .startSeconds = stream.seconds.value_or(0)}));
}
