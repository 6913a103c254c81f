/*
 * Both functions turn the event loop by hand on the calling thread, one until a condition holds,
 * the other for ten rounds.
 */
#include "support/waits.h"

#include <QCoreApplication>
#include <QDeadlineTimer>

bool waitUntil(const std::function<bool()>& condition, Millis limit) {
  const QDeadlineTimer deadline(limit);
  QTimer heartbeat; // what other threads change wakes no event loop
  heartbeat.start(5ms);
  while (!condition()) {
    if (deadline.hasExpired()) return false;
    QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    // processEvents alone can leave objects given to deleteLater alive, so their deletion is
    // delivered here.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
  return true;
}

void settle() {
  for (int turn = 0; turn < 10; ++turn) {
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
  }
}
