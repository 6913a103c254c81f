#include "playback/engine/sound_return.h"

void SoundReturn::follow() {
  if (_isMeantSilent || _link.observed().audioOutput != u"null") {
    _timer.stop();
    _pauses.reset();
  } else if (!_timer.isActive()) {
    lookLater();
  }
}

void SoundReturn::lookLater() {
  _timer.once(_pauses.next(), [this] {
    _link.command({u"ao-reload"_qs});
    lookLater();
  });
}
