/*
 * Turns a wanted position into the start of an open, then checks by timer that playback arrived
 * and seeks again if it did not. beginOpen() picks the start, durationKnown() corrects it once the
 * length is known, and openSucceeded() sets off the checks. An unreached goal outlives its open,
 * so that fallsShort() can keep an earlier position from being saved over it.
 */
#include "playback/state/resume_point.h"

#include <cmath>

namespace {

constexpr int ignoredStart = 5;
constexpr double endMargin = 10;
constexpr double nearEnough = 5;

} // namespace

ResumePoint::ResumePoint(const PlaybackState& state, Callbacks callbacks)
    : _state(state), _callbacks(std::move(callbacks)) {}

bool ResumePoint::liesBeforeEnd(double position, double duration) {
  return duration < 1 || position <= duration - endMargin;
}

std::optional<double> ResumePoint::openStartFor(double knownDuration, bool live, bool startApplied,
                                                double resume, int startSeconds) {
  if (live) return std::nullopt;
  if (resume > 0)
    return liesBeforeEnd(resume, knownDuration) ? resume : std::max(knownDuration - endMargin, 0.0);
  if (!startApplied && startSeconds > ignoredStart) return startSeconds;
  return std::nullopt;
}

void ResumePoint::resumeAt(double position, bool startApplied) {
  _resumeAt = position;
  _startApplied = startApplied;
  _unreached.reset();
}

std::optional<double> ResumePoint::beginOpen() {
  if (_unreached) resumeAt(*_unreached, true);
  _landingTimer.stop();
  _seekTimer.stop();
  _target.reset();
  _openAt = openStartFor(_state.duration, _state.isLive(), _startApplied, _resumeAt,
                         _state.request.startSeconds);
  if (_openAt) aimAt(*_openAt);
  return _openAt;
}

void ResumePoint::durationKnown() {
  if (_state.duration < 1) return;
  const int start = _startApplied ? 0 : _state.request.startSeconds;
  if (_resumeAt <= 0 && start <= ignoredStart) return;
  const double target = _resumeAt > 0 ? _resumeAt : start;
  resumeAt(0, true);
  // This has to follow resumeAt(), which clears the field. If the open fails after all,
  // beginOpen() takes the position up again from here.
  if (!_state.opened) _unreached = target;
  landOrSeek(target);
}

void ResumePoint::openSucceeded() {
  if (_openAt && _state.beginsAnywhere()) {
    // An archive began with the full minute. The rest of it arrives faster than it plays.
    _unreached.reset();
    _target.reset();
    // The 25 tries come 400 ms apart, so the archive has nearly ten seconds to deliver the target.
    if (*_openAt > _state.engine->begin() + 1) seek(*_openAt, 25);
    return;
  }
  if (std::exchange(_unreached, std::nullopt) && _openAt && !isSeeking()) checkLanding();
  judgeLater();
}

void ResumePoint::abandon() {
  if (!_missed) _goal.reset();
  _target.reset();
  resumeAt(0, true);
  _landingTimer.stop();
  _seekTimer.stop();
}

bool ResumePoint::fallsShort() const { return _goal && _state.position <= *_goal - nearEnough; }

void ResumePoint::aimAt(double target) {
  // Once a goal was missed it can only rise, and it is never cleared, so `_missed` implies that
  // `_goal` holds a value.
  if (!_missed || target > *_goal) _goal = target;
  _target = target;
  _callbacks.beforeSeek(target);
}

/// By then all tries at a seek are over, and one that the engine has taken shows as buffering.
void ResumePoint::judgeLater() {
  if (!_target) return;
  _verdictTimer.once(3s, [this, wanted = _state.attempt.now()] {
    if (!wanted() || !_target) return;
    if (_state.buffering || isSeeking()) return judgeLater();
    if (_state.position <= *std::exchange(_target, std::nullopt) - nearEnough) {
      _missed = true;
      _callbacks.missed();
    } else if (!_missed) {
      _goal.reset();
    }
  });
}

void ResumePoint::landOrSeek(double target) {
  // The engine was already opened at this place, so a look at where it landed is enough. A start
  // of 3598, chosen before the length was known, fails the second test in a title of 3600 seconds
  // and is sought at 3590 instead.
  if (_openAt && std::abs(*_openAt - target) <= 1 && liesBeforeEnd(target, _state.duration)) {
    if (_state.opened) checkLanding();
    return;
  }
  _openAt.reset();
  target = std::clamp(target, 0.0, std::max(_state.duration - endMargin, 0.0));
  aimAt(target);
  seek(target, 3);
}

/// Some servers ignore the start of an open and play from the beginning.
void ResumePoint::checkLanding() {
  _landingTimer.once(1500ms, [this, target = *_openAt, wanted = _state.attempt.now()] {
    if (!wanted() || !isFarFrom(target)) return;
    aimAt(target);
    seek(target, 3);
  });
}

void ResumePoint::seek(double target, int triesLeft) {
  _state.engine->seek(target);
  _seekTimer.once(400ms, [this, target, triesLeft, wanted = _state.attempt.now()] {
    if (wanted() && triesLeft > 1 && isFarFrom(target)) seek(target, triesLeft - 1);
  });
}

bool ResumePoint::isFarFrom(double target) const {
  return std::abs(_state.position - target) >= nearEnough;
}
