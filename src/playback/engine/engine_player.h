#pragma once

#include "base/address.h"
#include "base/waiting.h"
#include "playback/engine/deinterlacing.h"
#include "playback/engine/engine_door.h"
#include "playback/engine/engine_types.h"
#include "playback/engine/piece_watch.h"
#include "playback/engine/sound_return.h"
#include "sources/lines/provider_lines.h"

#include <QHash>
#include <QSize>
#include <QtQml/qqmlregistration.h>

/// Property values as the engine gave them; empty where it gave none.
using EngineReadings = QHash<QString, QString>;

/// One media engine that plays one stream at a time. Interface thread only; no call blocks.
///
/// The signals tell of the latest `open` alone. Each comes when its value differs from the one last
/// told, and once anew after every `open`. Times are seconds. Stop and destroy it through
/// `SafePlayer`; show it with a `PlaybackVideo`, without which no picture starts.
class EnginePlayer : public QObject, public std::enable_shared_from_this<EnginePlayer> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by whoever plays")
  /// What plays has no picture, like a radio station.
  Q_PROPERTY(bool soundOnly READ isSoundOnly NOTIFY soundOnlyChanged)
  Q_PROPERTY(QString subtitleText READ subtitleText NOTIFY subtitleTextChanged)

public:
  static std::shared_ptr<EnginePlayer> create(const EngineOptions& options = {});
  ~EnginePlayer() override;

  /// Replaces what plays, as soon as it has a lease of `ProviderLines`. When holders that don't
  /// give way have all the lines, the load fails and `blockers` names them.
  void open(const EngineStream& stream);
  /// Ends the stream, or the wait for it. Resolved when its connection is closed.
  Pending<> stop();
  void setPaused(bool paused);
  void seek(double position, bool exact = false);
  /// 0 to 200.
  void setVolume(double percent);
  /// A track's id, "auto" or "no".
  void selectTrack(EngineTrack::Type type, const QString& id);

  /// Failures are ignored.
  void set(const QString& name, const QString& value);
  /// Empty when the engine has no value or gives none within 2 s. Safe to await while the engine
  /// goes away.
  QCoro::Task<QString> read(const QString& name);
  QCoro::Task<EngineReadings> readAll(const QStringList& names);
  /// Whether it succeeded.
  Pending<bool> command(const QStringList& arguments);

  /// What plays may be a clip that says that the lines are taken. If so, the open goes on unseen.
  bool mayBeClip() const { return _clipLook.isActive() && isBrief(); }
  /// Not paused.
  bool isPlaying() const { return _told.playing.value_or(false); }
  /// The provider is asked whether the stream has another address than the one that it refused.
  bool isLookingForAddress() const { return _isLookingForAddress; }
  /// Not paused, yet waiting: for the line, the server, a seek or the cache.
  bool isBuffering() const { return _told.buffering.value_or(false); }
  /// At the stream's end, where the last picture stays.
  bool isCompleted() const { return _told.completed.value_or(false); }
  /// No stream is open or on its way.
  bool isIdle() const { return _phase == Phase::Idle; }
  /// The provider gives no more of what comes in pieces.
  bool lacksPieces() const { return _pieces.isRefused(); }
  bool hasPicture() const { return _told.hasPicture.value_or(false); }
  bool isSoundOnly() const { return _told.soundOnly.value_or(false); }
  /// See `EngineStream::begin`. Nothing before it can be sought.
  double begin() const { return _stream.begin; }
  double position() const { return _told.position.value_or(0); }
  double duration() const { return _told.duration.value_or(0); }
  EngineTracks tracks() const { return _told.tracks.value_or(EngineTracks()); }
  /// Without its styling. Picture subtitles have none: the engine draws those itself.
  QString subtitleText() const { return _told.subtitleText.value_or(QString()); }
  QList<LineClaim> blockers() const { return _blockers; }
  /// Of the stream that has ended, or is refused.
  StreamReport report() const;
  /// More pictures are shown than the stream has: two for each that was filmed in fields.
  bool showsFields() const { return _deinterlacing.doublesRate(); }
  QSize videoSize() const { return {_link.observed().width, _link.observed().height}; }

  /// For the video item. Null once released.
  std::shared_ptr<EngineCore> core() const { return _link.core(); }
  /// For `SafePlayer`: lets go of the instance. Resolved when that is destroyed.
  Pending<> release();

signals:
  /// Never before the stream's first picture or sound, and never a made-up zero.
  void positionChanged(double position);
  /// Never for a stream that doesn't tell its length.
  void durationChanged(double duration);
  void playingChanged(bool playing);
  void bufferingChanged(bool buffering);
  void completedChanged(bool completed);
  void tracksChanged(const EngineTracks& tracks);
  void hasPictureChanged(bool hasPicture);
  void soundOnlyChanged(bool soundOnly);
  void subtitleTextChanged(const QString& text);
  /// Lines with the prefix "ffmpeg" can't be told apart: every engine that has a stream gets them.
  void logged(const EngineLogLine& line);
  /// Follows `logged` for errors other than those of ffmpeg, which go on trying by themselves.
  void errorReported(const QString& text);
  /// The stream ended before it played, and its errors have been told.
  void loadFailed();
  /// The wait for the line is over, and the address has been handed to the engine.
  void requestSent();
  /// The stream plays from another address than the one that was refused.
  void moved(const QString& link);
  /// What played was no channel, but a clip that says that the lines are taken. The open goes on,
  /// with another try.
  void refusedByClip();
  /// The provider gives no more of a stream that comes in pieces: see `PieceWatch`.
  void piecesRefused();
  /// It has stopped because somebody of higher precedence needs its line.
  void gaveWay();
  void released();

private:
  /// How far the latest `open` has come. Events of an earlier stream arrive before `Loading`.
  enum class Phase { Idle, Waiting, Sent, Accepted, Loading, Loaded, Running, Failing, Ended };
  struct Told {
    std::optional<bool> playing, buffering, completed, hasPicture, soundOnly;
    std::optional<double> position, duration;
    std::optional<EngineTracks> tracks;
    std::optional<QString> subtitleText;
  };

  explicit EnginePlayer(const EngineOptions& options);
  void begin(const EngineStream& stream);
  QCoro::Task<> openWhenFree();
  void sendHeaders(const Address::Headers& headers);
  void claimLine();
  void giveWay();
  void load();
  void openPastDoor();
  QCoro::Task<QString> leadOn(qint64 from);
  EngineLogLine withoutDoor(EngineLogLine line) const;
  void fail(const QString& error);
  bool isLoaded() const { return _phase == Phase::Loaded || _phase == Phase::Running; }
  /// Should this load fail, it is tried again, and nobody is told.
  bool mayTryAgain() const {
    return mayBeStranger() || _lease.mayHearEcho(_status) || mayHaveMoved();
  }
  /// The provider may serve a program that it knows.
  bool mayBeStranger() const;
  /// Its address is refused, and the provider may give another one.
  bool mayHaveMoved() const;
  void giveUpTry();
  void watchForClip();
  QCoro::Task<> lookForClip();
  bool isBrief() const;
  void endClip();
  void onFileEnded(EngineLink::FileEnd end);
  void onFfmpegLogged(const EngineLogLine& line);
  void onPiecesRefused();
  void noteBroken(qint64 bytes);
  void onLogged(const EngineLogLine& line);
  void onDrained();
  void leaveLine();
  void followOutput();
  void publish();

  EngineLink _link;
  Deinterlacing _deinterlacing{_link};
  SoundReturn _soundReturn{_link};
  EngineDoor _door{[this](qint64 from) { return leadOn(from); }};
  /// What the engine opens in place of the stream's address.
  QString _doorAddress;
  /// What is open is a list that has to be read at its own address.
  bool _isPastDoor = false;
  /// The engine is to connect no more.
  bool _isLetGo = false;
  EngineStream _stream;
  QString _address; ///< that is open
  Address::Headers _headers;
  QByteArray _name; ///< of the program, as it was asked for; empty where the address names one
  Phase _phase = Phase::Idle;
  Told _told;
  Turn _opening;
  LineLease _lease;
  QList<LineClaim> _blockers;
  /// With which the provider has refused the latest request; 0 without one.
  int _status = 0;
  bool _isLookingForAddress = false;
  Millis _sentAt{};
  /// When what came last began: the stream, a seek in it, or what took it up.
  Millis _connectedAt{};
  /// It broke off, though the engine may still play.
  std::optional<StreamReport> _broken;
  PieceWatch _pieces;
  /// Runs while what plays may be a clip in place of the channel.
  Timer _clipLook;
  bool _fileActive = false;
  int _outputsSeen = 0;
  bool _drawsSubtitles = false;
  /// Set from a `stop` until the connection is closed.
  std::optional<Pending<>> _stopping;
  /// The engine has taken that stop: the next end of a file is the one it waits for.
  bool _stopAccepted = false;
  std::optional<Pending<>> _destroyed;
};
