/*
 * Keeps the request and second of the last touch as a way back, and empties the list of automatic
 * starts.
 */
#include "player/ending/still_watching.h"

StillWatching& StillWatching::get() {
  static StillWatching one;
  return one;
}

void StillWatching::touched(const PlayRequest& playing, int second) {
  _slept.clear();
  _backTo = playing;
  _backTo->startSeconds = second;
  _backTo->origin = u"stillwatching"_qs;
  _backTo->hasVersions = false;
  _backTo->ids.clear();
  _backTo->then.reset();
}
