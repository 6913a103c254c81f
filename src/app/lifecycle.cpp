/*
 * Reduces what the system reports to one of three states and leads the ways of closing into one
 * orderly end. `follow` works the state out from the window and the application, and `enter` acts
 * on changes alone, telling telemetry, sync and the usage metrics. The window's close event,
 * SIGINT and SIGTERM all arrive at `close`, which hands over the hiding, the saving and the final
 * exit.
 */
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
#include <QSocketNotifier>
#include <QWindow>

#ifdef Q_OS_UNIX
#include <csignal>
#include <fcntl.h>
#include <unistd.h>
#endif

namespace {

#ifdef Q_OS_UNIX
/// A signal's handler may do hardly more than write into a pipe.
std::array<int, 2> signalPipe;

/// Calls `close` at Ctrl+C and at the end of the session. A second signal ends the process at once.
void followSignals(QObject* owner, std::function<void()> close) {
  // Without a pipe no handler is installed, and the signals keep the effect they had.
  if (pipe2(signalPipe.data(), O_CLOEXEC) != 0) return;
  auto* const notifier = new QSocketNotifier(signalPipe[0], QSocketNotifier::Read, owner);
  QObject::connect(notifier, &QSocketNotifier::activated, owner, [notifier, close] {
    // The byte stays unread in the pipe, so an enabled notifier would fire over and over.
    notifier->setEnabled(false);
    close();
  });
  struct sigaction action{};
  action.sa_handler = [](int) { std::ignore = write(signalPipe[1], "", 1); };
  // Puts the default action back after the first signal of a kind, which is why a second one of
  // that kind ends the process.
  action.sa_flags = int(SA_RESETHAND);
  for (const int signal : {SIGINT, SIGTERM}) sigaction(signal, &action, nullptr);
}
#endif

QCoro::Task<> saveEverything() {
  auto usage = UsageMetrics::finish();
  Telemetry::cleanExit();
  // Begun after `cleanExit`, whose line belongs in the journal, and awaited further down, so that
  // it is written while the store saves.
  auto journal = inBackground(AppLog::flushNow);
  co_await Store::get().flush();
  co_await journal;
  co_await usage;
}

} // namespace

Lifecycle::Lifecycle(QWindow& window, std::function<void()> exit)
    : _window(window), _exit(std::move(exit)) {
  window.installEventFilter(this);
#ifdef Q_OS_UNIX
  followSignals(this, [this] { close(); });
#endif
  connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, &Lifecycle::follow);
  connect(&window, &QWindow::windowStateChanged, this, &Lifecycle::follow);
  _memoryWatch.every(10s, [] {
    if (SystemInfo::isMemoryLow()) Pictures::get().evictAll();
  });
}

bool Lifecycle::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::Close) return false;
  // Ignoring the event and returning true keep Qt from closing the window itself before anything
  // is saved.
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
  // Both signals can report the same state, so only a real change is entered. During the shutdown
  // the state is still noted, but nothing follows from it.
  if (std::exchange(_state, state) != state && !AppShutdown::closing()) enter(state);
}

void Lifecycle::enter(State state) {
  Telemetry::lifecycle(state == State::Resumed);
  CloudSync::get().setInFront(state == State::Resumed);
  if (state != State::Resumed) {
    UsageMetrics::tick();
    // Only a minimised window starts the clock, and the first moment is kept until the program is
    // in front again, even if the state changes to inactive in between.
    if (state == State::Hidden && !_awayAt) _awayAt = Clock::nowMs();
    return;
  }
  Store::get().display().applyUiMode();
  // Emptied while it is read, so that one absence is judged once.
  if (const auto awayAt = std::exchange(_awayAt, {}))
    askProfileAfterLongAway(Millis(Clock::nowMs() - *awayAt));
}

void Lifecycle::askProfileAfterLongAway(Millis away) {
  const bool playing = Pages::get().find("player");
  if (!Store::get().profiles().afterLongAway(away, playing)) return;
  // Whole hours: an absence of 90 minutes is reported as 1.
  Telemetry::event("profile_ask_on_wake", {{"h", away / 1h}});
}

void Lifecycle::close() {
  AppShutdown::close([this] { _window.hide(); }, saveEverything, _exit);
}
