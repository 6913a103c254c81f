#pragma once

#include <QtGlobal>

/// Keeps the display from dimming and the screen saver from starting, for as long as at least one
/// of these lives. Interface thread only.
class DisplayAwake {
public:
  DisplayAwake();
  ~DisplayAwake();
  Q_DISABLE_COPY_MOVE(DisplayAwake)

  static bool isHeld();
};
