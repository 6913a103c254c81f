#include "rooms/room_streams.h"

#include "playback/open_player.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

/// At the address that was sent or, where that is of no use here, at the one that our own source
/// gives for the title. None when the viewer has called that off.
QCoro::Task<std::optional<PlayRequest>> requestFor(Room::Stream stream) {
  const QList<Source> sources = Store::get().sources().all();
  const Source* own = stream.link.sourceAmong(sources);
  PlayRequest request{.url = stream.link.incoming(sources).value_or(QString())};
  request.isFromOutside = !StreamLink::isOfHousehold(request.url, sources);
  if (request.url.isEmpty() && own && !stream.item.id.isEmpty()) {
    const auto found = co_await runWithSpinner(playRequestFor(*own, stream.item));
    if (found.cancelled) co_return std::nullopt;
    request = *found.value;
  }
  request.title = stream.title;
  request.startSeconds = stream.seconds.value_or(0);
  // A film leaves no trace here, but a channel has to be known as one.
  const bool isChannel =
      stream.item.kind == MediaKind::live && own && own->id == Store::get().sources().currentId();
  request.item = isChannel ? std::optional(stream.item) : std::nullopt;
  co_return request;
}

bool refusedToChild() {
  if (!Store::get().profiles().currentIsKids()) return false;
  showToast(I18n::l("Un profil enfant ne lit pas ce qu'un autre appareil envoie.",
                    "A kids profile does not play what another device sends."));
  return true;
}

} // namespace

std::optional<Room::Stream> streamForRoom(const QString& address, const MediaItem& item,
                                          const QString& sourceId) {
  const SourceList& sources = Store::get().sources();
  const Source* named = sources.byId(sourceId);
  const Source* source = named ? named : sources.current();
  Room::Stream stream{.item = item};
  if (const auto link = StreamLink::outgoing(address, sources.all(), source))
    stream.link = *link;
  else if (source && !item.id.isEmpty())
    stream.link.tag = StreamLink::tagOf(*source);
  else
    return std::nullopt;
  return stream;
}

QCoro::Task<> playFromRoom(Room::Stream stream, QString whenMissing,
                           std::function<bool()> isWanted) {
  if (refusedToChild()) co_return;
  const auto request = co_await requestFor(stream);
  if (!request || !isWanted() || refusedToChild()) co_return;
  if (!request->hasStream())
    co_return showToast(
        stream.link.sourceAmong(Store::get().sources().all())
            ? I18n::l("Lien introuvable pour ce titre.", "No playable link for this title.")
            : whenMissing);

  if (Page* player = Pages::get().find(u"player"_qs)) {
    Pages::get().closeAbove(player);
    player->close();
  }
  hideToast(); // it would lie on the player's controls
  co_await openPlayer(*request);
}
