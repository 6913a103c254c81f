#pragma once

#include <QPointer>
#include <QQuickWindow>
#include <QStringList>

#include "base/clock.h"

class FocusTile;

/// A person in front of a window: presses keys by name and tells what is to be seen.
///
/// Keys are separated by blanks: `Up Down Left Right OK Back Menu Red Green Yellow Blue`, and all
/// that `QKeySequence` knows (`7`, `F1`, `Ctrl+F`, `PgDown`). `Down*5` presses five times,
/// `hold:OK` holds a key until a quick menu would open. After each key the window has drawn.
class Remote {
public:
  explicit Remote(QQuickWindow* window) : _window(window) {}

  /// Gives the tile that has the focus in the end.
  QString press(const QString& keys);
  /// Gives the tile that has the focus after each key: "User > Save > Yes".
  QString walk(const QString& keys);

  /// Holds a key for `span` of `Clock`'s time, which it moves, with a repeat every 50 ms.
  void hold(const QString& key, Millis span = 600ms);
  /// The single events of a key, with no time passing and no frame drawn.
  void keyDown(const QString& key);
  void keyRepeat(const QString& key);
  void keyUp(const QString& key);

  /// Types into the field that is being edited.
  void type(const QString& text);
  /// Edits the focused text field: OK, the text in place of what was there, Enter.
  void fill(const QString& text);

  /// Goes by arrow keys to the tile of that name on the top page; false if they don't lead there.
  [[nodiscard]] bool goTo(const QString& name);
  /// Goes there and presses OK.
  [[nodiscard]] bool choose(const QString& name);
  bool click(const QString& name, Qt::MouseButton button = Qt::LeftButton);

  /// The label of the focused tile, else its first text; empty when no tile has the focus.
  QString focused() const;
  FocusTile* focusedTile() const;

  /// The texts that are drawn in the window, also those behind a dialog.
  QStringList texts() const;
  /// Whether one of them holds `text`.
  bool sees(const QString& text) const;
  [[nodiscard]] bool waitFor(const QString& text) const;
  [[nodiscard]] bool waitForFocus(const QString& name) const;

  /// Delivers what is waiting, and lets the window lay out and draw once.
  void frame() const;
  /// Saves a picture of the window, once transitions have had their time.
  bool save(const QString& path) const;

private:
  void send(QEvent::Type type, const QString& key, bool isRepeat = false);
  void tap(const QString& key);
  FocusTile* find(const QString& name) const;

  QPointer<QQuickWindow> _window;
};
