#pragma once

#include "base/clock.h"

#include <QObject>
#include <QPointer>
#include <QtQml/qqmlregistration.h>

class Page;
class Playback;

/// When the on-screen controls show: after any input, for four seconds, and for as long as a panel
/// lies over them or the mouse holds one of them. Never on the error screen, under a card or during
/// a steady wait.
class PlayerControls : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(bool visible READ isVisible NOTIFY visibleChanged)

public:
  /// The buttons, and above them the seek bar or the way back to live.
  enum class Row { Buttons, Upper };

  explicit PlayerControls(Playback& playback);

  /// Starts the first four seconds.
  void watch(Page& page);

  Q_INVOKABLE void wake();
  void focus(Row row);
  Q_INVOKABLE void focusButtons() { focus(Row::Buttons); }
  /// A card lies over the picture.
  void setCovered(bool covered);
  Q_INVOKABLE void setHeld(bool held);
  /// The view tells where the focus is.
  Q_INVOKABLE void setUpperRowFocused(bool focused) { _upperRowFocused = focused; }

  bool isVisible() const { return _visible; }
  bool isUpperRowFocused() const { return _visible && _upperRowFocused; }

signals:
  void visibleChanged();
  void woken();
  void buttonsWanted();
  void upperRowWanted();

private:
  void scheduleHide();
  void setVisible(bool visible);

  Playback& _playback;
  QPointer<Page> _page;
  bool _visible = true;
  bool _upperRowFocused = false;
  bool _covered = false;
  bool _held = false;
  Timer _hideTimer;
};
