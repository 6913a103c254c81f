#pragma once

#include "base/json.h"
#include "playback/state/playback_state.h"

/// Has the engine keep what it reads of a film, or of a channel with time shift, on the disk, and
/// ends that at a budget or when the disk is full. The engine then goes on in memory.
class DiskCacheGuard {
public:
  /// `onFullySaved`: the title needs the network no more.
  DiskCacheGuard(const PlaybackState& state, std::function<void()> onFullySaved)
      : _state(state), _onFullySaved(std::move(onFullySaved)) {}

  /// Before every open, with the provider's address.
  void start(const QString& url, bool timeshift);
  void stop();
  /// A seek may lead out of what was saved.
  void rearm();
  void onLog(const EngineLogLine& line);
  /// The engine gets over such an error by itself.
  static bool concernsDisk(const QString& error);

  /// In bytes; none until the engine was seen to use the disk.
  std::optional<qint64> budget() const { return _round.budget; }
  bool isWriting() const { return _round.budget && !_round.capped; }

private:
  /// The watch over one open.
  struct Round {
    Millis began = Clock::steady();
    std::optional<qint64> budget;
    int unreadable = 0;
    bool capped = false;
    bool full = false;
    bool slowReported = false;
  };

  void checkIn(Millis span);
  QCoro::Task<> check();
  QCoro::Task<> settleBudget();
  void judge(const Json& cache, qint64 written);
  void cap();
  void report(const Json& facts) const;

  const PlaybackState& _state;
  const std::function<void()> _onFullySaved;
  Round _round;
  bool _madeRoom = false;
  Turn _checks;
  Timer _timer;
};
