#pragma once

#include "base/waiting.h"
#include "media/media_item.h"

#include <QVariantList>
#include <QtQml/qqmlregistration.h>

class Playback;
class PlaybackHandoff;
class PlayerControls;

/// Changes the channel without leaving the player: by steps through the zap list, by a typed
/// position in it, or from the strip of the channels that follow. A later press always wins.
class Zapping : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  /// The name of the channel that the steps have reached; empty between zaps.
  Q_PROPERTY(QString label READ label NOTIFY changed)
  Q_PROPERTY(QString number READ number NOTIFY changed)
  /// The name of the channel with that number; empty when there is none.
  Q_PROPERTY(QString numberName READ numberName NOTIFY changed)
  Q_PROPERTY(bool miniGuideOpen READ isMiniGuideOpen NOTIFY miniGuideChanged)

public:
  Zapping(Playback& playback, PlayerControls& controls, PlaybackHandoff& handoff);

  /// Loads the channel's neighbours, unless the player was opened with a list.
  void start();

  /// A channel plays, and there is another to go to.
  bool canZap() const;

  /// Shows the channel so many places on, and goes there unless another step follows.
  void step(int steps);
  /// Down goes to the next channel. A touchpad's small deltas add up to a notch.
  Q_INVOKABLE void turnWheel(int angleDelta);
  QString label() const { return _label; }
  /// By steps or by its number.
  bool isChoosing() const { return !_label.isEmpty() || isTyping(); }

  /// "0" alone is the channel that was watched before.
  void typeDigit(int digit);
  void commitNumber();
  bool isTyping() const { return !_number.isEmpty(); }
  QString number() const { return _number; }
  QString numberName() const;

  bool isMiniGuideOpen() const { return _miniGuideOpen; }
  void setMiniGuideOpen(bool open);
  /// The six channels after the playing one: {position, name, cover}.
  Q_INVOKABLE QVariantList following() const;
  Q_INVOKABLE void zapTo(int position);

signals:
  void changed();
  void miniGuideChanged();

private:
  bool takesPresses() const;
  std::optional<int> positionOf(const QString& channelId) const;
  std::optional<int> numberTarget() const;
  const QString& playingId() const;
  QCoro::Task<> loadChannels();
  QCoro::Task<> stepOnceLoaded(int steps);
  QCoro::Task<> zap(MediaItem channel);
  void forgetPresses();
  void rest();

  Playback& _playback;
  PlayerControls& _controls;
  PlaybackHandoff& _handoff;
  QList<MediaItem> _channels;
  SingleFlight<> _loading;
  int _pendingSteps = 0; ///< pressed while the list was loading
  std::optional<int> _stepped;
  QString _label;
  QString _number;
  int _wheelAngle = 0;
  bool _miniGuideOpen = false;
  Timer _commitTimer;
  Turn _press;
  Turn _life;
};
