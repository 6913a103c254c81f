#pragma once

// What the benchmarks of the running program measure streams and frames with.

#include "playback/engine/safe_player.h"
#include "support/measuring.h"
#include "support/waits.h"
#include "ui/pages/pages.h"

#include <QAbstractEventDispatcher>
#include <QQuickWindow>
#include <mpv/client.h>

#include <ctime>

inline double elapsedOf(const QElapsedTimer& timer) { return double(timer.nsecsElapsed()) / 1e6; }

inline void require(bool condition, const char* what) {
  if (!condition) qFatal("%s", what);
}

inline void idle(Millis span) {
  (void)waitUntil([] { return false; }, span);
}

/// The floor: a core that already runs, has no window and draws nothing.
class BareCore {
public:
  BareCore() {
    for (const auto& [name, value] : {std::pair{"vo", "null"}, {"ao", "null"}, {"ytdl", "no"}})
      mpv_set_option_string(_core, name, value);
    require(mpv_initialize(_core) >= 0, "the bare core did not start");
  }
  ~BareCore() { mpv_terminate_destroy(_core); }
  Q_DISABLE_COPY_MOVE(BareCore)

  double timeToPicture(const QString& url) {
    QElapsedTimer timer;
    timer.start();
    run({"loadfile", url.toUtf8().constData(), nullptr}, MPV_EVENT_PLAYBACK_RESTART);
    const double time = elapsedOf(timer);
    run({"stop", nullptr}, MPV_EVENT_END_FILE);
    return time;
  }

private:
  void run(std::vector<const char*> command, mpv_event_id until) {
    mpv_command(_core, command.data());
    for (auto event = MPV_EVENT_NONE; event != until;) {
      event = mpv_wait_event(_core, 30)->event_id;
      require(event != MPV_EVENT_NONE, "the bare core did not play");
    }
  }

  mpv_handle* _core = mpv_create();
};

/// The processor time that the interface thread uses between two turns of its event loop. Waiting
/// for the drawing thread costs none.
class StretchWatch {
public:
  StretchWatch() {
    QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake,
                     &_context, [this] {
                       const double now = threadTime();
                       _longest = std::max(_longest, now - std::exchange(_last, now));
                     });
  }
  double longest() const { return _longest; }

private:
  static double threadTime() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
  }

  double _last = threadTime();
  double _longest = 0;
  QObject _context;
};

/// Waits for the next frame that takes the items' state in, and gives the timer's time at its swap.
inline double drawnAt(QQuickWindow& shown, const QElapsedTimer& timer) {
  const auto time = std::make_shared<std::atomic<double>>(0);
  const auto once = Qt::ConnectionType(Qt::DirectConnection | Qt::SingleShotConnection);
  QQuickWindow* const window = &shown;
  const auto atSwap = [=] { *time = elapsedOf(timer); };
  QObject::connect(
      window, &QQuickWindow::afterSynchronizing, window,
      [=] { QObject::connect(window, &QQuickWindow::frameSwapped, window, atSwap, once); }, once);
  window->update();
  require(waitUntil([&] { return *time > 0; }), "the window did not draw");
  return *time;
}

inline void closePlayer() {
  const QPointer page = Pages::get().top();
  page->close();
  require(waitUntil([&] { return !page && SafePlayer::drained().isResolved(); }),
          "the player was not torn down");
}
