#include "player/skipping/skipping.h"

#include "playback/playback.h"
#include "player/controls/player_controls.h"
#include "player/controls/seeking.h"
#include "player/ending/playback_ending.h"

Skipping::Skipping(Playback& playback, PlayerControls& controls, Seeking& seeking,
                   const PlaybackEnding& ending)
    : _playback(playback), _controls(controls), _seeking(seeking), _ending(ending),
      _markers(playback) {
  if (playback.isLive()) return;
  connect(&playback, &Playback::candidateOpening, this,
          [this] { _recapSkipped = _introSkipped = false; });
  connect(&playback, &Playback::secondChanged, this, &Skipping::follow);
  connect(&playback, &Playback::changed, this, &Skipping::follow);
  connect(&playback, &Playback::finished, this, &Skipping::follow);
  connect(&_markers, &ChapterMarkers::changed, this, &Skipping::follow);
}

Skipping::Offer Skipping::offerHere() const {
  if (_playback.hasFailed() || _playback.engine()->isCompleted()) return None;
  const auto isIn = [this](const auto& span) {
    return span && span->contains(_playback.position());
  };
  if (!_recapSkipped && isIn(_markers.timeline().recap)) return Recap;
  if (!_introSkipped && isIn(_markers.timeline().intro)) return Intro;
  const int duration = int(_playback.duration());
  const int left = duration - _playback.second();
  return duration > 120 && left >= 1 && left <= 45 && _ending.knownNext() ? Credits : None;
}

void Skipping::follow() {
  const Offer offer = offerHere();
  if (std::exchange(_offer, offer) == offer) return;
  emit offerChanged();
  if (offer == Credits) _controls.wake();
}

void Skipping::skip() {
  if (!_playback.isAccepted() || _offer == None) return;
  if (_offer == Credits) {
    _playback.skipCredits();
    return emit nextWanted();
  }

  const bool isRecap = _offer == Recap;
  const double target = (isRecap ? _markers.timeline().recap : _markers.timeline().intro)->end;
  (isRecap ? _recapSkipped : _introSkipped) = true;
  _seeking.abandon();
  _playback.seekTo(target, true, u"skip"_qs);
  _controls.wake();
  follow();
}
