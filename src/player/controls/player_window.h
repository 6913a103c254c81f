#pragma once

#include "base/turn.h"

#include <QCoroTask>
#include <QObject>
#include <QPointer>
#include <QRect>
#include <QWindow>
#include <QtQml/qqmlregistration.h>
#include <optional>

/// The player's hold on the program's window: full screen, and the small window that stays on top
/// in a corner of the desktop. Both last through zaps and end with the player.
class PlayerWindow : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(bool fullscreen READ fullscreen NOTIFY changed)
  Q_PROPERTY(bool miniMode READ miniMode NOTIFY changed)

public:
  void attach(QWindow* window);

  bool fullscreen() const;
  bool miniMode() const { return _beforeMini.has_value(); }

  Q_INVOKABLE void toggleFullscreen();
  Q_INVOKABLE void toggleMini();

  /// Undoes what the player did to the window. A window that was full screen before stays so.
  void restore();

signals:
  void changed();

private:
  struct Placement {
    QRect bounds;
    QSize minimumSize;
    bool maximized = false;
  };

  void setFullscreen(bool on);
  QCoro::Task<> enterMini();
  void exitMini();

  QPointer<QWindow> _window;
  bool _enteredFullscreen = false;
  std::optional<Placement> _beforeMini;
  Turn _shrinking;
};
