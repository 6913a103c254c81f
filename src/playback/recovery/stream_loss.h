#pragma once

#include "playback/failure/playback_trouble.h"
#include "playback/recovery/network_wait.h"
#include "playback/recovery/stream_judge.h"
#include "playback/recovery/stream_recovery.h"

/// What follows when a title's stream is lost: its provider has cut it or serves it no more, or the
/// household's network is away. It ends in another open, or on the error screen.
class StreamLoss {
public:
  using Cause = PlaybackTrouble::Cause;
  struct Callbacks {
    /// Ends the stream. The viewer waits for the next.
    std::function<void()> letGo;
    /// Opens it anew: a film where it stood, a channel at the live edge.
    std::function<void()> reopen;
    std::function<void(Cause)> fail;
    /// Whether the provider turns the account away for good.
    std::function<QCoro::Task<bool>()> isLockedOut;
    /// For the error screen, which has a sentence for that.
    std::function<QCoro::Task<>()> learnStanding;
    std::function<void()> changed;
  };

  StreamLoss(const PlaybackState& state, StreamRecovery& recovery, Callbacks callbacks);

  /// For `EngineStream`. What has arrived of a stream that is lost is still played.
  QCoro::Task<std::optional<Millis>> takeUp(StreamReport cut);
  /// Since this was asked last.
  [[nodiscard]] bool wasCut() { return std::exchange(_wasCut, false); }
  /// Another screen, or another stream of ours, has the line.
  bool isLineLost() const { return _isLineLost; }

  /// A channel has ended by itself, and has played what it had.
  QCoro::Task<> channelEnded();
  /// The next reconnect follows, or the error screen when they are used up.
  void reconnectChannel();
  /// A film was cut that the engine can't take up by itself.
  QCoro::Task<> filmCut();
  /// And is refused since.
  QCoro::Task<> filmRefused(int status);
  /// The stream plays: no refusal before it counts any more.
  void opened() { _judge.served(); }
  /// The tries are used up. They don't count where the network itself was away.
  QCoro::Task<> giveUp(Cause cause);

  /// The viewer waits for the picture, or does no more.
  void follow(bool isWaiting) { _absence.follow(isWaiting); }
  bool isNetworkAway() const { return _absence.isNow(); }
  /// The viewer wants the stream, whoever has the line.
  void reset();

private:
  QCoro::Task<> endIfNotice();

  const PlaybackState& _state;
  StreamRecovery& _recovery;
  const Callbacks _callbacks;
  StreamJudge _judge{_state.request.lineClaim(LineUse::Viewer)};
  Turn _question; ///< whether the account is turned away
  std::optional<Millis> _askedAt;
  bool _wasCut = false;
  bool _isLineLost = false;
  NetworkAbsence _absence;
};
