#include "app/lifecycle.h"

#include "account/sync/cloud_sync.h"
#include "base/app_log.h"
#include "base/app_shutdown.h"
#include "base/system_info.h"
#include "base/worker.h"
#include "diagnostics/telemetry.h"
#include "diagnostics/usage_metrics.h"
#include "store/store.h"
#include "ui/pages/pages.h"
#include "ui/pictures/pictures.h"

#include <QGuiApplication>
#include <QWindow>

namespace {

QCoro::Task<> saveEverything() {
  auto usage = UsageMetrics::finish();
  Telemetry::cleanExit();
  auto journal = inBackground(AppLog::flushNow);
  co_await Store::get().flush();
  co_await journal;
  co_await usage;
}

} // namespace

Lifecycle::Lifecycle(QWindow& window, std::function<void()> exit)
    : _window(window), _exit(std::move(exit)) {
  window.installEventFilter(this);
  connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &Lifecycle::follow);
  connect(&window, &QWindow::windowStateChanged, this, &Lifecycle::follow);
  _memoryWatch.every(10s, [] {
    if (SystemInfo::isMemoryLow()) Pictures::get().evictAll();
  });
}

bool Lifecycle::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::Close) return false;
  event->ignore();
  close();
  return true;
}

void Lifecycle::follow() {
  // On a desktop Qt only ever says "inactive", so a minimised window is what counts as away.
  const State state = _window.windowStates() & Qt::WindowMinimized ? State::Hidden
                      : QGuiApplication::applicationState() == Qt::ApplicationActive
                          ? State::Resumed
                          : State::Inactive;
  if (std::exchange(_state, state) != state && !AppShutdown::closing()) enter(state);
}

void Lifecycle::enter(State state) {
  Telemetry::lifecycle(state == State::Resumed);
  CloudSync::get().setInFront(state == State::Resumed);
  if (state != State::Resumed) {
    UsageMetrics::tick();
    if (state == State::Hidden && !_awayAt) _awayAt = Clock::nowMs();
    return;
  }
  Store::get().display().applyUiMode();
  if (const auto awayAt = std::exchange(_awayAt, {}))
    askProfileAfterLongAway(Millis(Clock::nowMs() - *awayAt));
}

void Lifecycle::askProfileAfterLongAway(Millis away) {
  const bool playing = Pages::get().find("player");
  if (!Store::get().profiles().afterLongAway(away, playing)) return;
  Telemetry::event("profile_ask_on_wake", {{"h", away / 1h}});
}

void Lifecycle::close() {
  AppShutdown::close([this] { _window.hide(); }, saveEverything, _exit);
}
