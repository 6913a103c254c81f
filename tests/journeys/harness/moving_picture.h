#pragma once

#include "support/waits.h"

#include <QQuickWindow>

/// Whether a video that fills the window moves. Two steps of the peers' drifting hills must show,
/// in a place that no control covers: a black picture, a frozen one and a single new one don't
/// pass.
inline bool pictureMoves(QQuickWindow& window,
                         std::chrono::milliseconds limit = std::chrono::seconds(60)) {
  const auto hills = [&window] {
    const QImage shown = window.grabWindow();
    return shown.copy(0, shown.height() * 2 / 5, shown.width() / 5, shown.height() / 4)
        .scaled(32, 32);
  };
  // In a fade all points change one way; where ridges drift, some get lighter and some darker.
  const auto hasDrifted = [](const QImage& before, const QImage& after) {
    int lighter = 0;
    int darker = 0;
    for (int point = 0; point < 32 * 32; ++point) {
      const QPoint at(point % 32, point / 32);
      const int change = qGray(after.pixel(at)) - qGray(before.pixel(at));
      lighter += change > 6;
      darker += change < -6;
    }
    return std::min(lighter, darker) >= 8;
  };
  const auto light = [](const QImage& image) {
    return qGray(image.scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixel(0, 0));
  };
  QImage last = hills();
  int steps = 0;
  return waitUntil(
      [&] {
        const QImage now = hills();
        const bool drifted = hasDrifted(last, now);
        steps += drifted;
        if (drifted || std::abs(light(now) - light(last)) > 10) last = now;
        return steps >= 2;
      },
      limit);
}
