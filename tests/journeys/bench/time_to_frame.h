#pragma once

#include "journeys/harness/journey.h"
#include "support/measuring.h"

/// From `act` until the window has laid out a frame in which `isThere` holds, and hands it to the
/// renderer. What that then takes is the graphics card's, which this machine may only imitate.
inline double timeToFrame(Journey& tv, const std::function<void()>& act,
                          const std::function<bool()>& isThere) {
  std::optional<double> time;
  QElapsedTimer timer;
  QObject listener;
  QObject::connect(&tv.window(), &QQuickWindow::afterAnimating, &listener, [&] {
    if (!time && isThere()) time = elapsedOf(timer);
  });
  timer.start();
  act();
  while (!time && timer.elapsed() < 30'000)
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  require(time.has_value(), "nothing came");
  return *time;
}
