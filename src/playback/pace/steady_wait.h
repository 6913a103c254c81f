#pragma once

#include "playback/ahead/disk_cache_guard.h"
#include "playback/recovery/pause_wait.h"

#include <deque>

/// How fast a waiting engine's cache grows, over the last twenty seconds.
class CacheGrowth {
public:
  void add(Millis at, double cached);
  void clear() { _samples.clear(); }
  /// Seconds of media per second; none before five seconds have been seen.
  std::optional<double> perSecond() const;

private:
  struct Sample {
    Millis at;
    double cached;
  };
  std::deque<Sample> _samples;
};

/// Turns the stall of a film whose source is too slow into one longer, announced wait, after which
/// the rest can play through.
class SteadyWait : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a Playback")
  Q_PROPERTY(bool active READ isActive NOTIFY activeChanged)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(double progress READ progress NOTIFY changed)

public:
  struct Situation {
    double cached = 0;
    double growth = 0;
    double remaining = 0;
    double room = 0;   ///< the seconds of media that the cache can hold; 0 when unknown
    double waited = 0; ///< since the last wait began
  };
  /// The seconds to gather: what the rest needs, but no more than two minutes of waiting bring.
  static double leadFor(const Situation& now);

  SteadyWait(const PlaybackState& state, const DiskCacheGuard& disk, PauseWait& pauseWait)
      : _state(state), _disk(disk), _pauseWait(pauseWait) {}

  /// Once a second while a film buffers.
  QCoro::Task<> feed(double cached);
  /// Also forgets what it has seen of this buffering. `outcome` is for the diagnostics.
  void end(const char* outcome);
  /// Plays what is there, and never waits again in this playback.
  Q_INVOKABLE void playNow();

  bool isActive() const { return _pauseWait.isSteady(); }
  /// The countdown.
  QString title() const;
  double progress() const { return _lead > 0 ? std::min(_cached / _lead, 1.0) : 0; }

signals:
  void activeChanged();
  void changed();

private:
  bool isEligible() const;
  double room(double fileSize) const;
  std::optional<double> eta() const;

  const PlaybackState& _state;
  const DiskCacheGuard& _disk;
  PauseWait& _pauseWait;
  CacheGrowth _growth;
  double _cached = 0;
  double _lead = 0;
  std::optional<Millis> _since;
  bool _declined = false;
  Turn _buffering;
};
