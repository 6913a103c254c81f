#pragma once

// What the benchmarks of the running program measure streams and frames with.

#include "playback/engine/engine_player.h"
#include "playback/engine/safe_player.h"
#include "support/measuring.h"
#include "support/waits.h"
#include "ui/pages/pages.h"

#include <QQuickWindow>
#include <mpv/client.h>

/// The floor: a core that already runs, has no window and draws nothing.
class BareCore {
public:
  BareCore() {
    // FFmpeg's log is the first core's, and the program acts on what it tells.
    std::ignore = EnginePlayer::create();
    _core = mpv_create();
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

  mpv_handle* _core = nullptr;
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
