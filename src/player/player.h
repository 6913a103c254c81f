#pragma once

#include "player/controls/player_window.h"
#include "player/controls/sleep_timer.h"
#include "player/player_session.h"

/// The controller of the player's page, from its opening until the viewer leaves. Titles come and
/// go inside it, each with a `PlayerSession`; the window, the dark palette and the sleep timer last
/// through all of them.
class Player : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by openPlayer")
  /// Never null.
  Q_PROPERTY(PlayerSession* session READ session NOTIFY sessionChanged)
  Q_PROPERTY(PlayerWindow* window READ window CONSTANT)
  /// The page leaves in black, because the light palette returns behind it.
  Q_PROPERTY(bool veiled READ isVeiled NOTIFY closed)

public:
  explicit Player(const PlayRequest& request);
  ~Player() override;

  /// Begins to play. From here on the page owns this object.
  void start(Page& page);
  /// Closes the page, with the panels that lie over it.
  Q_INVOKABLE void leave();

  /// For the keys that the focused tile has left; false lets one travel on to the navigator.
  Q_INVOKABLE bool handleKey(int key, int modifiers = 0, bool repeat = false);

  Q_INVOKABLE void showAudioMenu();
  Q_INVOKABLE void showSubtitleMenu();
  Q_INVOKABLE void showSettingsMenu();

  [[nodiscard]] PlayerSession* session() const { return _session; }
  PlayerWindow* window() { return &_window; }
  [[nodiscard]] bool isVeiled() const { return _veiled; }

signals:
  void sessionChanged();
  void closed();

private:
  void startSession();
  void replace(const PlayRequest& request);
  void closePanels();
  void close();

  PlayerSession* _session;
  Page* _page = nullptr; ///< from `start` to `close`
  PlayerWindow _window;
  SleepTimer _sleepTimer{[this] { leave(); }};
  bool _veiled = false;
};
