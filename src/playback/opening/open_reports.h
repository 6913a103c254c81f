#pragma once

#include "playback/opening/stream_opener.h"
#include "playback/recovery/stall_watch.h"

/// What is recorded about a playback: diagnostics, the source's health, the recent channels and the
/// live format that a server turned out to need.
class OpenReports {
public:
  /// `reused`: the engine was taken over from the previous playback.
  OpenReports(const PlaybackState& state, const StreamOpener& opener, bool reused);

  void began();
  void closed() { _popScreen(); }
  void reopens() const;
  void interrupted(bool inForeground) const;
  void ended(const StallWatch::Measurements& measured) const;
  void endedTooEarly(const StallWatch::Measurements& measured) const;
  /// `ok`: another player has opened the stream.
  void handedOver(bool ok) const;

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
  std::function<void()> _popScreen;
};
