#include "rooms/room_streams.h"

#include "cards/continue_entry.h"
#include "cards/open_title.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "playback/open_player.h"
#include "profiles/age_gate.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

/// From our own source, if the viewer is shown it there. Of a film's versions it is the one that
/// lies at the address that was sent, if any does.
QCoro::Task<PlayRequest> ownRequestFor(Source own, MediaItem item, QString sent) {
  // Of films and series that is asked where their address is made.
  if (item.kind == MediaKind::live &&
      (co_await Catalog(own).keptChannels(Audience::current(), {item})).valueOr({}).isEmpty())
    co_return PlayRequest();
  PlayRequest request = playRequestAt(sent, own, item);
  request.url = co_await request.renew();
  co_return request;
}

/// At the address that was sent or, where that is of no use here, at the one that our own source
/// gives for the title. None when the viewer has called that off.
QCoro::Task<std::optional<PlayRequest>> requestFor(Room::Stream stream) {
  const QList<Source> sources = Store::get().sources().all();
  const Source* own = stream.link.sourceAmong(sources);
  const QString sent = stream.link.incoming(sources).value_or(QString());
  PlayRequest request;
  // Nobody can tell what an address from outside plays, and under an age limit it has to be known.
  if (AgeGate::limit() == 0) request.url = sent;
  request.isFromOutside = !StreamLink::isOfHousehold(request.url, sources);
  if (request.url.isEmpty() && own && !stream.item.id.isEmpty()) {
    const auto found = co_await runWithSpinner(ownRequestFor(*own, stream.item, sent));
    if (found.cancelled) co_return std::nullopt;
    request = *found.value;
  }
  if (own) request.sourceId = own->id;
  request.title = stream.title;
  request.startSeconds = stream.seconds.value_or(0);
  // A film leaves no trace here, but a channel has to be known as one.
  const bool isChannel = stream.item.kind == MediaKind::live && own && !stream.item.id.isEmpty();
  request.item = isChannel ? std::optional(stream.item) : std::nullopt;
  co_return request;
}

/// The page on which a question lies that isn't answered yet. The next title makes it pointless.
QPointer<Page> askedOn;

/// Judged is the title that our own source has, since that is the one that plays.
QCoro::Task<bool> passesAgeGate(Room::Stream stream, std::function<bool()> isWanted) {
  if (AgeGate::limit() == 0 || stream.item.kind == MediaKind::live) co_return true;
  const Source* own = stream.link.sourceAmong(Store::get().sources().all());
  if (!own) co_return false;
  const QString sourceId = own->id;
  const MediaItem title =
      titleOf({.id = stream.item.id, .kind = stream.item.kind, .title = stream.title});
  const auto card = co_await CatalogDb::cardOf(sourceId, Audience::current(), title);
  if (!card || !isWanted()) co_return false;
  const auto age = co_await runWithSpinner(AgeGate::certificationOf(card->item, {}));
  if (age.cancelled || !isWanted()) co_return false;
  askedOn = Pages::get().top();
  const bool isAllowed = co_await AgeGate::allow(card->item, *age.value, sourceId);
  askedOn.clear();
  co_return isAllowed;
}

QString whyNothingPlays(const Room::Stream& stream, const QString& whenMissing) {
  if (!stream.link.sourceAmong(Store::get().sources().all())) return whenMissing;
  if (AgeGate::limit() > 0)
    return I18n::l("Ce profil a une limite d’âge et ne peut pas lire ce titre.",
                   "This profile has an age limit and can't play this title.");
  return I18n::l("Lien introuvable pour ce titre.", "No playable link for this title.");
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
  if (askedOn) Pages::get().closeAbove(askedOn);
  if (refusedToChild()) co_return;
  const auto request = co_await requestFor(stream);
  if (!request || !isWanted() || refusedToChild()) co_return;
  if (!request->hasStream()) co_return showToast(whyNothingPlays(stream, whenMissing));
  if (!co_await passesAgeGate(stream, isWanted) || !isWanted() || refusedToChild()) co_return;

  if (Page* player = Pages::get().find(u"player"_qs)) {
    Pages::get().closeAbove(player);
    player->close();
  }
  hideToast(); // it would lie on the player's controls
  const Source* own = stream.link.sourceAmong(Store::get().sources().all());
  if (own && !stream.item.id.isEmpty() && !switchToSource(own->id)) co_return;
  co_await openPlayer(*request);
}
