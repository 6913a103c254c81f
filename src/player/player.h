#pragma once

#include "player/controls/player_window.h"
#include "player/controls/sleep_timer.h"
#include "player/player_session.h"

#include <QQmlParserStatus>

/// The controller of the player's page, from its opening until the viewer leaves. Titles come and
/// go inside it, each with a `PlayerSession`; the window, the dark palette and the sleep timer last
/// through all of them.
class Player : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  /// The `PlayRequest` that the page is opened with. Set once, before the view is bound.
  Q_PROPERTY(QVariant request READ request WRITE setRequest NOTIFY sessionChanged)
  /// Never null.
  Q_PROPERTY(PlayerSession* session READ session NOTIFY sessionChanged)
  Q_PROPERTY(PlayerWindow* window READ window CONSTANT)
  /// The page leaves in black, because the light palette returns behind it.
  Q_PROPERTY(bool veiled READ isVeiled NOTIFY closed)

public:
  using QObject::QObject;
  ~Player() override;

  [[nodiscard]] QVariant request() const;
  void setRequest(const QVariant& request);

  /// Closes the page, with the panels that lie over it.
  Q_INVOKABLE void leave();

  /// For the keys that the focused tile has left; false lets one travel on to the navigator.
  Q_INVOKABLE bool handleKey(int key, int modifiers = 0, bool repeat = false);

  Q_INVOKABLE void showAudioMenu();
  Q_INVOKABLE void showSubtitleMenu();
  Q_INVOKABLE void showSettingsMenu();

  PlayerSession* session() const { return _session; }
  PlayerWindow* window() { return &_window; }
  bool isVeiled() const { return _veiled; }

signals:
  void sessionChanged();
  void closed();

private:
  void classBegin() override {}
  void componentComplete() override;
  void start();
  void startSession();
  void replace(const PlayRequest& request);
  void closePanels();
  void close();

  PlayerSession* _session = nullptr;
  Page* _page = nullptr; ///< from `start` to `close`
  PlayerWindow _window;
  SleepTimer _sleepTimer{[this] { leave(); }};
  bool _veiled = false;
};
