/*
 * Sorts key codes into confirming, going back, digits and directions, by comparison alone and
 * without any state.
 */
#include "ui/focus/remote_keys.h"

bool RemoteKeys::isOk(int key) {
  return key == Qt::Key_Select || key == Qt::Key_Return || key == Qt::Key_Enter ||
         key == Qt::Key_Space || key == gamepadA;
}

bool RemoteKeys::isBack(int key) { return key == Qt::Key_Escape || key == Qt::Key_Back; }

int RemoteKeys::digitOf(int key) {
  // Qt numbers the digit keys in sequence, so `Key_7` less `Key_0` is 7.
  return key >= Qt::Key_0 && key <= Qt::Key_9 ? key - Qt::Key_0 : -1;
}

bool RemoteKeys::isPlain(int modifiers) {
  // The keypad's own flag isn't in the mask, so its keys count as plain.
  return !(Qt::KeyboardModifiers(modifiers) &
           (Qt::ControlModifier | Qt::ShiftModifier | Qt::AltModifier | Qt::MetaModifier));
}

std::optional<Way> RemoteKeys::wayOf(int key) {
  switch (key) {
  case Qt::Key_Up: return Way::Up;
  case Qt::Key_Down: return Way::Down;
  case Qt::Key_Left: return Way::Left;
  case Qt::Key_Right: return Way::Right;
  default: return std::nullopt;
  }
}
