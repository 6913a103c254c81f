/*
 * Counts open players and on-screen videos, and signals when what follows from the two counts has
 * changed.
 */
#include "store/playback_presence.h"

#include <algorithm>

PlaybackPresence& PlaybackPresence::get() {
  static auto* const presence = new PlaybackPresence;
  return *presence;
}

void PlaybackPresence::opened() { count(_openPlayers, true); }

void PlaybackPresence::closed() { count(_openPlayers, false); }

void PlaybackPresence::videoInScreen(bool shown) { count(_videosInScreen, shown); }

void PlaybackPresence::count(int& counter, bool up) {
  // Without the floor, a surplus close would cancel the next open.
  counter = std::max(counter + (up ? 1 : -1), 0);
  QMetaObject::invokeMethod(this, &PlaybackPresence::tell, Qt::QueuedConnection);
}

void PlaybackPresence::tell() {
  const bool playing = _openPlayers > 0;
  const bool anyVideo = playing || _videosInScreen > 0;
  // The counts are read only now, so a close and an open within one turn emit nothing.
  if (std::exchange(_playing, playing) != playing) emit playingChanged(playing);
  if (std::exchange(_anyVideo, anyVideo) != anyVideo) emit anyVideoChanged(anyVideo);
}
