/*
 * Moves one window between its normal place, full screen and a small window in the corner of the
 * desktop. Going small is a coroutine: it leaves full screen, then the maximized state, waits
 * after each, and only then saves the placement to return to. Going back ends an entry that still
 * waits and restores what was saved. `_beforeMini` is also the mode flag, so miniMode() stays
 * false until the shrink takes place.
 */
#include "player/controls/player_window.h"

#include "base/waiting.h"

#include <QScreen>

namespace {

constexpr QSize miniSize(480, 270);
constexpr int miniMargin = 16;

// A window manager tells the bounds of a restored window only a moment after it was asked.
constexpr auto restoreTime = 150ms;

} // namespace

void PlayerWindow::attach(QWindow* window) {
  _window = window;
  if (window) connect(window, &QWindow::windowStateChanged, this, &PlayerWindow::changed);
  emit changed();
}

bool PlayerWindow::fullscreen() const {
  return _window && _window->windowStates().testFlag(Qt::WindowFullScreen);
}

void PlayerWindow::toggleFullscreen() {
  exitMini();
  setFullscreen(!fullscreen());
}

void PlayerWindow::toggleMini() {
  if (miniMode())
    exitMini();
  else
    detach(enterMini());
}

void PlayerWindow::restore() {
  exitMini();
  if (_enteredFullscreen) setFullscreen(false);
}

void PlayerWindow::setFullscreen(bool on) {
  if (!_window) return;
  // Leaving through here clears it too, so restore() only ends a full screen that was entered
  // through this class.
  _enteredFullscreen = on;
  _window->setWindowStates(_window->windowStates().setFlag(Qt::WindowFullScreen, on));
}

QCoro::Task<> PlayerWindow::enterMini() {
  if (!_window) co_return;
  const auto wanted = _shrinking.next();
  // One step at a time: a full screen hides whether the window beneath it is maximized.
  if (fullscreen()) {
    setFullscreen(false);
    co_await delay(restoreTime);
    // During the wait exitMini() may have ended the turn, or the window may have been destroyed,
    // which empties the QPointer.
    if (!wanted() || !_window) co_return;
  }
  const bool maximized = _window->windowStates().testFlag(Qt::WindowMaximized);
  if (maximized) {
    _window->setWindowStates(Qt::WindowNoState);
    co_await delay(restoreTime);
    if (!wanted() || !_window) co_return;
  }
  _beforeMini = {_window->geometry(), _window->minimumSize(), maximized};

  QRect corner({}, miniSize);
  // With a free area of 1920x1040 at 0,0 the bottom right is 1919,1039; less the margin that is
  // 1903,1023, which puts the top left at 1424,754.
  corner.moveBottomRight(_window->screen()->availableGeometry().bottomRight() -
                         QPoint(miniMargin, miniMargin));
  _window->setFlag(Qt::WindowStaysOnTopHint, true);
  // The minimum goes first, or a larger one would keep the window from shrinking.
  _window->setMinimumSize({0, 0});
  _window->setGeometry(corner);
  emit changed();
}

void PlayerWindow::exitMini() {
  _shrinking.end();
  const auto before = std::exchange(_beforeMini, std::nullopt);
  if (!before || !_window) return;
  _window->setFlag(Qt::WindowStaysOnTopHint, false);
  _window->setGeometry(before->bounds);
  _window->setMinimumSize(before->minimumSize);
  if (before->maximized) _window->setWindowStates(Qt::WindowMaximized);
  emit changed();
}
