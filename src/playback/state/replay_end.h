#pragma once

#include "playback/state/playback_state.h"

/// Judges the end of a replay's stream. An archive gives what it holds at the moment of asking: of
/// a programme that is on, or was until just now, only the beginning. Once that has played, the
/// rest is asked for; where there is none, the viewer has caught up with the broadcast.
class ReplayEnd {
public:
  enum class Verdict {
    Usual, ///< as for any title: its true end, or a broken stream
    AskOn,
    CaughtUp,
  };

  explicit ReplayEnd(const PlaybackState& state) : _state(state) {}

  /// The archive is asked for what lies behind that second.
  void asked(double from);
  Verdict judge();
  /// The provider has answered, but given no stream. True where that is the archive's last word.
  bool refused();
  bool hasCaughtUp() const { return _caughtUp; }
  /// The present stream is none of an archive that was asked before that second was sent.
  bool mayHold(double second) const;
  /// The last second to which a replay's present stream is worth leading.
  double lastHeld() const;
  /// That second; of a replay, no later one than its archive can give by now.
  double within(double second) const;

private:
  Verdict judgeArchive();

  const PlaybackState& _state;
  double _from = 0;
  QDateTime _askedAt;
  int _inVain = 0;
  bool _asksOn = false;
  bool _caughtUp = false;
};
