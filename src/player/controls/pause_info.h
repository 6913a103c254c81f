#pragma once

#include "base/clock.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class Playback;
class PlayerControls;

/// The pause screen, which takes the place of the controls when a pause lasts.
class PauseInfo : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(bool shown READ isShown NOTIFY changed)
  /// "42 min left  ·  ends at 20:21"; empty for a channel.
  Q_PROPERTY(QString timeLine READ timeLine NOTIFY changed)

public:
  PauseInfo(Playback& playback, const PlayerControls& controls);

  bool isShown() const;
  QString timeLine() const;

signals:
  void changed();

private:
  void follow();
  void raise();

  Playback& _playback;
  const PlayerControls& _controls;
  bool _raised = false;
  Timer _timer;
};
