/*
 * Opens channels in the player, and offers a pick from the home's films and what can be resumed.
 * Opening takes time, so after each wait it asks whether this object still lives before it touches
 * a member.
 */
#include "home/rows/home_actions.h"

#include "discover/launch_picker.h"
#include "playback/open_player.h"
#include "store/store.h"
#include "taste/taste_profile.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

QCoro::Task<> HomeActions::playChannel(MediaItem channel, QList<MediaItem> row) {
  const Source* const source = Store::get().sources().current();
  // The source is checked first: without one, the flag isn't set and can't block the next channel.
  if (!source || std::exchange(_playingChannel, true)) co_return;
  const auto alive = _life.now();
  // Whoever has gone to another page by the time the stream is known isn't pulled into the player.
  const QPointer onTop = Pages::get().top();
  PlayRequest request = co_await channelRequestFor(*source, channel, row);
  if (!alive()) co_return;

  if (!request.hasStream()) {
    showToast(
        I18n::l("Chaîne indisponible pour le moment.", "This channel is unavailable right now."));
  } else if (Pages::get().top() == onTop) {
    Store::get().channels().noteRecent(*request.item);
    co_await openPlayer(request);
  }
  if (alive()) _playingChannel = false;
}

void HomeActions::launchSomething(const HomeContent& content, const QList<WatchEntry>& resumable) {
  detach(offerPicks(
      LaunchSomething::build({.candidates = content.launchCandidates(Audience::current().isKids()),
                              .recent = resumable,
                              .excludedIds = Store::get().history().finishedIds(MediaKind::vod),
                              .passedTitles = TasteProfile::passedTitles()})));
}
