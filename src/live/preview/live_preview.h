#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "media/media_item.h"
#include "playback/engine/engine_player.h"
#include "playback/recovery/stream_judge.h"
#include "store/source.h"

#include <QSet>

/// Plays the focused channel in a small engine of its own, once the focus rests. The engine is kept
/// for a while after a stop, and given up whenever the screen or the provider's line is needed.
class LivePreview : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of LiveTv")
  /// Null while there is none.
  Q_PROPERTY(EnginePlayer* engine READ engine NOTIFY changed)
  /// The engine's picture is that of the focused channel.
  Q_PROPERTY(bool showsVideo READ showsVideo NOTIFY changed)
  /// The focused channel is seen or, from a radio station, heard.
  Q_PROPERTY(bool playing READ isPlaying NOTIFY changed)
  /// The focused channel gave no stream, or another screen has the line.
  Q_PROPERTY(bool failed READ hasFailed NOTIFY changed)
  Q_PROPERTY(bool muted READ isMuted WRITE setMuted NOTIFY changed)

public:
  /// Why no preview may play. Several can hold at once.
  enum class Obstacle { Hidden, FullPlayer, NoRoom, Guide, Comfort };

  static constexpr Millis keptAfterStop = 25s;

  explicit LivePreview(const Source& source);
  ~LivePreview() override;

  /// The focus has come to this channel; none stops the preview.
  void follow(const std::optional<MediaItem>& channel);
  /// When the last one is out of the way, the focused channel starts again.
  void setObstacle(Obstacle obstacle, bool holds);
  /// Sets `FullPlayer`, and ends when line and decoder are free, or after 1.5 s.
  QCoro::Task<> makeRoom();

  EnginePlayer* engine() const { return _engine.get(); }
  bool showsVideo() const { return isLoaded() && _engine->hasPicture(); }
  bool isPlaying() const { return isLoaded() && (_engine->hasPicture() || _engine->isSoundOnly()); }
  bool hasFailed() const { return _failed; }
  bool isMuted() const { return _muted; }
  void setMuted(bool muted);

signals:
  void changed();

private:
  bool isLoaded() const { return _channel && _loadedId == _channel->id; }
  void startAfter(Millis wait);
  QCoro::Task<> start(MediaItem channel);
  void createEngine();
  void applyMute();
  QCoro::Task<std::optional<Millis>> leave(StreamReport cut);
  void restFor(Millis span);
  void fail(const QString& why);
  void stop();
  void release(const QString& reason);

  const Source& _source;
  std::optional<MediaItem> _channel;
  QSet<Obstacle> _obstacles;
  std::shared_ptr<EnginePlayer> _engine;
  /// Of all previews: none may cut again who has taken his line back from the last.
  StreamJudge _judge;
  std::optional<QString> _loadedId;
  Millis _restsUntil{};
  bool _failed = false;
  bool _muted = false;
  Timer _startTimer;
  Timer _idleTimer;
  Turn _start;
};
