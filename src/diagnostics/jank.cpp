/*
 * Times the frames of a window and adds them up under the screen that is current when they arrive.
 * The handlers take their times on the thread that emits the signal and queue the finished frame
 * to the interface thread, so the counts need no lock. There the frame may also go to the judge of
 * slow machines. A flush, by timer or by call, turns the counts into one event.
 */
#include "diagnostics/jank.h"

#include "diagnostics/outbox.h"
#include "diagnostics/slow_machine.h"
#include "diagnostics/telemetry.h"
#include "store/playback_presence.h"
#include "ui/theme/perf.h"

#include <QPointer>
#include <QQuickWindow>
#include <atomic>

namespace {

struct Counts {
  int frames = 0, over32 = 0, over100 = 0, slowBuilds = 0, slowRasters = 0;
};

QMap<QString, Counts> counts;
// Turns null when the window is destroyed; `flush` then leaves out the view.
QPointer<QQuickWindow> watched;

/// Times the phases of a window's frames, which begin on the interface thread and end on the one
/// that draws.
class FrameTimings : public QObject {
public:
  FrameTimings(QQuickWindow& window, std::function<void()> tooSlow)
      : QObject(&window), _tooSlow(std::move(tooSlow)) {
    const auto on = [&](auto signal, auto action) {
      // A direct connection runs the handler at the moment of the signal; a queued one would add
      // the wait in the queue to the times.
      connect(&window, signal, this, action, Qt::DirectConnection);
    };
    on(&QQuickWindow::afterAnimating, [this] { _animated = Clock::steady(); });
    on(&QQuickWindow::afterSynchronizing, [this] {
      // Qt holds the interface thread while synchronizing, so its time is taken over before the
      // next frame can change it.
      _began = _animated;
      _built = Clock::steady();
    });
    on(&QQuickWindow::afterRendering, [this] {
      const Millis now = Clock::steady();
      // A frame that only the drawing thread asked for has no beginning.
      if (_began == 0ms) return;
      const Jank::Frame frame{now - _began, _built - _began, now - _built};
      _began = 0ms;
      QMetaObject::invokeMethod(this, [this, frame] { take(frame); }, Qt::QueuedConnection);
    });
    _flush.every(300s, Jank::flush);
  }

private:
  void take(const Jank::Frame& frame) {
    Jank::count(frame);
    // A film's frames tell of its decoder.
    const bool hasEffects = !Perf::reduced() && !PlaybackPresence::get().playing();
    if (hasEffects && _machine.count(frame.total)) _tooSlow();
  }

  const std::function<void()> _tooSlow;
  SlowMachine _machine;
  std::atomic<Millis> _animated{};
  Millis _began{}, _built{};
  Timer _flush;
};

} // namespace

void Jank::watch(QQuickWindow& window, std::function<void()> tooSlow) {
  watched = &window;
  new FrameTimings(window, std::move(tooSlow));
}

void Jank::count(const Frame& frame) {
  Counts& screen = counts[Telemetry::screen()];
  ++screen.frames;
  screen.over32 += frame.total > 32ms;
  screen.over100 += frame.total > 100ms;
  screen.slowBuilds += frame.build > 16ms;
  screen.slowRasters += frame.raster > 16ms;
}

void Jank::flush() {
  // The counts are kept here and go with a later flush.
  if (!Outbox::isEnabled()) return;
  Json screens = Json::object();
  // Empties all counts, so a screen with 59 frames starts again from zero.
  for (const auto& [name, it] : std::exchange(counts, {}).toStdMap())
    if (it.frames >= 60)
      screens[name.toStdString()] = {it.frames, it.over32, it.over100, it.slowBuilds,
                                     it.slowRasters};
  if (screens.empty()) return;

  Json props = {{"screens", screens}, {"low", Perf::reduced()}};
  if (watched) {
    const qreal ratio = watched->devicePixelRatio();
    const QSize pixels = watched->size() * ratio;
    props["view"] = u"%1x%2@%3"_qs.arg(pixels.width()).arg(pixels.height()).arg(ratio, 0, 'f', 2);
  }
  Telemetry::event("jank", props);
}
