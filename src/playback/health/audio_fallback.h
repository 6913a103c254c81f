#pragma once

#include "playback/state/playback_state.h"

/// Tells a broken audio track from the odd damaged packet: ten errors within 3 s, or a fatal one.
class AudioErrorBurst {
public:
  /// Whether this error makes a burst. None follows within 3 s of the last.
  bool note(Millis now, bool fatal);
  void reset() { *this = {}; }

private:
  QList<Millis> _errors;
  std::optional<Millis> _lastBurst;
};

std::optional<QString> nextAudioTrack(const QList<EngineTrack>& tracks, const QSet<QString>& tried);

/// Moves on to the next audio track when the current one can't be decoded.
class AudioFallback {
public:
  /// `noSound` is called once per playback, when no track is left.
  AudioFallback(const PlaybackState& state, std::function<void()> noSound);

  void newAttempt();
  void openSucceeded();
  void onLog(const EngineLogLine& line);
  void onTracks(const EngineTracks& tracks);

private:
  void fallBack();

  const PlaybackState& _state;
  const std::function<void()> _noSound;
  AudioErrorBurst _errors;
  /// The engine deselects a track whose decoder doesn't start.
  QString _lastSelected;
  QSet<QString> _tried;
  bool _pending = false;
  bool _gaveUp = false;
};
