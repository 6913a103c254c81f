#pragma once

#include "base/turn.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class Playback;
struct PlannedRec;

/// The record button of a channel. A recording belongs to the scheduler and outlives the player.
class LiveRecording : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  /// Of this channel, wherever it was started.
  Q_PROPERTY(bool running READ isRunning NOTIFY changed)
  /// "REC · 1h"; empty while nothing is being recorded.
  Q_PROPERTY(QString badge READ badge NOTIFY changed)

public:
  explicit LiveRecording(Playback& playback);

  bool isRunning() const { return plan(); }
  QString badge() const;
  Q_INVOKABLE void toggle();

signals:
  void changed();

private:
  const PlannedRec* plan() const;
  void start(int minutes);

  Playback& _playback;
  Turn _life;
};
