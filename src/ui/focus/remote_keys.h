#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>
#include <optional>

/// The direction of an arrow key.
enum class Way { Up, Down, Left, Right };

/// What the keys of a remote control and of a keyboard mean. `key` is a `Qt::Key`.
class RemoteKeys : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

public:
  /// Qt has no code for a gamepad's A button; this is the one that it travels under.
  static constexpr int gamepadA = Qt::Key_Yes;

  Q_INVOKABLE static bool isOk(int key);
  Q_INVOKABLE static bool isBack(int key);

  /// 0 to 9 for a digit of the main row or of the keypad, else -1.
  Q_INVOKABLE static int digitOf(int key);

  /// Whether Ctrl, Shift, Alt and Meta are all up.
  Q_INVOKABLE static bool isPlain(int modifiers);

  static std::optional<Way> wayOf(int key);
};
