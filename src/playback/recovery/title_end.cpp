/*
 * Finds out after a film or replay opens whether the server can seek, and judges at the stream's
 * end whether the title itself is over. If the range check finds the ranges ignored once the title
 * has opened, later stalls are checked for a dry cache, which counts as the end. An answer from
 * the engine is dropped when its attempt is over.
 */
#include "playback/recovery/title_end.h"

#include "playback/state/watch_progress.h"

TitleEnd::TitleEnd(const PlaybackState& state, const StreamOpener& opener, Callbacks callbacks)
    : _state(state), _callbacks(std::move(callbacks)),
      _rangeCheck(state, opener, [this] { onRangesIgnored(); }) {}

void TitleEnd::openSucceeded() {
  if (!_state.isLive()) detach(learnRanges());
}

QCoro::Task<> TitleEnd::learnRanges() {
  const auto wanted = _state.attempt.now();
  const auto read = co_await _state.engine->readAll({u"seekable"_qs, u"partially-seekable"_qs});
  if (!wanted()) co_return;
  _callbacks.learntRanges(!_state.beginsAnywhere() && (read[u"seekable"_qs] == u"no" ||
                                                       read[u"partially-seekable"_qs] == u"yes"));
}

/// The title is then opened as from a server that doesn't pretend to have ranges. What has arrived
/// of it is played first.
void TitleEnd::onRangesIgnored() {
  if (!_state.accepted || _state.failed) return;
  // Taken before the callback, so that nothing the callback sets off can alter it.
  const bool hasOpened = _state.opened;
  _callbacks.rangesIgnored();
  _asksInVain = hasOpened;
  if (_state.buffering) bufferingBegan();
}

void TitleEnd::bufferingBegan() {
  if (_asksInVain) detach(endWhenDry());
}

QCoro::Task<> TitleEnd::endWhenDry() {
  const auto wanted = _state.attempt.now();
  const auto cached = numberIn(co_await _state.engine->read(u"demuxer-cache-duration"_qs));
  // No answer about the cache counts as an empty one.
  if (wanted() && _state.buffering && cached.value_or(0) < 1) completed();
}

void TitleEnd::completed() const {
  // With 3000 known seconds the margin is 300, so the end counts as true from 2700; with 300 the
  // minimum of 60 applies, so from 240.
  const int length = _state.request.knownSeconds;
  // An archive keeps only roughly to the guide's times.
  const bool isTrueEnd = length > 0
                             ? _state.second() >= length - std::max(length / 10, 60)
                             : WatchProgress::isTrueEnd(_state.second(), int(_state.duration));
  _callbacks.ended(isTrueEnd);
}
