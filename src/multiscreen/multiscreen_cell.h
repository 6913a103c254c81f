#pragma once

#include "playback/engine/engine_player.h"
#include "playback/play_request.h"
#include "playback/recovery/stream_judge.h"

/// One place of the multiscreen: a channel in an engine of its own, on a line of its own. A cell
/// that can't play keeps its channel, gives engine and line back, and says why.
class MultiscreenCell : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of the Multiscreen")
  Q_PROPERTY(State state READ state NOTIFY changed)
  /// Null unless it opens or plays.
  Q_PROPERTY(EnginePlayer* engine READ engine NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  /// Why it doesn't play.
  Q_PROPERTY(QString trouble READ trouble NOTIFY changed)

public:
  /// `Unsure`: nobody knows whether the account has another line. Trying might end the other cells.
  enum State { Empty, Opening, Playing, NoLine, Unsure, Failed };
  Q_ENUM(State)

  /// A stream that stands still for so long counts as failed.
  static constexpr Millis patience = 30s;

  MultiscreenCell() = default;
  ~MultiscreenCell() override { release(); }

  /// Shows the channel as opening while its address is looked up; one that plays goes on until
  /// then. The answer tells whether the channel is still wanted.
  std::function<bool()> expect(const MediaItem& channel);
  void open(const PlayRequest& request, bool audio);
  /// The viewer insists: the next `open` asks the provider where nobody knows of another line.
  void letTry() const { ProviderLines::get().letCellTry(_account); }
  /// Gives engine and line back, and keeps the channel.
  void fail(State why);
  void close();
  void setAudio(bool on);

  State state() const { return _state; }
  bool hasFailed() const { return _state >= NoLine; }
  const std::optional<MediaItem>& channel() const { return _channel; }
  EnginePlayer* engine() const { return _engine.get(); }
  QString title() const { return _channel ? _channel->name : QString(); }
  QString trouble() const;

signals:
  void changed();

private:
  void createEngine();
  void loadFailed();
  QCoro::Task<std::optional<Millis>> takeUp(StreamReport cut);
  bool isTryBesideOthers() const;
  void enter(State state);
  void release();

  std::optional<MediaItem> _channel;
  LineAccount _account;
  bool _refused = false;
  std::shared_ptr<EnginePlayer> _engine;
  std::optional<StreamJudge> _judge;
  State _state = Empty;
  Timer _watchdog;
  Turn _expected;
};
