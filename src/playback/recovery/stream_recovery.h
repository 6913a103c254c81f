#pragma once

#include "playback/recovery/live_stream_recovery.h"
#include "playback/recovery/pause_wait.h"
#include "playback/recovery/silence_watch.h"
#include "playback/recovery/vod_buffer_recovery.h"

/// Keeps a stream going once it has opened: tells the live recovery or the film watchdog, whichever
/// the title needs, what the engine does.
class StreamRecovery {
public:
  struct Callbacks {
    /// Reopens the stream; a film at that position.
    std::function<void(std::optional<double> position)> reconnect;
    std::function<void()> exhausted;
    /// A channel's provider sends nothing any more.
    std::function<void()> silent;
    /// The program has the keyboard: an engine that stands still then is not the system's doing.
    std::function<bool()> isInForeground;
  };

  StreamRecovery(const PlaybackState& state, PauseWait& pauseWait, Callbacks callbacks);

  // Called once the state holds the change.
  void opened() { _silence.start(); }
  void positionChanged();
  void playingChanged();
  void bufferingChanged();
  void foregroundChanged();
  void intentChanged();
  void seeking(double target);
  /// Whether a reconnect follows.
  bool liveStreamEnded();
  /// A reconnect follows, or the end when they are used up.
  void replayEndedEarly();

  /// Keeps the counts of attempts.
  void cancel();
  void reset();
  bool isReconnectPending() const { return _live.isReconnectPending(); }

private:
  LiveStreamRecovery::Callbacks liveCallbacks();
  VodBufferRecovery::Callbacks vodCallbacks();
  bool canResumeNativePause() const;
  QCoro::Task<bool> resumeNativePause();

  const PlaybackState& _state;
  PauseWait& _pauseWait;
  const Callbacks _callbacks;
  LiveStreamRecovery _live;
  VodBufferRecovery _vod;
  SilenceWatch _silence{_state, _callbacks.silent};
};
