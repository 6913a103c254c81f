#pragma once

#include "base/clock.h"

class QQuickWindow;

/// Counts frames and slow frames by screen, and sends the counts as the event "jank".
namespace Jank {

struct Frame {
  Millis total;
  Millis build;  ///< on the interface thread
  Millis raster; ///< on the drawing thread
};

/// Counts the window's frames from now on, and flushes every five minutes. `tooSlow` is called
/// whenever the effects have proved too much for this machine.
void watch(QQuickWindow& window, std::function<void()> tooSlow);
/// Against the current screen.
void count(const Frame& frame);
/// Sends the screens that drew at least 60 frames, and begins anew.
void flush();

} // namespace Jank
