#pragma once

#include "playback/opening/stream_opener.h"

/// What is recorded about a playback's opens: diagnostics, the source's health, the recent channels
/// and the live format that a server turned out to need.
class OpenReports {
public:
  /// `reused`: the engine was taken over from the previous playback.
  OpenReports(const PlaybackState& state, const StreamOpener& opener, bool reused);

  void succeeded();
  void gaveUp(bool timeout);
  /// Remembers it when the title that just failed to decode is a 4K film or episode.
  void noteUhdFailure() const;
  bool anySucceeded() const { return _ttffSent; }

private:
  void firstSuccess();
  void fallbackSucceeded() const;
  QCoro::Task<> measureSpeed() const;

  const PlaybackState& _state;
  const StreamOpener& _opener;
  const bool _reused;
  /// Empty when nothing is recorded for a source.
  const QString _sourceId;
  const Millis _startedAt = Clock::steady();
  bool _ttffSent = false;
  Timer _speedTimer;
};
