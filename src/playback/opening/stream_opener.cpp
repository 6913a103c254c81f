/*
 * Runs a title's open as a chain of attempts. openCandidate starts one and arms the time-out; log
 * lines, errors, failed loads and the time-out lead to failed, which acts once per attempt and
 * chooses the next step. Index 0 is the title's own address, perhaps by way of the relay, and
 * higher ones are guesses. _trouble gathers over the chain, while _policyError and _failHandled
 * belong to one attempt. succeeded must be called on the first position, as it disarms the timers.
 * Each coroutine checks after its wait that its attempt is still the current one.
 */
#include "playback/opening/stream_opener.h"

#include "base/address.h"
#include "base/pattern.h"
#include "diagnostics/telemetry.h"
#include "playback/ahead/disk_cache_guard.h"
#include "playback/ahead/stored_start.h"
#include "playback/opening/stream_candidates.h"
#include "relay/relay.h"

namespace {

constexpr Millis liveTimeout = 12s;
constexpr Millis filmTimeout = 22s;
// Granted by timedOut when the time is up but the cache has grown.
constexpr Millis extraTime = 25s;
/// For the beginning of a replay, which is read again to get past it.
constexpr Millis readingTimeout = 2min;
/// A picture that needs none before it comes at least so often.
constexpr double keyPictureGap = 10;
/// The engine often gets over what it reports in the first moments of an open.
constexpr Millis errorPatience = 1200ms;
constexpr Millis decoderPause = 400ms;
constexpr Millis slotWait = 15s;

// What matches is dropped by onError before it can become the last error or end the attempt.
bool isHarmless(const QString& error) {
  return error.contains(u"cannot seek in this stream", Qt::CaseInsensitive) ||
         error.contains(u"force-seekable", Qt::CaseInsensitive) ||
         DiskCacheGuard::concernsDisk(error);
}

/// Of the audio decoder or the sound device. The picture plays on, and no other address would help.
bool concernsSound(const QString& prefix, const QString& error) {
  // The part before the slash is enough for an output driver: "ao/pulse" gives "ao".
  return prefix == u"ad" || prefix.section(u'/', 0, 0) == u"ao" || error.contains(u"audio device");
}

} // namespace

// A local file gets one empty candidate: nothing is guessed for it, and index 0 still exists.
StreamOpener::StreamOpener(const PlaybackState& state, Callbacks callbacks)
    : _state(state), _callbacks(std::move(callbacks)),
      _cands(candidatesFor(state.request.localFile.isEmpty() ? state.request.url : QString())),
      _ownLink(state.request.link()),
      _isKept(state.request.isKept && state.request.localFile.isEmpty()) {}

void StreamOpener::open() { openCandidate(_retryCand); }

ProviderLink StreamOpener::linkOf(int index) const {
  return index == 0 ? _ownLink : ProviderLink(_cands[index]);
}

// From here on, open starts with the address that has played, and triesOwnAddress refers to it.
void StreamOpener::succeeded() {
  cancel();
  _retryCand = _candIndex;
  _hasPlayed = true;
}

void StreamOpener::cancel() {
  _openTimer.stop();
  _nextStepTimer.stop();
}

void StreamOpener::playWanted() {
  // timedOut returns without arming again while playback is paused, so the timer may have run out
  // for good.
  if (isOpening() && !_failHandled && !_openTimer.isActive()) armTimeout(openTimeout());
}

void StreamOpener::forgetTrouble(bool byViewer) {
  _trouble = {};
  if (byViewer) _openPolicy.reset();
}

void StreamOpener::openCandidate(int index) {
  if (!_state.accepted) return;
  // Stops the timers of the previous attempt, which could otherwise fail or replace this one.
  cancel();
  _candIndex = index;
  _candOpenedAt = Clock::steady();
  _extendedAt.reset();
  _failHandled = false;
  _policyError.clear();
  _lastErrorPrefix.clear();
  _openPolicy.newAttempt();
  // Has to come before usesRelay is read below, because it sets _relayUrl.
  if (index == 0) askRelay();

  const auto start = _callbacks.beginAttempt();
  const PlayRequest& request = _state.request;
  LineClaim line = request.lineClaim(LineUse::Viewer);
  line.connectsLater = usesRelay();
  const double second = start.value_or(0);
  const bool readsAgain = _state.bytesPerSecond > 0;
  // When reading again, a target of second 95 begins at 85, and one of second 4 at 0. The seconds
  // before that are turned into skippedBytes.
  const double begin = readsAgain       ? std::max(second - keyPictureGap, 0.0)
                       : request.replay ? request.replay->beginBefore(second)
                                        : 0;
  // Only a replay gets here with a begin above 0 while not reading again. It then asks for a link
  // that starts there, and that link goes before the relay's.
  const bool asksForRest = begin > 0 && !readsAgain;
  _state.engine->open({.url = asksForRest   ? ProviderLink({}, request.replay->linkFrom(begin))
                              : usesRelay() ? ProviderLink(_relayUrl)
                                            : linkOf(index),
                       .start = start,
                       .begin = begin,
                       .skippedBytes = qint64(begin * _state.bytesPerSecond),
                       .isLive = _state.isLive(),
                       .play = _state.wantPlaying,
                       .knownSeconds = _state.knownSeconds(),
                       .line = line,
                       .localFile = request.localFile,
                       .takeUp = _callbacks.takeUp,
                       .beforeAgain = _callbacks.beforeAgain});
  armTimeout(openTimeout());
}

void StreamOpener::askRelay() {
  Relay& relay = Relay::get();
  const QString url = _cands.first();
  // After a failure of the relay the address stays empty, so index 0 is opened directly. The event
  // is sent only when the address goes from empty to set, not on each open through the relay.
  const QString before =
      std::exchange(_relayUrl, _relayFailed ? QString() : relay.localUrlFor(url));
  if (before.isEmpty() && !_relayUrl.isEmpty())
    Telemetry::event(u"prefetch"_qs, {{"phase", "use"},
                                      {"mb", relay.stored(url).bytes() / MiB},
                                      {"start_mb", storedStartBytes(_state.request) / MiB}});
}

// Starts the clock anew, since the wait for a line may have used up much of it. The status of an
// earlier request to the own address is cleared; a guess leaves it as it is.
void StreamOpener::onRequestSent() {
  _candOpenedAt = Clock::steady();
  if (triesOwnAddress()) _trouble.httpStatus.clear();
  if (isOpening()) armTimeout(openTimeout());
}

Millis StreamOpener::openTimeout() const {
  if (_state.bytesPerSecond > 0) return readingTimeout;
  return _state.isLive() ? liveTimeout : filmTimeout;
}

void StreamOpener::armTimeout(Millis after) {
  _openTimer.once(after, [this] { detach(timedOut()); });
}

QCoro::Task<> StreamOpener::timedOut() {
  if (!isOpening() || !_state.wantPlaying) co_return;
  // Nothing can have been cached while the address is still being looked up, so the full time
  // starts again.
  if (_state.engine->isLookingForAddress()) co_return armTimeout(openTimeout());
  const auto wanted = _state.attempt.now();
  const double cached = (co_await _state.engine->read(u"demuxer-cache-duration"_qs)).toDouble();
  if (!wanted() || !isOpening()) co_return;
  // The first extension needs more than 0.5 s in the cache, later ones that much growth and
  // holdLonger as well. Readings of 3, 6 and 6.2 give two extensions, if holdLonger agrees, and
  // then a failure.
  const auto before = std::exchange(_extendedAt, cached);
  if (cached > before.value_or(0) + 0.5 && (!before || _callbacks.holdLonger()))
    armTimeout(extraTime);
  else
    failed(true);
}

void StreamOpener::onLog(const EngineLogLine& line) {
  // Noted even when no open is under way, because onError and videoDecoderFailedLast rely on it
  // during playback too.
  if (line.isError()) _lastErrorPrefix = line.prefix;
  if (!isOpening()) return;

  static const Pattern httpError(uR"(HTTP error (\d{3}))");
  if (const auto status = httpError.match(line.text); status && triesOwnAddress())
    _trouble.httpStatus = status.text(1);
  if (refusesCertificate(line.text)) {
    _trouble.badCertificate = true;
    return failed(false);
  }
  // emptyReplyFails stands first because it also counts the line.
  if (_openPolicy.emptyReplyFails(line.text, sinceOpen()) && !_failHandled) {
    _trouble.emptyReply = true;
    _trouble.lastError = _policyError = line.text;
    failed(false);
  }
}

void StreamOpener::onError(const QString& text) {
  if (!_state.accepted || isHarmless(text) || concernsSound(_lastErrorPrefix, text)) return;
  _trouble.lastError = _policyError = text;
  // An error that names the fallback's address surely concerns this attempt and ends it at once.
  // Others do so only from 1.2 s on; earlier ones are just kept as the last error.
  const bool namesFallback = _candIndex > 0 && text.contains(Address::bare(candidate()));
  if (namesFallback || sinceOpen() >= errorPatience) failed(false);
}

void StreamOpener::onLoadFailed() {
  if (!_state.engine->blockers().isEmpty()) return failed(false);
  // A load that fails after 300 ms is acted on 900 ms later, unless something else has handled the
  // failure or the open has succeeded by then.
  if (isOpening() && !_failHandled)
    _nextStepTimer.once(errorPatience - sinceOpen(), [this] { failed(false); });
}

void StreamOpener::onMoved(const QString& link) {
  _callbacks.renewed(link);
  _cands = candidatesFor(link);
}

void StreamOpener::moveTo(const QString& link) {
  onMoved(link);
  // Read after onMoved, whose callback may change the request.
  _ownLink = _state.request.link();
  _isKept = _hasPlayed = false;
  _retryCand = 0;
}

// The first sign of a failure wins; the exchange turns later ones of the same attempt into
// nothing. The order of the cases matters: what no address could mend comes first, then the relay,
// the decoder's retry, a renewed address, the next candidate, and giving up last.
void StreamOpener::failed(bool timeout) {
  if (!isOpening() || std::exchange(_failHandled, true)) return;
  cancel();
  _trouble.emptyReply |= _openPolicy.gotEmptyReply();
  const auto why = timeout ? u"timeout"_qs : u"error"_qs;

  if (_trouble.badCertificate || !_state.engine->blockers().isEmpty()) {
    giveUp(timeout); // every other address would fare the same
  } else if (usesRelay()) {
    // Must be set before the address is opened again, or askRelay would choose the relay once
    // more.
    _relayFailed = true;
    Telemetry::event(u"prefetch"_qs, {{"phase", "relay_failed"}, {"why", why}});
    openCandidate(0);
  } else if (!timeout && _openPolicy.retrySameOnError(_policyError)) {
    reportRetry(_candIndex, u"decoder"_qs);
    _nextStepTimer.once(decoderPause, [this] { openCandidate(_candIndex); });
  } else if (std::exchange(_isKept, false) && !_hasPlayed) {
    // _isKept has just been cleared, so when renew calls failed again, the chain goes on to the
    // next candidate instead of coming back here.
    detach(renew(timeout));
  } else if (_candIndex + 1 < _cands.size() && isWorthTrying(_candIndex + 1, timeout)) {
    reportRetry(_candIndex + 1, why);
    openCandidate(_candIndex + 1);
  } else {
    giveUp(timeout);
  }
}

/// The provider may have given the title another address since.
QCoro::Task<> StreamOpener::renew(bool timeout) {
  const auto wanted = _state.attempt.now();
  const QString today = co_await _state.request.renew();
  if (!wanted() || !isOpening()) co_return;
  // Without this, failed would return at once and the chain would end if the address turned out
  // empty or unchanged.
  _failHandled = false;
  if (today.isEmpty() || today == _cands.first()) co_return failed(timeout);
  moveTo(today);
  openCandidate(0);
}

/// A dead channel is told at once: that there might be another form of its address is worth one
/// quick question, no wait and no line.
bool StreamOpener::isWorthTrying(int index, bool afterTimeout) const {
  if (_hasPlayed) return false;
  // For a channel, index 1 is tried after a time-out as well, index 2 only after an error with
  // status 404. A film's containers are all tried.
  return !_state.isLive() || index < rarestLiveForm ||
         (!afterTimeout && _trouble.httpStatus == u"404");
}

void StreamOpener::giveUp(bool timeout) {
  // Left alone, the engine would go on asking, and play if an answer came after all.
  _state.engine->stop();
  // If nothing has played, a later retry starts over from the title's own address.
  if (!_hasPlayed) _retryCand = 0;
  const bool isRest = _state.request.replay && _state.position > 0; // there may be none
  if (_state.isLive() || isRest || _slotWaited || !_trouble.httpStatus.isEmpty() ||
      !_trouble.emptyReply)
    _callbacks.gaveUp(timeout);
  else
    waitForSlot();
}

/// Empty replies are how some panels say that the account's connection is still taken.
void StreamOpener::waitForSlot() {
  // The flag is never cleared, so a title waits like this once; the next time giveUp goes straight
  // to the callback.
  _slotWaited = true;
  const Json kind = _state.request.item ? Json(_state.request.kindName()) : Json();
  Telemetry::event(u"play_retry"_qs, {{"kind", kind}, {"cand", 0}, {"why", "slot_wait"}});
  _nextStepTimer.once(slotWait, [this] {
    _trouble.emptyReply = false;
    openCandidate(0);
  });
}

// The index is that of the address about to be opened, which for the decoder's retry is the same
// as before.
void StreamOpener::reportRetry(int index, const QString& why) const {
  Telemetry::event(u"play_retry"_qs,
                   {{"kind", _state.request.kindName()}, {"cand", index}, {"why", why}});
}
