/*
 * Follows a title's progress and turns it into a look-up of the next episode, an offer in the
 * history and a report of the finish. For a series, passing 85 % starts the look-up and a save
 * past 92 % records the offer; both go through `resolveNext`, which keeps a successful answer.
 * Replacing the title means building a request in a coroutine and giving it to the shared
 * `PlaybackHandoff`. Waits can outlast the player, so the coroutines that use this object
 * afterwards take a check from `_open` first, and `closed` ends that turn.
 */
#include "player/ending/playback_ending.h"

#include "downloads/downloads.h"
#include "media/quality.h"
#include "playback/playback.h"
#include "player/playback_handoff.h"
#include "store/store.h"
#include "taste/rank.h"
#include "taste/taste_profile.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

/// A link that has been played may be spent.
QCoro::Task<std::optional<PlayRequest>> renewed(PlayRequest request) {
  // A local file needs no link. If the renewal brings an empty one, the old address stays and is
  // tried as it is.
  if (request.renew && request.localFile.isEmpty())
    if (const QString link = co_await request.renew(); !link.isEmpty()) request.url = link;
  co_return request;
}

// Both parameters are values, so they live in the coroutine's own frame while it waits.
QCoro::Task<std::optional<PlayRequest>> channelOf(ArchivedProgram replay,
                                                  QList<MediaItem> zapList) {
  PlayRequest request = co_await playRequestFor(replay.source, replay.channel);
  request.zapList = zapList;
  co_return request;
}

} // namespace

PlaybackEnding::PlaybackEnding(Playback& playback, PlaybackHandoff& handoff)
    : _playback(playback), _handoff(handoff) {
  // Connected before the test for a series, so that films are noted too.
  connect(&playback, &Playback::finished, this, &PlaybackEnding::noteFinished);
  if (!playback.request().is(MediaKind::series)) return;
  connect(&playback, &Playback::secondChanged, this, [this] {
    // The flag is set only once the share is passed, and then stops later seconds from starting
    // this again. After a failure, `recordUpNext` or `playNext` asks anew.
    if (isPast(0.85, _playback.second()) && !std::exchange(_lookupStarted, true))
      detach(resolveNext());
  });
  connect(&playback, &Playback::progressSaved, this, [this](int second) {
    if (isPast(0.92, second) && !std::exchange(_upNextRecorded, true)) detach(recordUpNext());
  });
}

bool PlaybackEnding::isPast(double share, int second) const {
  // An unknown duration of 0 counts as not past. With 1000 s and a share of 0.85, second 851 is
  // past.
  const int duration = int(_playback.duration());
  return duration > 0 && second > share * duration;
}

QCoro::Task<SeriesOutlook> PlaybackEnding::resolveNext() {
  if (const auto known = _outlook) co_return *known; // a copy: QCoro moves what it returns
  co_return co_await _lookup.run([this] { return lookUp(); });
}

QCoro::Task<SeriesOutlook> PlaybackEnding::lookUp() {
  const auto open = _open.now();
  const auto outlook = co_await lookUpNext(_playback.request());
  // A failure is not stored, which is what lets the next call try again. After `closed` the answer
  // still goes to the caller, but no longer into the member.
  if (open() && outlook) _outlook = *outlook;
  co_return outlook.valueOr({});
}

// The last save of an episode comes as its player closes, so this outlives the object.
QCoro::Task<> PlaybackEnding::recordUpNext() {
  const auto open = _open.now();
  const auto source = _playback.request().source();
  const auto next = (co_await resolveNext()).next;
  if (!next || !source) co_return;
  WatchEntry offer = SeriesEpisodes::offerOf(*next);
  if (source->linksWorkOnce()) offer.url.clear(); // a portal's links don't last
  // The last argument is true when the player has closed in the meantime.
  Store::get().history().saveUpNext(offer, source->id, !open());
}

void PlaybackEnding::playNext(bool byUser) {
  if (!_playback.isAccepted()) return;
  detach(_playingNext.run(
      [&] { return _handoff.run([this, byUser] { return nextRequest(byUser); }); }));
}

QCoro::Task<std::optional<PlayRequest>> PlaybackEnding::nextRequest(bool byUser) {
  const auto open = _open.now();
  const auto next = (co_await resolveNext()).next;
  // No next episode ends this silently; the message below is for one that is known but gives no
  // request.
  if (!open() || !next) co_return std::nullopt;
  auto request = co_await requestForNext(_playback.request(), *next);
  if (request)
    request->origin = byUser ? u"next"_qs : u"autonext"_qs;
  else if (open())
    showToast(I18n::l("Épisode suivant indisponible pour le moment.",
                      "The next episode is unavailable right now."));
  co_return request;
}

QCoro::Task<bool> PlaybackEnding::goOnLive() {
  // Needs a request with a `replay`. The bind copies it and the list, so neither hangs on this
  // reference during the handoff.
  const PlayRequest& request = _playback.request();
  return _handoff.run(std::bind(channelOf, *request.replay, request.zapList));
}

// Forgetting comes last, since the stop saves this title once more. It outlives the object.
QCoro::Task<> PlaybackEnding::goBack(PlayRequest earlier, StillWatching::Titles slept) {
  // Read before the wait, because the object may be gone after it. Nothing is forgotten if the
  // handoff fails.
  const auto next = knownNext();
  _playback.skipExitSave();
  if (co_await _handoff.run([earlier] { return renewed(earlier); }))
    Store::get().history().forgetEpisodes(slept, next ? QStringList{next->item.id} : QStringList(),
                                          earlier.sourceId);
}

void PlaybackEnding::closed() {
  _open.end();
  // Titles under 61 s don't count here. One of 100 s counts from watched second 90, even if it
  // never reached its end.
  if (_playback.duration() >= 61 && _playback.watchedSecond() >= 0.9 * _playback.duration())
    noteFinished();
}

/// Whoever has seen a film to its end has liked it.
void PlaybackEnding::noteFinished() {
  const auto& title = _playback.request().item;
  // `finished` and `closed` can both lead here for one title; the flag lets the first through. A
  // request without an item doesn't use it up.
  if (!title || std::exchange(_finishNoted, true)) return;
  Rank::reportFinished(*title, _playback.request().queue || title->kind == MediaKind::series);
  const Download* file = Downloads::get().forId(title->id, _playback.request().sourceId);
  // Only films shape the taste profile, and not while their file is still being recorded.
  if (title->kind == MediaKind::vod && !(file && file->isRecording()))
    TasteProfile::recordTitle(Quality::cleanTitle(title->name), true);
}
