#pragma once

#include "base/waiting.h"
#include "player/ending/next_episode.h"
#include "player/ending/still_watching.h"

#include <QObject>

class Playback;
class PlaybackHandoff;

/// What the end of a title brings. The next episode is looked up well before, once, and becomes the
/// series' offer under "continue watching"; a title that was watched through counts for the rank.
class PlaybackEnding : public QObject {
public:
  PlaybackEnding(Playback& playback, PlaybackHandoff& handoff);

  /// A failed look-up gives an empty outlook, and is tried again by the next call.
  QCoro::Task<SeriesOutlook> resolveNext();
  /// None until a look-up has found it.
  std::optional<NextEpisode> knownNext() const { return _outlook ? _outlook->next : std::nullopt; }
  /// Replaces the title by its next episode, or says that this can't be had.
  void playNext(bool byUser);

  /// Replaces a replay by its channel; false when that has no address now.
  QCoro::Task<bool> goOnLive();

  /// Replaces the title by an earlier one, and forgets those that played since.
  QCoro::Task<> goBack(PlayRequest earlier, StillWatching::Titles slept);
  /// The playback has closed.
  void closed();

private:
  bool isPast(double share, int second) const;
  QCoro::Task<SeriesOutlook> lookUp();
  QCoro::Task<> recordUpNext();
  QCoro::Task<std::optional<PlayRequest>> nextRequest(bool byUser);
  void noteFinished();

  Playback& _playback;
  PlaybackHandoff& _handoff;
  std::optional<SeriesOutlook> _outlook;
  SingleFlight<SeriesOutlook> _lookup;
  SingleFlight<bool> _playingNext;
  bool _lookupStarted = false;
  bool _upNextRecorded = false;
  bool _finishNoted = false;
  Turn _open;
};
