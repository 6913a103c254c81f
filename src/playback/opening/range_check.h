#pragma once

#include "playback/opening/stream_opener.h"

/// Finds out servers that announce ranges and then answer each with the whole file. The engine
/// takes that for a broken network, and asks for the same place for minutes.
class RangeCheck {
public:
  /// `ignored`: the server has given itself away. Comes once.
  RangeCheck(const PlaybackState& state, const StreamOpener& opener, std::function<void()> ignored);

  void onLog(const EngineLogLine& line);

private:
  QCoro::Task<> ask(QString place);

  const PlaybackState& _state;
  const StreamOpener& _opener;
  const std::function<void()> _ignored;
  bool _isAsked = false;
  Turn _life;
};
