/*
 * Runs one title or channel from opening to end. Playback holds the shared _state and joins the
 * helper objects through callbacks, so that each reports back here rather than deciding alone.
 * start() connects the engine and opens, beginAttempt() clears what the last stream left, the
 * first sign of a picture leads to succeed(), and a completion goes through endStream(), which
 * chooses between asking on, ending and failing. Coroutines take a token from _state.attempt or
 * _alive and drop their result once it has lapsed. Value signals of the engine count only while
 * _state.accepted holds, which suspend() and close() take away and restore() gives back.
 */
#include "playback/playback.h"

#include "base/address.h"
#include "base/app_log.h"
#include "base/app_shutdown.h"
#include "catalog/catalog.h"
#include "playback/engine/mpv_log.h"
#include "playback/engine/safe_player.h"
#include "playback/failure/external_player.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

#include <QQmlEngine>

namespace {

using Cause = PlaybackTrouble::Cause;

/// A decoder that begins between two key pictures says the same few things of each picture.
constexpr qsizetype rememberedLines = 16;
// How long isLockedOut() waits before it asks about the account a second time.
constexpr Millis panelRestart = 10s;

// Wraps a Pending in a Task, which is what the shutdown hook in start() returns.
QCoro::Task<> waitFor(Pending<> pending) { co_await pending; }

// Takes a kept engine out of the carry by the item's id. Null, as for a request without an item,
// makes the constructor create a new engine.
std::shared_ptr<EnginePlayer> parkedFor(const PlayRequest& request) {
  return request.item ? playerCarry().take(request.item->id) : nullptr;
}

// Pins the source at construction: a request that names none gets the one current now, so a later
// change of the current source doesn't alter what this playback belongs to.
PlayRequest withItsSource(PlayRequest request) {
  if (request.sourceId.isEmpty()) request.sourceId = Store::get().sources().currentId();
  return request;
}

void journal(const QString& text) { AppLog::add(u"playback"_qs, text); }

QString textOf(bool value) { return value ? u"true"_qs : u"false"_qs; }

} // namespace

// Life.

Playback::Playback(const PlayRequest& request, QObject* parent)
    : Playback(request, parkedFor(request), parent) {}

// The helpers keep references to _state, and their callbacks reach one another: _opener asks
// _loss, and _loss lets go through _opener. Whichever is built first, the other doesn't exist yet,
// so no helper may use its callbacks from its own constructor.
Playback::Playback(const PlayRequest& request, std::shared_ptr<EnginePlayer> carried,
                   QObject* parent)
    : QObject(parent), _carried(carried),
      _state{.request = withItsSource(request),
             .engine = carried ? carried : EnginePlayer::create(),
             .duration = double(request.knownSeconds)},
      _tuning(_state, [this] { return _opener.attemptError(); }), _volume(_state),
      _pauseWait(_state),
      _resume(_state,
              {.beforeSeek =
                   [this](double target) {
                     _pauseWait.softenForSeek();
                     emit sought(target, u"resume"_qs);
                   },
               .missed =
                   [this] {
                     emit notice(I18n::l(
                         "Ce serveur ne permet pas de reprendre : la lecture commence au début.",
                         "This server can't resume: playback starts from the beginning."));
                   }}),
      _progress(_state, _resume, [this](int second) { emit progressSaved(second); }),
      _opener(_state, {.beginAttempt = [this] { return beginAttempt(); },
                       .renewed = [this](const QString& url) { _state.request.url = url; },
                       .gaveUp = [this](bool timeout) { openFailed(timeout); },
                       .holdLonger = [this] { return _steadyWait.isActive(); },
                       .takeUp = [this](auto cut) { return _loss.takeUp(cut); },
                       .beforeAgain = [this](qint64 from) { return _end.beforeAgain(from); }}),
      _end(_state, _opener,
           {.learntRanges = [this](bool startsOver) { _state.startsOver = startsOver; },
            .rangesIgnored =
                [this] {
                  // A stream that is already open is left running; only one still on its way is
                  // asked for again under the new tuning.
                  _tuning.doWithoutRanges();
                  _state.startsOver = true;
                  if (!_state.opened) _opener.open();
                },
            .ended = [this](bool isTrueEnd) { detach(endStream(isTrueEnd)); }}),
      _reports(_state, _opener, _carried), _trouble(_state, _opener, _reports),
      _recovery(_state, _pauseWait,
                {.reconnect = [this](auto position) { reopen(true, position); },
                 .exhausted =
                     [this] { detach(_loss.giveUp(isLive() ? Cause::LiveLost : Cause::CutShort)); },
                 .silent = [this] { _loss.reconnectChannel(); },
                 .isInForeground = [this] { return _visibility.isInForeground(); }}),
      _loss(_state, _recovery,
            {.letGo = [this] { waitWithoutStream(); },
             .reopen =
                 [this] {
                   // Without a position reopen() picks the starting point by its own rule. Live
                   // streams have no place to return to, and before the first picture
                   // _state.position says nothing yet.
                   reopen(true, isLive() || !hasPictureStarted() ? std::nullopt
                                                                 : std::optional(_state.position));
                 },
             .fail =
                 [this](Cause cause) {
                   // fail() has to come first. It ends the attempt, so a token taken by
                   // playOnceListed() before it would lapse at once, and that coroutine retries
                   // only while the failure stands.
                   fail(cause);
                   if (cause != Cause::LineLost) detach(playOnceListed());
                 },
             .isLockedOut = [this] { return isLockedOut(); },
             .learnStanding = [this] { return _trouble.learnStanding(); },
             .changed = [this] { emit changed(); }}),
      _stalls(
          _state, _opener, _pauseWait, [this] { emit changed(); },
          [this](double cached) { detach(_steadyWait.feed(cached)); }),
      _pictureCheck(_state, _tuning,
                    {.switchedToSoftware =
                         [this] {
                           emit notice(I18n::l("Image indisponible — essai d’un autre décodage…",
                                               "Picture unavailable — trying another decoder…"));
                         },
                     .pictureDead =
                         [this] {
                           // Unlike the other failures, this one also drops the wish to play; a
                           // retry by the viewer sets it again in reopen().
                           _state.wantPlaying = false;
                           _opener.forgetTrouble(false);
                           _reports.noteUhdFailure();
                           fail(Cause::PictureDead);
                         }}),
      _audioFallback(_state,
                     [this] {
                       emit notice(
                           I18n::l("Le son de cette vidéo ne peut pas être lu sur cet appareil.",
                                   "This video's sound can't be played on this device."));
                     }),
      _healthProbe(_state), _stats(_state, [this] { emit changed(); }) {
  // Both objects are members of Playback, not separate allocations. Were the QML engine to take
  // ownership, its garbage collector could delete memory that isn't its own.
  QQmlEngine::setObjectOwnership(&_trouble, QQmlEngine::CppOwnership);
  QQmlEngine::setObjectOwnership(&_steadyWait, QQmlEngine::CppOwnership);
  connect(&_steadyWait, &SteadyWait::activeChanged, this, &Playback::hideSlowNotice);
  connect(&_trouble, &PlaybackTrouble::changed, this, &Playback::changed);
  connect(&_trouble, &PlaybackTrouble::notice, this, &Playback::notice);
  connect(&_trouble, &PlaybackTrouble::lineFreed, this, &Playback::retry);
  // With everything saved the stream no longer needs what _network holds. beginAttempt() and
  // seekTo() take it anew.
  connect(this, &Playback::fullySaved, this, [this] { _network.reset(); });
  // Apart from close(), this signal is how _loss learns whether the viewer is waiting. Code that
  // alters anything isBuffering() reads therefore has to emit changed() afterwards.
  connect(this, &Playback::changed, this,
          [this] { _loss.follow(_state.accepted && isBuffering()); });
}

Playback::~Playback() { close(); }

// Runs once, since only Life::Made passes. The engine is connected before the opener starts, so
// that no event of the first stream is missed, and the cushion is read after _tuning.apply().
void Playback::start() {
  if (_life != Life::Made) return;
  _life = Life::Started;
  PlaybackPresence::get().opened();
  // The place is saved before anything waits, then the engine is stopped and waited for. The hook
  // captures this, so close() must unregister it.
  _unregisterShutdown = AppShutdown::registerHook([this] {
    _progress.saveAtExit();
    return waitFor(stopForReplacement());
  });
  _reports.began();
  MpvLog::add(u"--- open \"%1\" (%2) ---"_qs.arg(request().title, request().kindName()));

  connectEngine();
  connect(&_visibility, &PlaybackVisibility::visibleChanged, this, &Playback::onVisibilityChanged);
  // Going to the background doesn't stop playback here, but the place is saved in case the
  // application never comes back.
  connect(&_visibility, &PlaybackVisibility::foregroundChanged, this, [this](bool foreground) {
    _recovery.foregroundChanged();
    if (!foreground && _state.accepted) _progress.saveIfStarted();
  });
  connect(&M3uAddresses::get(), &M3uAddresses::moved, this, &Playback::follow);
  detach(_trouble.checkConnections(_carried));
  _tuning.apply();
  _pauseWait.setCushion(_tuning.cushion());
  _volume.prepare();

  // Started while hidden, the engine's value signals are ignored until restore() sets this.
  _state.accepted = _visibility.isVisible();
  _opener.open();
  _healthProbe.start();
  emit changed();
}

// Safe to call repeatedly, as the destructor does after an explicit close(): the life is swapped
// first and a second call returns. The tokens are ended and the engine disconnected before it is
// stopped, so neither a waiting coroutine nor a late signal acts on a closed playback.
void Playback::close() {
  // Read before the exchange below overwrites it. A playback that never started has opened no
  // presence and registered no hook, so there is nothing of that kind to undo.
  const bool started = _life != Life::Made;
  if (std::exchange(_life, Life::Closed) == Life::Closed) return;
  _state.accepted = false;
  _alive.end();
  engine()->disconnect(this);
  _visibility.disconnect(this);
  cancelWork();
  _loss.follow(false);
  _tuning.cancel();
  _trouble.cancel();

  if (started) {
    PlaybackPresence::get().closed();
    _unregisterShutdown();
    _reports.closed();
    // Others are told only if something was really saved. After a hand-over to another player
    // nothing is saved here, as handOver() did so before.
    if (!_skipExitSave && _progress.saveAtExit()) Store::get().notifyAfterPlayback();
  }

  // The engine is kept for a successor only if one is named in _parkFor, the tuning is plain and
  // no party is on; otherwise it is disposed of. A kept engine is stopped first, and parkedFor()
  // can then take it out.
  if (_parkFor.isEmpty() || !_tuning.isPlain() || _state.inParty) {
    SafePlayer::dispose(_state.engine);
  } else {
    SafePlayer::stop(*engine());
    playerCarry().give(_state.engine, _parkFor);
  }
}

// Life::Leaving keeps onVisibilityChanged() from bringing the stream back meanwhile and lets
// isBuffering() show a wait for what follows. After close() the engine is already handed on, so
// there is only the draining to wait for.
Pending<> Playback::stopForReplacement() {
  if (_life == Life::Closed) return SafePlayer::drained();
  _life = Life::Leaving;
  return suspend();
}

// The way back from stopForReplacement(). No successor will come for the engine, so _parkFor is
// cleared. If the view is hidden now, the restoring is left to onVisibilityChanged().
void Playback::recoverCancelledReplacement() {
  if (_life != Life::Leaving) return;
  _life = Life::Started;
  _parkFor.clear();
  if (_visibility.isVisible()) restore();
}

void Playback::onVisibilityChanged(bool visible) {
  journal(u"visible=%1 wantsPlay=%2"_qs.arg(textOf(visible), textOf(_state.wantPlaying)));
  if (_life != Life::Started) return;
  if (visible) return restore();
  _progress.saveIfStarted();
  suspend();
}

// accepted goes false before the engine is stopped, so what it reports while stopping is ignored.
// wantPlaying stays as it was, and restore() therefore continues in the state the viewer left,
// paused or playing.
Pending<> Playback::suspend() {
  _state.accepted = false;
  cancelWork();
  _stats.pause();
  const auto stopped = SafePlayer::stop(*engine());
  emit suspended();
  emit changed();
  return stopped;
}

// A title that failed or finished isn't opened again; only volume and statistics come back, and
// the failure or the end stays on show.
void Playback::restore() {
  _state.accepted = true;
  _state.opened = false;
  _loss.reset();
  _volume.restore();
  if (!_state.failed && !_finished) {
    // Before the first picture there is no position to come back to: the requested one holds.
    if (hasPictureStarted()) _resume.resumeAt(isLive() ? 0 : _state.position, true);
    _openedOnce = false;
    _behindLive = {};
    _opener.open();
    _healthProbe.start();
  }
  _stats.resume();
  emit restored();
  emit changed();
}

// Ends the token first, so that a coroutine waking later finds wanted() false and changes nothing.
// beginAttempt() uses this between two tries; cancelWork() adds what outlasts a single try, such
// as the opener and the health probe.
void Playback::endAttempt() {
  _state.attempt.end();
  _network.reset();
  _sought.reset();
  _recovery.cancel();
  _stalls.cancel();
  _diskGuard.stop();
  _paceMeter.stop();
  _smartStart.end();
  _steadyWait.end(_life == Life::Closed ? "exit" : "cancel");
  _runUp.end();
  _pauseWait.reset();
}

/// Ends all that waits on behalf of the current stream.
void Playback::cancelWork() {
  endAttempt();
  _opener.cancel();
  _volume.cancelFade();
  _healthProbe.stop();
}

// Opening and ending.

std::optional<double> Playback::beginAttempt() {
  endAttempt();
  _network.emplace();
  _lastLogged.clear();
  _state.opened = false;
  _finished = false;
  _end.newAttempt();
  _diskGuard.start(_opener.candidate(), _tuning.timeshiftOn());
  _smartStart.arm();
  _runUp.prepare();
  _audioFallback.newAttempt();
  _notice.newAttempt();
  _progress.newAttempt();
  _state.inDoubt = false;
  // Kept together with _startedAt for returnToPlace(): a clip may overwrite the duration before it
  // is recognised as one.
  _durationBefore = _state.duration;
  emit candidateOpening();
  _startedAt = _resume.beginOpen();
  _replayEnd.asked(_startedAt.value_or(0));
  return _startedAt;
}

// Reached from a position, a picture or the end of buffering, whichever comes first. Each caller
// tests opened, which is why it is set at the top: an event caused by a step below can't run the
// whole again.
void Playback::succeed() {
  _state.opened = true;
  _openedOnce = true;
  _opener.succeeded();
  _reports.succeeded();
  _resume.openSucceeded();
  _recovery.opened();
  _loss.opened();
  _audioFallback.openSucceeded();
  _pictureCheck.start();
  _paceMeter.start();
  _runUp.openSucceeded(!_tuning.passthrough());
  _end.openSucceeded();
  _volume.fadeIn();
  emit openSucceeded();
  emit changed();
}

/// The open goes on as if the clip had never played, unless the account is turned away for good.
void Playback::forgetClip() {
  if (!_state.accepted || _state.failed) return;
  // Has to precede beginAttempt(), which overwrites the _durationBefore and _startedAt read here
  // and takes up the resume point set here.
  returnToPlace();
  _automatic = true;
  beginAttempt();
  emit changed();
  // Started after beginAttempt(), so that its token belongs to the new attempt and not to the one
  // just ended.
  detach(endIfLockedOut());
}

// The token is asked only after the answer has come. An attempt that ended during the wait must
// not be failed by it.
QCoro::Task<> Playback::endIfLockedOut() {
  const auto wanted = _state.attempt.now();
  if (co_await isLockedOut() && wanted()) fail(Cause::CutShort);
}

/// What has played since the attempt began was not the title.
void Playback::returnToPlace() {
  _state.duration = _durationBefore;
  _state.position = _startedAt.value_or(0);
  _progress.forgetAttempt();
  _resume.resumeAt(_state.position, true);
}

/// What plays lasts `seconds`. The attempt ends if that isn't the title.
QCoro::Task<> Playback::lookForNotice(double seconds) {
  // Callers that go on afterwards hold a token of their own and look at it, since giving the
  // stream up may have ended the attempt.
  const auto wanted = _state.attempt.now();
  _state.inDoubt = true;
  const bool isNotice = co_await _notice.isNotice(seconds);
  if (!wanted()) co_return;
  // Where no line may be free the engine finds out by itself, and then asks again.
  _state.inDoubt = engine()->mayBeClip();
  if (!isNotice || _state.inDoubt) co_return;
  // Comes before the failure is told, so that the notice's length and position don't stay behind
  // as those of the title.
  returnToPlace();
  co_await _loss.giveUp(Cause::Notice);
}

/// A panel that restarts turns everybody away for a moment, too. Only an end is told for good.
QCoro::Task<bool> Playback::isLockedOut() {
  // Asks once, and again after panelRestart if the account is turned away without having expired.
  // An expired account is believed at the first answer.
  const auto alive = _alive.now();
  co_await _trouble.learnStanding();
  if (alive() && _trouble.isLockedOut() && !_trouble.hasExpired()) {
    co_await delay(panelRestart);
    if (alive()) co_await _trouble.learnStanding();
  }
  // alive() must stand first: once it is false this object may be gone, and _trouble with it.
  co_return alive() && _trouble.isLockedOut();
}

void Playback::openFailed(bool timeout) {
  const StreamOpener::Trouble& trouble = _opener.trouble();
  const bool takesTooLong = timeout && _state.bytesPerSecond > 0;
  // A refusal may mean that a replay has reached its end, but only if the server answered in some
  // way: with a status, with an empty reply, or by sending bytes that take too long to skip. Mere
  // silence proves nothing about the end.
  const bool hasAnswer = !trouble.httpStatus.isEmpty() || trouble.emptyReply || takesTooLong;
  if (hasAnswer && _replayEnd.refused()) return endTitle();
  // Only a reopening nobody asked for is carried on without a failure. A retry by the viewer
  // clears _automatic and so gets a plain OpenFailed below.
  if (_automatic && isLive() && _state.isWanted()) return _loss.reconnectChannel();
  // Without a status, toInt() turns the empty text into 0, so filmRefused() has to accept 0 as "no
  // answer".
  if (_automatic && !isLive() && hasPictureStarted())
    return detach(_loss.filmRefused(trouble.httpStatus.toInt()));
  _reports.gaveUp(timeout);
  detach(_loss.giveUp(Cause::OpenFailed));
}

// Lets the stream go while there is still hope. Unlike fail() it leaves failed alone and sets
// buffering, so that isBuffering() goes on showing a wait to a viewer who wants to play.
void Playback::waitWithoutStream() {
  _automatic = true;
  _state.attempt.end();
  _opener.cancel();
  _stalls.cancel();
  _stalls.hideSlowNotice();
  _state.buffering = true;
  if (!engine()->isCompleted()) engine()->stop();
  emit changed();
}

/// A channel first plays what it has.
void Playback::onPiecesRefused() {
  if (isLive() || !_state.accepted || _state.failed) return;
  // With a picture shown the film was cut short and _loss takes over. Before that it is the
  // opening that failed, so the engine is stopped and the opener decides what comes next.
  if (hasPictureStarted()) return detach(_loss.filmCut());
  engine()->stop();
  _opener.onLoadFailed();
}

// automatic tells a repair from a viewer's retry. The retry also sets wantPlaying and resets
// _recovery and _loss; a repair keeps them, so a paused title stays paused and earlier failures
// still count.
void Playback::reopen(bool automatic, std::optional<double> position) {
  if (!_state.accepted) return;
  _automatic = automatic;
  if (!automatic) {
    _state.wantPlaying = true;
    _recovery.reset();
    _loss.reset();
  }
  _state.failed = false;
  _behindLive = {};
  _opener.forgetTrouble(!automatic);
  // The first six seconds don't count as progress. With startSeconds at 1200, a retry when
  // second() is 3 goes back to 1200, while one at 1300 stays at 1300. A position passed in
  // overrides both, and live streams get 0.
  const double reached = second() < 6 ? request().startSeconds : _state.position;
  _resume.resumeAt(isLive() ? 0 : position.value_or(reached), position.has_value());
  _stalls.resetMeasurements();
  _healthProbe.resetMeasurements();
  _healthProbe.start();
  _reports.reopens();
  _opener.open();
  emit changed();
}

// failed is set before the engine is stopped, because onBuffering() and onCompleted() return on
// it; otherwise the stop itself could look like a new end or a new wait.
void Playback::fail(Cause cause) {
  _state.failed = true;
  _state.buffering = false;
  _automatic = false;
  cancelWork();
  // cancelWork() may have broken off a fade halfway, which would leave the sound too low.
  if (hasPictureStarted()) _volume.restore();
  engine()->setPaused(true);
  engine()->stop(); // merely paused, it would go on asking
  _trouble.raise(cause);
  emit failureShown();
}

/// Where the playlist is still on its way that may have a new address for the title.
QCoro::Task<> Playback::playOnceListed() {
  const auto wanted = _state.attempt.now();
  const QString refused = Address::bare(_opener.retryCandidate());
  const bool isListed = co_await Catalog::findLateAddress(refused);
  // The search may take long. A retry, a hidden view or a closed playback in the meantime leaves
  // nothing to repair, so each condition is checked again now.
  if (isListed && wanted() && _state.accepted && _state.failed) retry();
}

/// What plays from a kept address may be another title. Only a list that came later could tell.
void Playback::follow(const M3uAddresses::Moved& today) {
  // Only a kept address of a known item can have moved to another title; a local file doesn't
  // depend on the list at all.
  if (!request().isKept || !request().item || !request().localFile.isEmpty()) return;
  const auto moved = today.constFind({request().item->id, request().url});
  if (moved == today.cend()) return;
  journal(u"another title has this address by now"_qs);
  returnToPlace();
  _opener.moveTo(*moved);
  // Passed as automatic so that wantPlaying and the earlier failures stay untouched. The flag is
  // cleared right after, so a refusal at the new address is told instead of being repaired in
  // silence.
  reopen(true, _state.position);
  _automatic = false; // nothing was broken
}

QCoro::Task<> Playback::endStream(bool isTrueEnd) {
  const auto wanted = _state.attempt.now();
  const double length = engine()->duration();
  // Without a length the place reached stands in for it: a clip that stops at 12 is judged as
  // lasting 12 seconds. This has to be settled before the verdict, or the end of a clip would pass
  // for the end of the title.
  co_await lookForNotice(length > 0 ? length : _state.position);
  if (!wanted()) co_return;
  const auto verdict = _replayEnd.judge();
  if (verdict == ReplayEnd::Verdict::AskOn)
    detach(askOn());
  else if (verdict == ReplayEnd::Verdict::CaughtUp || isTrueEnd)
    endTitle();
  else
    endTooEarly();
}

QCoro::Task<> Playback::askOn() {
  // Where each stream starts over and none can begin elsewhere, going on means receiving
  // everything from the start and skipping it. The rate measured here tells how much that is.
  if (_state.startsOver && !_state.beginsAnywhere()) {
    const auto wanted = _state.attempt.now();
    const auto bytes = numberIn(co_await engine()->read(u"stream-pos"_qs));
    if (!wanted()) co_return;
    constexpr double leastOfAVideo = 1000; // less is a place in a list of pieces
    // 450,000,000 bytes at second 900 give 500,000 a second, which is kept. 30,000 bytes at the
    // same place give 33, too few for a video, so the rate becomes 0. The 1.0 prevents a division
    // by zero at the very start.
    const double rate = bytes.value_or(0) / std::max(_state.position, 1.0);
    _state.bytesPerSecond = rate < leastOfAVideo ? 0 : rate;
    // Asked again now that the rate is set. If the stream still can't begin elsewhere, the replay
    // may have to end here.
    if (!_state.beginsAnywhere() && _replayEnd.refused()) co_return endTitle();
  }
  reopen(true, _state.position);
  _automatic = false; // nothing was broken
}

void Playback::endTitle() {
  _reports.ended(_stalls.measured());
  if (_state.duration < 1) _state.duration = _state.position; // known only now
  // Keeps isBuffering() false and makes onCompleted() ignore further completions until a seek or a
  // new attempt clears it.
  _finished = true;
  emit finished();
}

void Playback::endTooEarly() {
  _reports.endedTooEarly(_stalls.measured());
  // An error already on record says more than this general text, so it isn't overwritten.
  if (_opener.trouble().lastError.isEmpty())
    _opener.noteError(I18n::l("Le flux s’est arrêté trop tôt (%1 %)", "Stream ended early (%1%)")
                          .arg(_state.percentPlayed()));
  // A lost line and a stream that would start over are told at once, as neither can be taken up at
  // this place. What remains goes to _recovery or _loss.
  if (_loss.isLineLost() || _state.startsOver)
    fail(_loss.isLineLost() ? Cause::LineLost : Cause::CutShort);
  else if (_state.beginsAnywhere())
    _recovery.replayEndedEarly(); // the engine can't take it up itself
  else
    detach(_loss.giveUp(Cause::CutShort));
}

// The engine's events.

void Playback::connectEngine() {
  // What a stopping engine still says changes nothing.
  const auto whileAccepted = [this]<class Value>(void (EnginePlayer::*signal)(Value),
                                                 void (Playback::*handler)(Value)) {
    connect(engine(), signal, this, [this, handler](Value value) {
      if (_state.accepted) (this->*handler)(value);
    });
  };
  whileAccepted(&EnginePlayer::positionChanged, &Playback::onPosition);
  whileAccepted(&EnginePlayer::durationChanged, &Playback::onDuration);
  whileAccepted(&EnginePlayer::hasPictureChanged, &Playback::onPicture);
  whileAccepted(&EnginePlayer::playingChanged, &Playback::onPlaying);
  whileAccepted(&EnginePlayer::bufferingChanged, &Playback::onBuffering);
  whileAccepted(&EnginePlayer::completedChanged, &Playback::onCompleted);
  // From here on the connections aren't tied to accepted. Handlers that depend on it, such as
  // forgetClip() and onPiecesRefused(), test it themselves.
  connect(engine(), &EnginePlayer::logged, this, &Playback::onLog);
  connect(engine(), &EnginePlayer::errorReported, this,
          [this](const QString& text) { _opener.onError(text); });
  connect(engine(), &EnginePlayer::loadFailed, this, [this] { _opener.onLoadFailed(); });
  connect(engine(), &EnginePlayer::moved, this,
          [this](const QString& link) { _opener.onMoved(link); });
  connect(engine(), &EnginePlayer::requestSent, this, [this] { _opener.onRequestSent(); });
  connect(engine(), &EnginePlayer::refusedByClip, this, &Playback::forgetClip);
  connect(engine(), &EnginePlayer::piecesRefused, this, &Playback::onPiecesRefused);
  connect(engine(), &EnginePlayer::gaveWay, this, [this] {
    if (_state.accepted && !_state.failed) fail(Cause::CutShort);
  });
  connect(engine(), &EnginePlayer::tracksChanged, this,
          [this](const EngineTracks& tracks) { _audioFallback.onTracks(tracks); });
}

void Playback::onLog(const EngineLogLine& line) {
  const bool noise = MpvLog::isProbeNoise(line.prefix, line.text);
  const QString told = u"[%1] %2"_qs.arg(line.prefix, line.text);
  // Taking a line out and appending it again moves it to the newest end. Of A, B, A, B only the
  // first two are written, and A is forgotten once 16 other lines have followed it.
  if (!_lastLogged.removeOne(told)) {
    MpvLog::add(u"[%1] %2: %3"_qs.arg(line.prefix, noise ? u"probe"_qs : line.level, line.text));
    if (line.isError() && !noise) AppLog::add(u"mpv"_qs, MpvLog::masked(told));
  }
  _lastLogged << told;
  if (_lastLogged.size() > rememberedLines) _lastLogged.removeFirst();
  // Repeated lines still get past this point. Only the logs skip them; the helpers below hear each
  // line that isn't noise.
  if (noise) return;
  _audioFallback.onLog(line);
  _diskGuard.onLog(line);
  _opener.onLog(line);
  // Both phrases have to match the engine's own wording, capitals included. Should it change,
  // refused seeks and live seams would go unnoticed without an error.
  if (line.text.contains(u"Cannot seek in this stream")) onSeekRefused();
  if (isLive() && line.text.contains(u"Will reconnect at")) detach(noteSeam());
}

/// Without ranges the engine gets only where it has been, or is about to be. A replay is asked for
/// anew from there, unless that would begin no later than the present stream is.
void Playback::onSeekRefused() {
  // Taking the target out means that one seek leads to one new stream at most, even if the engine
  // repeats its complaint.
  const auto sought = std::exchange(_sought, std::nullopt);
  if (!sought || !_state.beginsAnywhere()) return;
  const ArchivedProgram& replay = *request().replay;
  // Say the step is 60, the position 130 and the target 170. If beginBefore(170) gives 120, a new
  // stream would begin behind the present one, so waiting is quicker; if it gives 150, a new
  // stream is worth asking for.
  const bool isOnItsWay = replay.step > 0 && *sought > _state.position &&
                          replay.beginBefore(*sought) <= _state.position;
  if (!isOnItsWay) openAt(*sought);
}

// The engine reconnects at the far end of its cache, not at the picture being shown, so the seam
// is noted there. onPosition() later tells _behindLive how far playback has come.
QCoro::Task<> Playback::noteSeam() {
  const auto wanted = _state.attempt.now();
  const auto end = numberIn(co_await engine()->read(u"demuxer-cache-time"_qs));
  if (wanted() && end) _behindLive.takenUp(*end);
}

void Playback::onPosition(double position) {
  // Stores the new position and compares whole seconds: 12.9 to 13.0 emits secondChanged, 13.0 to
  // 13.4 doesn't.
  const bool newSecond = int(std::exchange(_state.position, position)) != int(position);
  if (position > 0 && !_state.opened && !_state.failed) succeed();
  // Tested again although the connection did so already, because listeners of succeed() may have
  // suspended the playback.
  if (!_state.accepted) return;
  _recovery.positionChanged();
  _behindLive.positionChanged(position);
  // Playing again means the repair worked. The flag is cleared only while running, so a pause in
  // between doesn't hide that.
  if (_state.isRunning() && std::exchange(_automatic, false)) emit changed();
  _progress.positionChanged();
  emit positionChanged();
  if (newSecond) emit secondChanged();
}

void Playback::onDuration(double duration) {
  if (isLive()) return; // a live stream's duration is merely what has arrived so far
  const auto wanted = _state.attempt.now();
  detach(lookForNotice(duration));
  // The coroutine runs at once up to its first wait. If it has already given the stream up, the
  // clip's length must not become the title's.
  if (!wanted()) return;
  // Nor does a replay without a length tell more.
  _state.duration = std::max(duration, double(request().knownSeconds));
  _resume.durationKnown();
  emit changed();
}

/// A film that was paused while it opened stands on its first picture.
void Playback::onPicture(bool hasPicture) {
  if (hasPicture && !_state.opened && !_state.wantPlaying && !_state.failed) succeed();
}

void Playback::onPlaying(bool playing) {
  _state.playing = playing;
  // Only a pause the viewer wants counts as falling behind live; a live stream that stops by
  // itself is left to recovery.
  if (playing)
    _behindLive.resume();
  else if (!_state.wantPlaying && isLive())
    _behindLive.pause();
  if (!playing && _state.isWanted() && _state.opened)
    _reports.interrupted(_visibility.isInForeground());
  _recovery.playingChanged();
  emit playingChanged(playing);
  emit changed();
}

void Playback::onBuffering(bool buffering) {
  // The engine has nothing to load while a reconnect is pending, so its "no longer buffering"
  // would wrongly end the viewer's wait.
  if (_state.failed || (!buffering && _recovery.isReconnectPending())) return;
  const bool wasBuffering = std::exchange(_state.buffering, buffering);
  // A lost line is told only now, when what had been loaded has run out. A live stream without
  // pieces likewise counts as ended, not as slow.
  if (buffering && _loss.isLineLost()) return fail(Cause::LineLost);
  if (buffering && isLive() && engine()->lacksPieces()) return onCompleted(true);
  if (buffering) {
    _lastLogged.clear(); // what is said now may be the reason
    _stalls.began();
    if (!isLive() && _loss.wasCut()) detach(endIfLockedOut());
  } else if (wasBuffering) {
    _steadyWait.end(_state.wantPlaying ? "done" : "cancel");
    _smartStart.end();
    _stalls.ended();
    _pauseWait.bufferingEnded();
    if (_state.opened) _automatic = false;
  }
  _recovery.bufferingChanged();
  if (buffering) _end.bufferingBegan();
  // The first picture stands at position 0: waiting for a later one would hide it for a frame.
  const bool rolls = !buffering && _state.playing && engine()->hasPicture();
  if (rolls && !_state.opened && !engine()->isCompleted()) succeed();
  emit changed();
}

void Playback::onCompleted(bool completed) {
  // The order of the cases below matters. A live stream never ends by rights, so there it is a
  // loss. For a title, an end during a seek or before the first picture isn't the title's end, and
  // _finished lets the real one through only once.
  if (!completed || _state.failed) return;
  if (isLive()) {
    detach(_loss.channelEnded());
  } else if (_resume.isSeeking() && !_state.beginsAnywhere()) {
    engine()->setPaused(!_state.wantPlaying); // the engine pauses itself at the end
  } else if (!_state.opened) {
    _opener.onLoadFailed(); // a file whose index nobody can get at "ends" before its first picture
  } else if (!_finished) {
    _end.completed();
  }
}

// Intents.

/// Before the first picture there is nothing to pause: it was the second press on "Watch".
void Playback::togglePlay() {
  if (hasPictureStarted() || !isTransportPlaying()) setPlaying(!isTransportPlaying());
}

void Playback::setPlaying(bool play, const QString& reason) {
  if (!_state.accepted || _state.failed) return;
  journal(u"intent=%1 reason=%2"_qs.arg(textOf(play), reason));
  // Read before _recovery is told of the new intent, so that it describes the stream as the viewer
  // found it. A live stream that is gone can't be unpaused and is opened anew.
  const bool liveEnded =
      isLive() && (engine()->isCompleted() || engine()->isIdle() || _recovery.isReconnectPending());
  _state.wantPlaying = play;
  _recovery.intentChanged();
  if (play && liveEnded) {
    retry();
  } else if (play) {
    if (_finished && reason == u"user") seekTo(0); // there is nothing left to play on
    engine()->setPaused(false);
    _opener.playWanted();
    // After a pause so short that the engine never told of it, it won't tell of its end either.
    if (engine()->isPlaying()) onPlaying(true);
    if (engine()->isBuffering()) onBuffering(true);
  } else {
    engine()->setPaused(true);
    _automatic = false;
    _state.playing = false;
    // wantPlaying is already false here, so a wait that was on ends as "cancel" and not as "done".
    onBuffering(false);
  }
  emit intentChanged(play, reason);
  emit changed();
}

// There are three outcomes: the seek is dropped, a new stream is opened at the target through
// openAt(), or the engine seeks within the stream it has.
void Playback::seekTo(double position, bool exact, const QString& reason) {
  if (!_state.accepted || _state.failed) return;
  // An engine that has no stream yet, or none any more, would drop the seek.
  const bool hasStream = _state.opened || engine()->hasPicture();
  if (hasStream && _state.startsOver && !_state.beginsAnywhere() && !_replayEnd.mayHold(position)) {
    // At 500 with a target of 900, a lastHeld() of 620 leads to 620. A lastHeld() of 480 would
    // send the viewer back, so nothing happens.
    position = _replayEnd.lastHeld(); // a new stream would play from the beginning
    if (position <= _state.position) return;
  }
  if (!hasStream || position < engine()->begin() || !_replayEnd.mayHold(position)) {
    openAt(position);
    emit sought(position, reason);
    return;
  }
  _finished = false;
  // Remembered for onSeekRefused(), which learns of a refusal only from the log and wouldn't know
  // the target otherwise.
  _sought = position;
  _resume.abandon();
  // Taken again because fullySaved may have let it go.
  _network.emplace();
  _diskGuard.rearm();
  _steadyWait.end("seek");
  _recovery.seeking(position);
  _pictureCheck.forgetSamples();
  _pauseWait.softenForSeek();
  engine()->seek(position, exact);
  emit sought(position, reason);
}

// within() may move the target to where a stream can begin. At 130 with a target of 170, a result
// of 120 is dropped, as the present stream gets there sooner.
void Playback::openAt(double position) {
  const double sent = _replayEnd.within(position);
  const bool isNearest = _state.opened && sent < position && sent <= _state.position;
  if (isNearest) return; // who wants to go on isn't sent back
  position = sent;
  // A replay sought to its very end is treated as finished. The stream itself would still play on,
  // so it is paused first.
  if (request().replay && _state.opened && !ResumePoint::liesBeforeEnd(position, duration())) {
    engine()->setPaused(true);
    return endTitle();
  }
  _resume.resumeAt(position, true);
  // Set by hand, so that the signals below already carry the target while the stream is still
  // opening.
  _state.position = position;
  _opener.open();
  emit positionChanged();
  emit secondChanged();
}

void Playback::retry() { reopen(false, std::nullopt); }

void Playback::setVolume(double percent) {
  _volume.set(percent);
  emit changed();
}

void Playback::openExternal() {
  if (_state.accepted && Address::isHttp(_opener.retryCandidate())) detach(handOver());
}

// The start is read and the place saved before the engine stops, and the other player gets the
// address only once the line is free. Each wait is followed by alive(), since this object may have
// been closed or destroyed meanwhile.
QCoro::Task<> Playback::handOver() {
  const auto alive = _alive.now();
  const double start = isLive() ? 0 : hasPictureStarted() ? position() : request().startSeconds;
  _progress.saveIfStarted();
  co_await stopForReplacement();
  if (!alive()) co_return;
  auto player = std::make_unique<ExternalPlayer>(request().lineClaim(LineUse::OtherPlayer));
  co_await player->lineFreed();
  if (!alive()) co_return;
  QString url = co_await _opener.retryLink().take();
  if (!alive()) co_return;
  if (url.isEmpty()) url = _opener.retryCandidate();

  const bool ok = ExternalPlayer::open(std::move(player), url, start, request().title);
  _reports.handedOver(ok);
  if (ok) {
    // The place was saved above. Saving again on closing could overwrite what has changed since.
    skipExitSave();
    emit handedOver();
    co_return;
  }
  emit notice(
      I18n::l("Aucun autre lecteur vidéo n’est installé.", "No other video player is installed."));
  recoverCancelledReplacement();
  // restore() leaves a failed title alone, so going back to it takes a retry.
  if (_state.failed) retry();
}

// State.

bool Playback::isTransportPlaying() const {
  return _state.wantPlaying && !_state.failed && (_state.playing || isBuffering());
}

bool Playback::isBuffering() const {
  if (_life == Life::Leaving) return _state.wantPlaying && !_state.failed; // for what follows
  // The engine is idle between two tries at an address, yet the viewer goes on waiting.
  return _state.isWanted() && !_finished && (_state.buffering || !_state.opened);
}

bool Playback::isExternalAvailable() const {
  if (Store::get().profiles().currentIsKids()) return false; // bedtime wouldn't end it
  return Address::isHttp(_opener.retryCandidate()) && !ExternalPlayer::find().isEmpty();
}

// -1 stands for "unknown", also while reconnecting. With 5 seconds loaded of 20 wanted the result
// is 0.25, and anything beyond 20 stays at 1.
double Playback::bufferProgress() const {
  const auto ahead = _stalls.aheadSeconds();
  if (!ahead || isReconnecting()) return -1;
  return std::clamp(*ahead / _pauseWait.seconds(), 0.0, 1.0);
}

QString Playback::waitReason() const {
  if (_state.bytesPerSecond > 0 && !_state.opened)
    return I18n::l("Le portail renvoie l’émission depuis le début : ce que vous avez vu est sauté.",
                   "The portal sends the programme from its start: what you have seen is skipped.");
  const double seconds = _pauseWait.seconds();
  // Short waits need no explanation. A cushion of 75 reads "75 s", one of 200 reads "3 min".
  if (seconds < 30 || !isBuffering() || isReconnecting()) return {};
  return I18n::l("Source lente : je prends %1 d’avance pour que la suite ne s’arrête plus.",
                 "Slow source: banking %1 ahead so the rest never stops.")
      .arg(seconds < 90 ? u"%1 s"_qs.arg(qRound(seconds)) : u"%1 min"_qs.arg(qRound(seconds / 60)));
}

QString Playback::connectionsFullText() const {
  const auto full = _trouble.connFull();
  // Gives way to a failure, the slow notice and a missing network, so that one reason is shown at
  // a time. The leading :: picks the free function, which the member of the same name hides.
  return full && !_state.failed && !_stalls.slowNoticeShown() && !isNetworkAway()
             ? ::connectionsFullText(*full)
             : QString();
}

QString Playback::slowNoticeRates() const {
  return slowRatesText(_stalls.measured().recvKbps, _stalls.measured().needKbps);
}
