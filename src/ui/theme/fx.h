#pragma once

#include "ui/theme/shared_singleton.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

#include <optional>

/// The one entry point for haptic feedback, and the two feedback switches of the settings.
/// Desktops have nothing that vibrates, so there every pattern returns without effect.
class Fx : public QObject, public SharedSingleton<Fx> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

public:
  static inline bool sounds = false;
  static inline bool haptics = true;

  /// Takes the settings "ui_sounds" and "ui_haptics", each of which may be absent.
  static void init(std::optional<bool> soundsSetting, std::optional<bool> hapticsSetting) {
    sounds = soundsSetting.value_or(false);
    haptics = hapticsSetting.value_or(true);
  }

  Q_INVOKABLE static void error() {}
  Q_INVOKABLE static void success() {}
  Q_INVOKABLE static void confirm() {}
  Q_INVOKABLE static void pressFeedback() {}

private:
  friend SharedSingleton;
  Fx() = default;
};
