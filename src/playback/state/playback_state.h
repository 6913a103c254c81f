#pragma once

#include "base/turn.h"
#include "playback/engine/engine_player.h"
#include "playback/play_request.h"

/// What all concerns of one playback need to know. `Playback` writes it; they read it, and report
/// back through callbacks.
struct PlaybackState {
  PlayRequest request; ///< only its address may still change
  const std::shared_ptr<EnginePlayer> engine;

  double position = 0;
  double duration = 0; ///< 0 while unknown, and for live channels
  /// Started, visible and not leaving. Otherwise nothing may act on the engine.
  bool accepted = false;
  bool wantPlaying = true;
  bool playing = true;
  bool buffering = false;
  bool opened = false;  ///< the current open has given its first position
  bool failed = false;  ///< the error screen is up
  bool inParty = false; ///< others watch along
  /// What plays may be a short message in the title's place: until that is known nothing of it
  /// counts as watched.
  bool inDoubt = false;
  /// The server gives this film only from its beginning: whoever opens it anew begins there.
  bool startsOver = false;
  /// Of a replay's stream, once that is known. Even such a server can then be led past what was
  /// seen: it is read again, and left out.
  double bytesPerSecond = 0;

  std::optional<double> creditsSkippedAt;

  /// One try at one address. It ends with the next, with a failure, and when playback is no longer
  /// accepted: delayed work asks it whether it is still wanted.
  Turn attempt;

  bool isLive() const { return request.isLive(); }
  /// How long the title should last. An archive gives less of what is still on, and that is no
  /// clip.
  double knownSeconds() const {
    return request.replay ? 0 : std::max(duration, double(request.lastSeconds()));
  }
  /// A replay that is opened anew begins where it is wanted, whatever the server can do.
  bool beginsAnywhere() const {
    return request.replay && (request.replay->step > 0 || bytesPerSecond > 0);
  }
  int second() const { return int(position); }
  /// How far the title has been watched: to its end by whoever has skipped its credits.
  int watchedSecond() const {
    return creditsSkippedAt && position >= *creditsSkippedAt ? int(duration) : second();
  }
  int percentPlayed() const { return duration < 1 ? 0 : qRound(100.0 * second() / int(duration)); }
  /// The viewer waits for a picture, or is watching one.
  bool isWanted() const { return accepted && wantPlaying && !failed; }
  bool isRunning() const { return isWanted() && opened && playing && !buffering; }
};
