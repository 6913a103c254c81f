/*
 * Changes the volume for the viewer; muting goes past set, so a channel does not store that
 * silence as its own volume.
 */
#include "player/controls/player_volume.h"

#include "playback/playback.h"
#include "store/store.h"

#include <algorithm>

void PlayerVolume::set(double percent) {
  _playback.setVolume(percent);
  if (_playback.isLive()) Store::get().channels().setVolume(*_playback.request().item, percent);
}

void PlayerVolume::nudge(int step) {
  // At 180 the upper bound is 180 too, so a step up changes nothing instead of dropping to 150.
  const double volume = _playback.volume();
  set(std::clamp(volume + step, 0.0, std::max(150.0, volume)));
}

void PlayerVolume::toggleMute() {
  const bool audible = _playback.volume() > 0;
  if (audible) _beforeMute = _playback.volume();
  _playback.setVolume(audible ? 0 : _beforeMute);
}
