#pragma once

#include <optional>

/// The one entry point for haptic feedback, and the two feedback switches of the settings.
/// Desktops have nothing that vibrates, so there every pattern returns without effect.
struct Fx {
  static inline bool sounds = false;
  static inline bool haptics = true;

  /// Takes the settings "ui_sounds" and "ui_haptics", each of which may be absent.
  static void init(std::optional<bool> soundsSetting, std::optional<bool> hapticsSetting) {
    sounds = soundsSetting.value_or(false);
    haptics = hapticsSetting.value_or(true);
  }

  static void success() {}
  static void confirm() {}
  static void pressFeedback() {}
};
