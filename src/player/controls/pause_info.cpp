/*
 * Raises the pause screen once an intended pause has lasted 2.6 seconds, keeps it hidden while the
 * controls are visible, and takes it down when playback is wanted again, fails or is no longer
 * accepted.
 */
#include "player/controls/pause_info.h"

#include "playback/playback.h"
#include "player/controls/player_controls.h"
#include "player/controls/time_texts.h"

PauseInfo::PauseInfo(Playback& playback, const PlayerControls& controls)
    : _playback(playback), _controls(controls) {
  connect(&playback, &Playback::changed, this, &PauseInfo::follow);
  connect(&playback, &Playback::failureShown, this, &PauseInfo::follow);
  connect(&controls, &PlayerControls::visibleChanged, this, &PauseInfo::changed);
}

bool PauseInfo::isShown() const { return _raised && !_controls.isVisible(); }

QString PauseInfo::timeLine() const {
  return timeLeftLine(Clock::now(), _playback.duration(), _playback.position(),
                      _playback.tuning().rate());
}

void PauseInfo::follow() {
  if (_playback.isAccepted() && !_playback.wantsPlaying() && !_playback.hasFailed()) {
    // One timer serves both the wait and the later 20-second refresh, so while it is active a
    // further change must restart neither.
    if (!_timer.isActive()) _timer.once(2600ms, [this] { raise(); });
    return;
  }
  _timer.stop();
  if (std::exchange(_raised, false)) emit changed();
}

void PauseInfo::raise() {
  _raised = true;
  _timer.every(20s, [this] { emit changed(); }); // the end moves on while the film stands still
  emit changed();
}
