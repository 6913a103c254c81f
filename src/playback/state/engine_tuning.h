#pragma once

#include "playback/state/playback_state.h"

/// Adapts the engine to the kind of title, the machine and the household's settings, and reports
/// which decoder it ended up with.
class EngineTuning {
public:
  /// `openError` gives the last error of the current open.
  EngineTuning(const PlaybackState& state, std::function<QString()> openError);

  /// Before the first open. It also clears what an earlier playback left in a parked engine.
  void apply();
  void cancel() { _reportTimer.stop(); }

  /// A live channel can be paused and goes on where it stood.
  bool timeshiftOn() const { return _timeshiftOn; }
  /// Seconds of media to gather after a stall before playing on.
  double cushion() const;

  bool softwareDecode() const { return _softwareDecode; }
  bool passthrough() const { return _passthrough; }
  bool normalizeAudio() const { return _normalizeAudio; }
  double rate() const { return _rate; }
  double audioDelay() const { return _audioDelay; }
  double subDelay() const { return _subDelay; }

  // These three are stored for later playbacks.
  void setSoftwareDecode(bool on);
  void setPassthrough(bool on);
  void setNormalizeAudio(bool on);

  /// From the next open on the film is read from its beginning, and broken off when it breaks.
  void doWithoutRanges();

  void setRate(double rate);
  void setAudioDelay(double seconds);
  void setSubDelay(double seconds);

  /// For this playback only; whether the engine took it within 3 s.
  QCoro::Task<bool> trySoftwareDecoding();
  /// Nothing is set that the next playback of this engine wouldn't want.
  bool isPlain() const;

private:
  void tuneNetwork();
  void tuneBuffers();
  Pending<bool> applyDecoding();
  void applyAudio();
  void scheduleDecodeReport(Millis after, int attempt);
  QCoro::Task<> reportDecode(int attempt);
  void verifyZeroCopy(const QString& hwdec);

  const PlaybackState& _state;
  const std::function<QString()> _openError;
  const bool _timeshiftOn;
  bool _softwareDecode;
  bool _passthrough;
  bool _normalizeAudio;
  bool _hasRanges = true;
  double _rate = 1;
  double _audioDelay = 0;
  double _subDelay = 0;
  Timer _reportTimer;
  Turn _life;
};
