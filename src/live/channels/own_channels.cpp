/*
 * Opens a channel in the player: it finds the source, builds the play request, switches to that
 * source, notes the channel as recent and waits for the player.
 */
#include "live/channels/own_channels.h"

#include "cards/open_title.h"
#include "catalog/catalog.h"
#include "playback/open_player.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

QCoro::Task<> watchChannel(MediaItem channel, QList<MediaItem> zapList, QString sourceId) {
  const SourceList& sources = Store::get().sources();
  const auto* known = sourceId.isEmpty() ? sources.current() : sources.byId(sourceId);
  if (!known) co_return;
  // Copied, because the pointer leads into the store's list and the coroutine suspends below.
  const Source source = *known;
  std::optional<PlayRequest> request;
  if (source.buildsAddresses())
    request = co_await channelRequestFor(source, channel, zapList);
  else
    request = (co_await runWithSpinner(channelRequestFor(source, channel, zapList))).value;
  if (!request) co_return;
  if (!request->hasStream())
    co_return showToast(
        I18n::l("Chaîne indisponible pour le moment.", "This channel is unavailable right now."));
  // Reached only with a stream, so an unavailable channel neither switches the source nor becomes
  // recent.
  if (!switchToSource(source.id)) co_return;
  request->title = Store::get().arrangements().channelName(*request->item);
  Store::get().channels().noteRecent(*request->item);
  co_await openPlayer(*request);
}
