#include "playback/engine/sound_return.h"

void SoundReturn::follow() {
  if (_isMeantSilent || _link.observed().audioOutput != u"null") {
    _timer.stop();
    _pause = firstPause;
  } else if (!_timer.isActive()) {
    lookLater();
  }
}

void SoundReturn::lookLater() {
  _timer.once(_pause, [this] {
    _link.command({u"ao-reload"_qs});
    _pause = std::min(2 * _pause, longestPause);
    lookLater();
  });
}
