#pragma once

#include "playback/engine/engine_player.h"
#include "trailers/trailer_transport.h"

#include <QtQml/qqmlregistration.h>

/// Plays one trailer at a time, with an engine of its own that exists only meanwhile. Its owner
/// shows `engine` in a `PlaybackVideo`, and stops it when nobody can see that.
class TrailerPlayback : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by the screen that plays")
  Q_PROPERTY(EnginePlayer* engine READ engine NOTIFY engineChanged)
  /// The trailer has begun.
  Q_PROPERTY(bool showing READ isShowing NOTIFY changed)
  Q_PROPERTY(bool failed READ hasFailed NOTIFY changed)
  Q_PROPERTY(bool paused READ isPaused NOTIFY changed)
  Q_PROPERTY(bool muted READ isMuted WRITE setMuted NOTIFY changed)
  /// From 0 to 1.
  Q_PROPERTY(qreal progress READ progress NOTIFY progressChanged)

public:
  enum class Role {
    Feature,  ///< with sound, once; tries every stream, then every stream of a fresh answer
    Backdrop, ///< muted, over and over; tries the best stream only
  };
  /// A stream that hasn't begun by then is given up.
  static constexpr Millis startLimit = 12s;

  explicit TrailerPlayback(Role role, QObject* parent = nullptr);
  ~TrailerPlayback() override;

  void play(const QString& watchAddress, double start = 0);
  void stop();
  Q_INVOKABLE void togglePause();
  void setMuted(bool muted);

  EnginePlayer* engine() const { return _engine.get(); }
  bool isIdle() const { return _state == State::Idle; }
  bool isShowing() const { return _state == State::Showing; }
  bool hasFailed() const { return _state == State::Failed; }
  bool isPaused() const { return isShowing() && !_engine->isPlaying(); }
  bool isMuted() const { return _muted; }
  double position() const { return _engine ? _engine->position() : 0; }
  qreal progress() const;

signals:
  void engineChanged();
  void changed();
  void progressChanged();
  void ended();

private:
  enum class State { Idle, Starting, Showing, Failed };

  QCoro::Task<> findStream(QString watchAddress, double start);
  QCoro::Task<bool> tryStream(TrailerStream stream, double start);
  QCoro::Task<> addSound(TrailerStream stream);
  void makeEngine();
  void release();
  void setState(State state);
  void applyVolume();

  const Role _role;
  State _state = State::Idle;
  bool _muted;
  std::shared_ptr<EnginePlayer> _engine;
  std::optional<TrailerTransport> _transport;
  std::optional<TrailerStream> _silent; ///< what plays, while its sound is left out
  Pending<bool> _begun;
  Turn _turn;
};
