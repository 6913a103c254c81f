#pragma once

#include "playback/opening/stream_opener.h"
#include "playback/recovery/pause_wait.h"

/// Follows every buffering: how much is cached meanwhile, whether the viewer should be told that
/// the source is slow, and the reports that say why it stalled.
class StallWatch {
public:
  /// Since the playback began or was last retried.
  struct Measurements {
    Millis since = Clock::steady();
    int stallReports = 0;
    int rebuffers = 0;
    double recvKbps = 0;
    double needKbps = 0;
    bool slowReported = false;

    int playSeconds() const { return int((Clock::steady() - since) / 1s); }
  };

  /// `changed`: something below reads differently now. `onAhead`: once a second, with
  /// `aheadSeconds`.
  StallWatch(const PlaybackState& state, const StreamOpener& opener, const PauseWait& pauseWait,
             std::function<void()> changed, std::function<void(double)> onAhead);

  /// A second call while the same buffering lasts changes nothing.
  void began();
  void ended();
  /// Forgets the current buffering without a report. The notice stays.
  void cancel();
  void resetMeasurements() { _measured = {}; }
  void hideSlowNotice();

  const Measurements& measured() const { return _measured; }
  bool slowNoticeShown() const { return _slowBanner; }
  /// Cached seconds of a film that buffers.
  std::optional<double> aheadSeconds() const { return _aheadSeconds; }

private:
  QCoro::Task<> readAhead();
  QCoro::Task<> reportStall(QString trigger, Millis stalled);
  void noteThroughput(double bytesPerSecond, double bitsPerSecond, bool rebuffer);

  const PlaybackState& _state;
  const StreamOpener& _opener;
  const PauseWait& _pauseWait;
  const std::function<void()> _changed;
  const std::function<void(double)> _onAhead;
  Measurements _measured;
  std::optional<Millis> _bufferingSince;
  /// Else it is the wait of the open, which is no stall.
  bool _interruptsPlay = false;
  std::optional<double> _aheadSeconds;
  bool _slowBanner = false;
  Timer _bufferTimer;
  Timer _aheadTimer;
};
