/*
 * Tells how far a live picture lags and offers the way back to live or a replay of the programme
 * from its start. `startOver` runs `replayOrExcuse` through the handoff; that finds the programme
 * in the guide or the archive and builds its request, or explains why it can't. Meanwhile `_look`
 * announces a slow search with a toast, which `endLook` takes away however the search ends.
 */
#include "player/live/live_controls.h"

#include "catalog/catalog.h"
#include "diagnostics/telemetry.h"
#include "guide/channel_guide.h"
#include "playback/playback.h"
#include "player/controls/player_controls.h"
#include "player/playback_handoff.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int unnoticedSeconds = 8;
/// For the start of a programme.
constexpr Millis unnoticedLook = 700ms;
// Just an upper bound: `endLook` closes the toast sooner.
constexpr Millis longestLook = 2min;

/// The programme that was on so long ago, from the channel's archive.
QCoro::Task<Result<PlayRequest>> replayOf(Catalog catalog, MediaItem channel, Millis behind) {
  ChannelGuide& guide = ChannelGuide::get();
  // The moment the viewer sees, not the clock's. Ten minutes behind at 20:05, this is 19:55, and a
  // programme that ended at 20:00 is the one to replay.
  const QDateTime moment = Clock::now().addMSecs(-behind.count());
  const auto next = co_await withTimeout(guide.upcoming(catalog.source(), channel.id, 3), 10s);
  // Both a guide that took over 10 s and one that answered with a failure count as a timeout,
  // which selects the message about the guide.
  if (!next || !*next) co_return Failure(Failure::Timeout);
  auto program = EpgProgram::runningAt(**next, moment);
  if (!program && behind > 0ms) { // it may be over by now
    const auto all = co_await within(10s, guide.schedule(catalog.source(), channel.id));
    program = EpgProgram::runningAt(all.valueOr({}), moment);
  }
  // A programme without a valid start can't be replayed from it, so the archive is asked as well.
  if (!program || !program->start.isValid())
    program = co_await catalog.archiveProgramAt(channel, moment);
  if (!program) co_return Failure(Failure::NotFound);

  PlayRequest request = co_await replayRequestFor(catalog.source(), channel, *program);
  // A request may come back without a stream; handing that over would replace a working picture by
  // nothing.
  if (!request.hasStream()) co_return Failure(Failure::NotFound);
  Telemetry::event(u"start_over"_qs, {{"min_in", program->start.secsTo(moment) / 60}});
  co_return request;
}

QCoro::Task<std::optional<PlayRequest>> replayOrExcuse(Catalog catalog, PlayRequest live,
                                                       Millis behind, std::function<bool()> alive) {
  auto replay = co_await replayOf(catalog, *live.item, behind);
  if (replay) {
    // The replay carries the list along, so that going back to the channel can pass it on.
    replay->zapList = live.zapList;
    co_return *replay;
  }
  if (alive())
    showToast(replay.failure().kind == Failure::Timeout
                  ? I18n::l("Le guide de cette chaîne ne répond pas.",
                            "This channel's guide is not responding.")
                  : I18n::l("Le début de l'émission n'est pas disponible pour cette chaîne.",
                            "The start of this show isn't available on this channel."));
  co_return std::nullopt;
}

} // namespace

LiveControls::LiveControls(Playback& playback, PlayerControls& controls, PlaybackHandoff& handoff)
    : _playback(playback), _controls(controls), _handoff(handoff) {
  connect(&playback, &Playback::changed, this, &LiveControls::changed);
  connect(&controls, &PlayerControls::woken, this, &LiveControls::changed);
}

LiveControls::~LiveControls() { endLook(); }

// The division drops fractions: 8.9 s gives 8, which still counts as live, and 9 s is the first to
// show as behind.
int LiveControls::secondsBehind() const { return int(_playback.behindLive() / 1s); }

bool LiveControls::isBehind() const { return secondsBehind() > unnoticedSeconds; }

QString LiveControls::badge() const {
  if (!isBehind()) return I18n::l("EN DIRECT", "LIVE");
  return I18n::l("DIFFÉRÉ −%1", "BEHIND −%1").arg(Format::shortSpan(secondsBehind()));
}

void LiveControls::backToLive() {
  _controls.focus(PlayerControls::Row::Buttons);
  _controls.wake();
  _playback.retry();
}

bool LiveControls::canStartOver() const {
  // The order matters: the item is read only once the playback is known to be live.
  return _playback.isLive() && _playback.request().item->hasArchive;
}

void LiveControls::startOver() {
  const auto source = _playback.request().source();
  if (!source || !canStartOver() || !_playback.isAccepted()) return;
  if (_startingOver.isRunning()) return;
  // A portal reads the day's guide first.
  _look.once(unnoticedLook, [this] {
    showToast(I18n::l("Recherche du début de l’émission…", "Looking for the start of the show…"),
              longestLook);
    // Kept so that `endLook` closes this very toast. The QPointer turns null if the page is
    // destroyed earlier.
    _lookToast = Pages::get().toast();
  });
  auto starting = _startingOver.run([&] {
    // The bind copies the request and the lag as they are now, so the search keeps to the moment
    // of the press.
    return _handoff.run(std::bind(replayOrExcuse, Catalog(*source), _playback.request(),
                                  _playback.behindLive(), _life.now()));
  });
  // Runs after success and failure alike. If the object has gone, its destructor has already ended
  // the look.
  whenDone(std::move(starting), [this, alive = _life.now()](bool) {
    if (alive()) endLook();
  });
}

void LiveControls::endLook() {
  // Stopped first, so that a search shorter than 700 ms never brings up the toast.
  _look.stop();
  if (_lookToast) _lookToast->close();
}
