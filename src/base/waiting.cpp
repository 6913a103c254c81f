/*
 * Defers work to the thread's event loop: later() queues an action, detach() lets a task go with
 * its exceptions logged, and delay() suspends a coroutine until a timer resolves its Pending.
 */
#include "base/waiting.h"

#include <QAbstractEventDispatcher>

namespace {

QCoro::Task<> logExceptions(QCoro::Task<> task) {
  try {
    co_await std::move(task);
  } catch (const std::exception& error) {
    AppLog::uncaught(error);
  }
}

} // namespace

void later(std::function<void()> action) {
  // On a thread without an event dispatcher the action is dropped.
  if (auto* const loop = QAbstractEventDispatcher::instance())
    QMetaObject::invokeMethod(loop, std::move(action), Qt::QueuedConnection);
}

void detach(QCoro::Task<> task) { logExceptions(std::move(task)); }

QCoro::Task<> delay(Millis span) {
  Pending<> over;
  Timer timer;
  timer.once(span, [over] { over.resolve(); });
  co_await over;
}
