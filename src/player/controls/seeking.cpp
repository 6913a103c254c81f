/*
 * Turns key presses and mouse drags into seeks, and works out the position, fraction and texts of
 * the seek bar. Presses gather in `_preview` and a drag in `_scrubPosition`; both are only
 * displayed until a timer or a committing call passes the place to the playback. After a seek
 * `_aim` stands in for the reported second while the playback gets there. publish() tells the
 * playback whether a place is still pending and refreshes the bar.
 */
#include "player/controls/seeking.h"

#include "playback/playback.h"
#include "player/controls/player_controls.h"
#include "player/controls/time_texts.h"
#include "store/store.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

#include <algorithm>

Seeking::Seeking(Playback& playback, PlayerControls& controls)
    : _playback(playback), _controls(controls) {
  // Hidden controls are not kept up to date: nothing but the picture is drawn then.
  const auto refresh = [this] {
    if (_controls.isVisible() && !_playback.isLive()) emit changed();
  };
  connect(&playback, &Playback::secondChanged, this, refresh);
  connect(&playback, &Playback::changed, this, refresh);
  connect(&controls, &PlayerControls::visibleChanged, this, refresh);
  connect(&playback, &Playback::sought, this, [this](double position) {
    _aim = int(position);
    _aimedAt = Clock::steady();
  });
  // An aim belongs to the stream that was sought in; with another one opening, the position comes
  // from the playback again.
  connect(&playback, &Playback::candidateOpening, this, [this] { _aimedAt.reset(); });
  connect(&playback, &Playback::suspended, this, &Seeking::abandon);
  connect(&playback, &Playback::failureShown, this, &Seeking::abandon);
}

int Seeking::step() {
  const Json& stored = Store::get().settings().value(setting::seekStep.name);
  const auto* found =
      std::ranges::find_if(setting::seekSteps, [&](int seconds) { return stored == seconds; });
  // A stored value that is not among the offered steps counts as absent.
  return found == setting::seekSteps.end() ? setting::seekStep.absent : *found;
}

void Seeking::setStep(int seconds) {
  Store::get().settings().set(setting::seekStep, seconds);
  emit stepChanged();
}

void Seeking::seek(int seconds, bool repeat) {
  if (!_playback.isAccepted()) return;
  const bool wasHidden = !_controls.isVisible();
  _controls.wake();
  // On a live channel a press only wakes the controls.
  if (_playback.isLive()) return;
  if (wasHidden) _controls.focus(PlayerControls::Row::Upper);

  // Dropped before displayPosition() is read, so that the run starts from the playback's place and
  // not from an unfinished drag.
  _scrubPosition.reset();
  if (_preview.move({seconds, repeat, Clock::steady()}, displayPosition(), duration()))
    _badge = _preview.deltaSeconds();
  // Armed even when move() dropped a repeat. Accepted repeats are 750 ms apart, so without this a
  // held key would seek between two of its own steps.
  _commitTimer.once(420ms, [this] { commitSeek(); });
  _badgeTimer.once(750ms, [this] {
    _badge = 0;
    emit changed();
  });
  publish();
}

void Seeking::commitSeek() {
  if (const auto target = _preview.takeTarget()) _playback.seekTo(*target);
  publish();
}

void Seeking::seekToFraction(double fraction, bool commit) {
  if (duration() <= 0) return;
  // Also stops the commit timer, or an earlier run of presses would still seek after the mouse has
  // chosen.
  abandon();
  const int target = qRound(std::clamp(fraction, 0.0, 1.0) * duration());
  if (commit)
    _playback.seekTo(target, false, u"fraction"_qs);
  else
    _scrubPosition = target;
  _controls.wake();
  publish();
}

void Seeking::abandon() {
  _commitTimer.stop();
  _preview.reset();
  _scrubPosition.reset();
  _badge = 0;
  publish();
}

void Seeking::publish() {
  _playback.setSeekPending(isPreviewing());
  emit changed();
}

int Seeking::duration() const { return int(_playback.duration()); }

/// The engine lands on the key frame before it, and at first still tells the old place.
std::optional<int> Seeking::aim() const {
  constexpr Millis landing = 1500ms;
  // The aim holds for 1.5 s after the seek, and beyond that for as long as the playback buffers.
  const bool isUnderWay =
      _aimedAt && (_playback.isBuffering() || Clock::steady() - *_aimedAt < landing);
  return isUnderWay ? std::optional(_aim) : std::nullopt;
}

int Seeking::displayPosition() const {
  // Until a resumed film has its first picture, it stands where it was asked to start.
  const bool waitsForStart = !_playback.hasPictureStarted() && _playback.second() == 0;
  const int reached =
      waitsForStart ? _playback.request().startSeconds : aim().value_or(_playback.second());
  // A run of presses wins over a drag, and a drag over the playback's own place.
  return _preview.target().value_or(_scrubPosition.value_or(std::max(0, reached)));
}

double Seeking::fraction() const {
  return duration() > 0 ? std::min(1.0, double(displayPosition()) / duration()) : 0;
}

QString Seeking::elapsed() const { return Format::playTime(displayPosition()); }

QString Seeking::durationLabel() const {
  if (duration() <= 0) return u"--:--"_qs;
  const QString length = Format::playTime(duration());
  // Counted from the displayed position, so the end time moves along with a seek that is not made
  // yet.
  const QString end =
      endClock(Clock::now(), _playback.duration(), displayPosition(), _playback.tuning().rate());
  return end.isEmpty() ? length : length + u"  ·  "_qs + I18n::l("fin %1", "ends %1").arg(end);
}
