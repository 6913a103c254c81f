#pragma once

#include "playback/failure/playback_trouble.h"
#include "playback/health/audio_fallback.h"
#include "playback/health/health_probe.h"
#include "playback/health/playback_stats.h"
#include "playback/health/video_health.h"
#include "playback/pace/live_run_up.h"
#include "playback/pace/pace_meter.h"
#include "playback/pace/smart_start.h"
#include "playback/pace/steady_wait.h"
#include "playback/recovery/notice_check.h"
#include "playback/recovery/stall_watch.h"
#include "playback/recovery/stream_loss.h"
#include "playback/recovery/title_end.h"
#include "playback/screen/playback_visibility.h"
#include "playback/state/behind_live.h"
#include "playback/state/playback_volume.h"
#include "playback/state/replay_end.h"
#include "playback/state/resume_point.h"
#include "playback/state/watch_progress.h"
#include "sources/m3u_addresses.h"
#include "store/playback_presence.h"
#include "store/title_in_use.h"

/// One title in the full player, from its first open to its close. This is the spine: it keeps the
/// state, hands the engine's events to one object per concern, and takes the viewer's intents.
///
///     Playback playback(request);      // takes over a parked engine, or makes one
///     playback.visibility().watch(page);
///     … connect …
///     playback.start();
///
/// Times are seconds. A slot may `close` it, but must not delete it.
class Playback : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by the player screen")
  Q_PROPERTY(EnginePlayer* engine READ engine CONSTANT)
  Q_PROPERTY(PlaybackTrouble* trouble READ trouble CONSTANT)
  Q_PROPERTY(SteadyWait* steadyWait READ steadyWait CONSTANT)
  Q_PROPERTY(bool isLive READ isLive CONSTANT)
  Q_PROPERTY(double position READ position NOTIFY positionChanged)
  Q_PROPERTY(int second READ second NOTIFY secondChanged)
  Q_PROPERTY(double duration READ duration NOTIFY changed)
  Q_PROPERTY(bool playing READ isPlaying NOTIFY changed)
  Q_PROPERTY(bool wantPlaying READ wantsPlaying NOTIFY changed)
  Q_PROPERTY(bool transportPlaying READ isTransportPlaying NOTIFY changed)
  Q_PROPERTY(bool buffering READ isBuffering NOTIFY changed)
  Q_PROPERTY(bool reconnecting READ isReconnecting NOTIFY changed)
  Q_PROPERTY(bool openedOnce READ wasOpenedOnce NOTIFY changed)
  Q_PROPERTY(bool pictureStarted READ hasPictureStarted NOTIFY changed)
  Q_PROPERTY(bool failed READ hasFailed NOTIFY changed)
  Q_PROPERTY(bool externalAvailable READ isExternalAvailable NOTIFY changed)
  Q_PROPERTY(double volume READ volume WRITE setVolume NOTIFY changed)
  Q_PROPERTY(double bufferProgress READ bufferProgress NOTIFY changed)
  Q_PROPERTY(QString waitReason READ waitReason NOTIFY changed)
  Q_PROPERTY(QString connectionsFullText READ connectionsFullText NOTIFY changed)
  Q_PROPERTY(bool slowNoticeShown READ isSlowNoticeShown NOTIFY changed)
  Q_PROPERTY(bool networkAway READ isNetworkAway NOTIFY changed)
  Q_PROPERTY(QString slowNoticeRates READ slowNoticeRates NOTIFY changed)
  Q_PROPERTY(QStringList statsLines READ statsLines NOTIFY changed)

public:
  explicit Playback(const PlayRequest& request, QObject* parent = nullptr);
  /// Closes.
  ~Playback() override;

  // Life.

  void start();
  /// Saves the progress and lets go of the engine. Only the first call counts.
  void close();
  /// Silences and stops for a playback that will replace this one. Resolved when the provider's
  /// connection is closed; `close` or `recoverCancelledReplacement` follows.
  Pending<> stopForReplacement();
  void recoverCancelledReplacement();
  /// Has `close` park the engine for the playback of this item, unless the viewer has changed its
  /// speed, delays or decoding.
  void parkFor(const QString& itemId) { _parkFor = itemId; }
  /// In a watch party the engine is never parked, and a slow line is not waited out.
  void setInParty(bool inParty) { _state.inParty = inParty; }
  /// The progress has been dealt with: `close` leaves it alone.
  void skipExitSave() { _skipExitSave = true; }
  /// See `WatchProgress`.
  void countEpisode() { _progress.countEpisode(); }

  // Intents.

  /// `reason` is for the journal.
  Q_INVOKABLE void setPlaying(bool play, const QString& reason = QStringLiteral("user"));
  Q_INVOKABLE void togglePlay();
  /// `reason` tells the listeners of `sought` whose seek it is: "user", "party", "skip" …
  Q_INVOKABLE void seekTo(double position, bool exact = false,
                          const QString& reason = QStringLiteral("user"));
  /// The viewer is picking a place to seek to.
  void setSeekPending(bool pending) { _pictureCheck.setSeekPending(pending); }
  /// Whoever skips the credits has watched the title, unless they go back before that place.
  void skipCredits() { _state.creditsSkippedAt = _state.position; }
  /// Opens the stream anew: a film where it stood, a channel at the live edge.
  Q_INVOKABLE void retry();
  /// 0 to 200.
  void setVolume(double percent);
  Q_INVOKABLE void hideSlowNotice() { _stalls.hideSlowNotice(); }
  /// Hands the stream to VLC; `handedOver` follows, or a notice and a retry.
  Q_INVOKABLE void openExternal();

  // Concerns.

  const PlayRequest& request() const { return _state.request; }
  EnginePlayer* engine() const { return _state.engine.get(); }
  PlaybackVisibility& visibility() { return _visibility; }
  /// Speed, delays, decoding, pass-through, normalisation, time shift.
  EngineTuning& tuning() { return _tuning; }
  PlaybackStats& stats() { return _stats; }
  PlaybackTrouble* trouble() { return &_trouble; }
  SteadyWait* steadyWait() { return &_steadyWait; }

  // State.

  bool isLive() const { return _state.isLive(); }
  /// Started, visible and not leaving. Otherwise intents do nothing.
  bool isAccepted() const { return _state.accepted; }
  double position() const { return _state.position; }
  int second() const { return _state.second(); }
  int watchedSecond() const { return _state.watchedSecond(); }
  /// 0 while unknown, and for a live channel.
  double duration() const { return _state.duration; }
  bool isPlaying() const { return _state.playing; }
  bool wantsPlaying() const { return _state.wantPlaying; }
  /// What the play button shows: playing, or on the way to it.
  bool isTransportPlaying() const;
  /// The viewer waits for the picture.
  bool isBuffering() const;
  /// That wait is for a reconnect.
  bool isReconnecting() const { return _automatic || _recovery.isReconnectPending(); }
  bool isOpened() const { return _state.opened; }
  /// Since the start, or since the playback came back from hiding.
  bool wasOpenedOnce() const { return _openedOnce; }
  bool hasPictureStarted() const { return _reports.anySucceeded(); }
  /// The error screen is up, until a retry.
  bool hasFailed() const { return _state.failed; }
  bool isExternalAvailable() const;
  double volume() const { return _volume.percent(); }
  /// What the viewer's pauses have left between the picture and the broadcast.
  Millis behindLive() const { return _behindLive.span(); }
  /// A replay has ended where its channel is now.
  bool hasCaughtUp() const { return _replayEnd.hasCaughtUp(); }
  /// How much of what a buffering film waits for is there, 0 to 1; -1 when that is not known.
  double bufferProgress() const;
  /// Why the viewer waits, where it may take long; else empty.
  QString waitReason() const;
  const Pace& pace() const { return _pauseWait.pace(); }
  bool usesRelay() const { return _opener.usesRelay(); }
  /// The banner of an account that is already full; empty while it is not to be shown.
  QString connectionsFullText() const;
  bool isSlowNoticeShown() const {
    return _stalls.slowNoticeShown() && !_state.failed && !isNetworkAway();
  }
  /// The viewer waits because the household's own network is away. Playback goes on once it is
  /// back.
  bool isNetworkAway() const { return _loss.isNetworkAway() && isBuffering(); }
  /// The notice's second line; empty unless less arrives than the video needs.
  QString slowNoticeRates() const;
  /// Empty while the overlay is off.
  QStringList statsLines() const { return _stats.lines(); }

signals:
  /// Any state but the position.
  void changed();
  void positionChanged();
  void secondChanged();
  /// An address is about to be opened: its tracks and chapters are new.
  void candidateOpening();
  void openSucceeded();
  void playingChanged(bool playing);
  /// From `setPlaying`.
  void intentChanged(bool play, const QString& reason);
  /// From `seekTo`; with the reason "resume" when playback is sent to its saved place.
  void sought(double position, const QString& reason);
  void progressSaved(int second);
  /// The engine holds the rest of the title, and needs the network no more. It may come repeatedly.
  void fullySaved();
  /// A film or an episode has played to its true end.
  void finished();
  /// The error screen has come up.
  void failureShown();
  /// Hidden, or stopped for a replacement or for VLC: pending work of the screen should end.
  void suspended();
  /// Accepted again.
  void restored();
  /// VLC plays now: close the player.
  void handedOver();
  /// A sentence for a toast.
  void notice(const QString& text);

private:
  Playback(const PlayRequest& request, std::shared_ptr<EnginePlayer> carried, QObject* parent);

  void connectEngine();
  void onLog(const EngineLogLine& line);
  void onPosition(double position);
  void onDuration(double duration);
  void onPicture(bool hasPicture);
  void onPlaying(bool playing);
  void onBuffering(bool buffering);
  void onCompleted(bool completed);
  void onVisibilityChanged(bool visible);

  std::optional<double> beginAttempt();
  void succeed();
  void forgetClip();
  QCoro::Task<> endIfLockedOut();
  QCoro::Task<> lookForNotice(double seconds);
  void returnToPlace();
  void openFailed(bool timeout);
  void waitWithoutStream();
  void onPiecesRefused();
  void reopen(bool automatic, std::optional<double> position);
  void fail(PlaybackTrouble::Cause cause);
  QCoro::Task<bool> isLockedOut();
  QCoro::Task<> playOnceListed();
  void follow(const M3uAddresses::Moved& today);
  void onSeekRefused();
  QCoro::Task<> noteSeam();
  QCoro::Task<> endStream(bool isTrueEnd);
  QCoro::Task<> askOn();
  void endTitle();
  void endTooEarly();
  void endAttempt();
  void cancelWork();
  Pending<> suspend();
  void restore();
  void openAt(double position);
  QCoro::Task<> handOver();

  const bool _carried;
  PlaybackState _state;
  PlaybackVisibility _visibility;
  EngineTuning _tuning;
  PlaybackVolume _volume;
  PauseWait _pauseWait;
  ResumePoint _resume;
  WatchProgress _progress;
  StreamOpener _opener;
  TitleEnd _end;
  OpenReports _reports;
  PlaybackTrouble _trouble;
  StreamRecovery _recovery;
  StreamLoss _loss;
  NoticeCheck _notice{_state, [this] { return isLockedOut(); }};
  StallWatch _stalls;
  PictureCheck _pictureCheck;
  AudioFallback _audioFallback;
  HealthProbe _healthProbe;
  PlaybackStats _stats;
  BehindLive _behindLive;
  ReplayEnd _replayEnd{_state};
  DiskCacheGuard _diskGuard{_state, [this] { emit fullySaved(); }};
  PaceMeter _paceMeter{_state, _opener, _diskGuard, _pauseWait, [this] { emit fullySaved(); }};
  SmartStart _smartStart{_state, _opener, _pauseWait};
  SteadyWait _steadyWait{_state, _diskGuard, _pauseWait};
  LiveRunUp _runUp{_state, _pauseWait, [this] { reopen(true, std::nullopt); }};

  enum class Life { Made, Started, Leaving, Closed };
  Life _life = Life::Made;
  Turn _alive;
  TitleInUse _inUse;
  /// Until the rest of the title is here.
  std::optional<NetworkInUse> _network;
  /// The attempt's last different lines of the engine. One that repeats them isn't written again.
  QStringList _lastLogged;
  /// Where the latest attempt began, and how long the title was before.
  std::optional<double> _startedAt;
  double _durationBefore = 0;
  /// Where the viewer has sent the stream that plays.
  std::optional<double> _sought;
  bool _openedOnce = false;
  /// The last reopen was a recovery's, and has not played yet.
  bool _automatic = false;
  bool _finished = false;
  bool _skipExitSave = false;
  QString _parkFor;
  std::function<void()> _unregisterShutdown;
};
