#pragma once

#include "base/clock.h"
#include "player/controls/seek_preview.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>
#include <array>

class Playback;
class PlayerControls;

/// Moves through a film by keys and by the mouse, and tells the seek bar what to show. The times
/// follow a seek before it is made.
class Seeking : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  /// Seconds per press of Left or Right.
  Q_PROPERTY(int step READ step NOTIFY stepChanged)
  /// How far the current run of presses has moved; 0 hides the badge.
  Q_PROPERTY(int badge READ badge NOTIFY changed)
  /// A place is chosen, and not yet sought.
  Q_PROPERTY(bool previewing READ isPreviewing NOTIFY changed)
  Q_PROPERTY(double fraction READ fraction NOTIFY changed)
  Q_PROPERTY(QString elapsed READ elapsed NOTIFY changed)
  /// "1:52:08  ·  ends 22:47"
  Q_PROPERTY(QString durationLabel READ durationLabel NOTIFY changed)

public:
  Seeking(Playback& playback, PlayerControls& controls);

  [[nodiscard]] static int step();
  void setStep(int seconds);

  /// One press. The stream is asked once, when the presses have ended.
  Q_INVOKABLE void seek(int seconds, bool repeat = false);
  /// Without `commit` it only shows the place, as during a drag.
  Q_INVOKABLE void seekToFraction(double fraction, bool commit = true);
  /// Drops what has not been sought yet.
  Q_INVOKABLE void abandon();

  int badge() const { return _badge; }
  bool isPreviewing() const { return _preview.target() || _scrubPosition; }
  double fraction() const;
  QString elapsed() const;
  QString durationLabel() const;

signals:
  void changed();
  void stepChanged();

private:
  int displayPosition() const;
  /// Where playback was sent, for as long as it may not have got there.
  std::optional<int> aim() const;
  int duration() const;
  void commitSeek();
  void publish();

  Playback& _playback;
  PlayerControls& _controls;
  SeekPreview _preview;
  std::optional<int> _scrubPosition;
  int _aim = 0;
  std::optional<Millis> _aimedAt;
  int _badge = 0;
  Timer _commitTimer;
  Timer _badgeTimer;
};
