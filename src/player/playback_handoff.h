#pragma once

#include "base/waiting.h"
#include "playback/play_request.h"

/// The one path by which a title gives way to another: zap, start over, next episode, rescue.
/// What plays is stopped only once the new address is known, and the latest wish wins.
class PlaybackHandoff {
public:
  struct Steps {
    std::function<bool()> stillWanted;
    /// Resolved when the provider's connection is closed.
    std::function<Pending<>()> stop;
    std::function<void(const PlayRequest&)> replace;
    /// After a `stop` that no `replace` followed.
    std::function<void()> recover;
  };
  /// Finds what is to be played; none when there is nothing.
  using Resolver = std::function<QCoro::Task<std::optional<PlayRequest>>()>;

  explicit PlaybackHandoff(Steps steps) : _steps(std::move(steps)) {}

  /// Stops what plays before it is known what follows, which needs its line. The next run begins
  /// from there; if none comes after all, `comeBack`.
  void leaveEarly();
  void comeBack();
  bool hasLeft() const { return _hasLeft; }

  /// Whether the title was replaced. The owner may be gone by the time of the answer.
  QCoro::Task<bool> run(Resolver resolve);
  /// A run that still looks for its address gives up. One that is stopping is never abandoned.
  void cancel();
  /// No run goes on or starts any more.
  void dispose();

  /// A run is between its stop and its end; no other starts meanwhile.
  bool isBusy() const { return _busy; }

private:
  const Steps _steps;
  Turn _turn;
  bool _busy = false;
  bool _hasLeft = false;
  bool _disposed = false;
};
