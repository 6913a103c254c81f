#pragma once

#include "playback/opening/stream_opener.h"

/// Finds out servers that announce ranges and then answer each with the whole file. The engine
/// takes that for a broken network, and asks for the same place for minutes.
class RangeCheck {
public:
  /// `ignored`: the server has given itself away. Comes once.
  RangeCheck(const PlaybackState& state, const StreamOpener& opener, std::function<void()> ignored);

  /// The engine is about to connect again from that byte on, and waits for this.
  QCoro::Task<> look(qint64 from);

private:
  const PlaybackState& _state;
  const StreamOpener& _opener;
  const std::function<void()> _ignored;
  qint64 _place = 0;
  int _timesHere = 0;
  bool _isKnown = false;
  Turn _life;
};
