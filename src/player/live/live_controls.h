#pragma once

#include "base/waiting.h"

#include <QObject>
#include <QPointer>
#include <QtQml/qqmlregistration.h>

class Page;
class Playback;
class PlaybackHandoff;
class PlayerControls;

/// What a channel has in place of a seek bar: how far a paused picture has fallen behind, the way
/// back to live, and the replay of the current programme from its beginning.
class LiveControls : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(bool behind READ isBehind NOTIFY changed)
  Q_PROPERTY(QString badge READ badge NOTIFY changed)
  Q_PROPERTY(bool canStartOver READ canStartOver CONSTANT)

public:
  LiveControls(Playback& playback, PlayerControls& controls, PlaybackHandoff& handoff);
  ~LiveControls() override;

  bool isBehind() const;
  QString badge() const;
  Q_INVOKABLE void backToLive();

  bool canStartOver() const;
  Q_INVOKABLE void startOver();

signals:
  void changed();

private:
  int secondsBehind() const;
  void endLook();

  Playback& _playback;
  PlayerControls& _controls;
  PlaybackHandoff& _handoff;
  SingleFlight<bool> _startingOver;
  Timer _look; ///< runs until the viewer is told of it
  QPointer<Page> _lookToast;
  Turn _life;
};
