#pragma once

#include "playback/opening/range_check.h"

/// Tells the true end of a film, an episode or a replay from that of its stream, and whether the
/// server can give the title from any other place than its beginning.
class TitleEnd {
public:
  struct Callbacks {
    /// Whoever opens the title anew begins at its beginning, or needn't.
    std::function<void(bool startsOver)> learntRanges;
    /// The server announces ranges that it hasn't.
    std::function<void()> rangesIgnored;
    /// The stream gives nothing more.
    std::function<void(bool isTrueEnd)> ended;
  };

  TitleEnd(const PlaybackState& state, const StreamOpener& opener, Callbacks callbacks);

  /// For `EngineStream`.
  QCoro::Task<> beforeAgain(qint64 from) { return _rangeCheck.look(from); }
  void newAttempt() { _asksInVain = false; }
  void openSucceeded();
  void bufferingBegan();
  void completed() const;

private:
  QCoro::Task<> learnRanges();
  void onRangesIgnored();
  QCoro::Task<> endWhenDry();

  const PlaybackState& _state;
  const Callbacks _callbacks;
  RangeCheck _rangeCheck;
  /// The engine goes on asking for what this server can't give.
  bool _asksInVain = false;
};
