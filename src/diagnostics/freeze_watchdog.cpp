/*
 * A timer on the interface thread posts a beat to a worker each second. The worker checks every
 * two seconds and writes a marker file when the beats stay away. Once the interface thread runs
 * again, its late tick measures the gap and tells of it, and the beat it posts deletes the marker.
 * Both runs use the same file, so an earlier run's marker is taken away before the watching
 * starts.
 */
#include "diagnostics/freeze_watchdog.h"

#include "base/app_log.h"
#include "base/files.h"
#include "base/worker.h"
#include "diagnostics/telemetry.h"

#include <QFile>

namespace {

constexpr Millis beat = 1s;
/// Anything longer is a computer that slept.
constexpr Millis longestFreeze = 600s;

QString markerFile() { return Paths::data("logs/freeze_marker.json"); }

/// The side that listens for heartbeats. It lives on the watchdog's thread.
class Listener {
public:
  void start() {
    // The timer is created here, on the worker, because the constructor runs on the interface
    // thread.
    _check.emplace().every(2s, [this] { check(); });
  }
  void hear() {
    _lastBeat = Clock::nowMs();
    if (std::exchange(_markerWritten, false)) QFile::remove(markerFile());
  }

  bool foreground = true;
  QString screen = u"boot"_qs;

private:
  void check() {
    const qint64 now = Clock::nowMs();
    const Millis silence(now - _lastBeat);
    if (!foreground || silence < 4500ms || silence > longestFreeze) return;
    // Rewritten at each check, so "seen" moves on for as long as the freeze lasts.
    const Json marker = {{"since", _lastBeat}, {"screen", screen}, {"seen", now}};
    // Stays true when a later write fails, so that the next beat still removes the file.
    _markerWritten |= Files::writeAtomic(markerFile(), json::bytes(marker)).ok();
  }

  std::optional<Timer> _check;
  qint64 _lastBeat = Clock::nowMs();
  bool _markerWritten = false;
};

/// The side that beats, on the interface thread.
class Heart {
public:
  Heart() {
    _worker.post([this] { _listener.start(); });
    _heartbeat.every(beat, [this] { tick(); });
  }
  void setScreen(const QString& name) {
    _worker.post([this, name] { _listener.screen = name; });
  }
  void lifecycle(bool foreground) {
    _lastTick = Clock::steady();
    _foreground = foreground;
    _worker.post([this, foreground] {
      _listener.foreground = foreground;
      _listener.hear();
    });
  }

private:
  void tick() {
    const Millis now = Clock::steady();
    const Millis gap = now - std::exchange(_lastTick, now);
    _worker.post([this] { _listener.hear(); });
    // One beat is taken off, since a tick is due only after a second: a gap of 2800 ms is told as
    // 1.8 s.
    if (_foreground && gap >= 2800ms && gap <= longestFreeze) tellOfFreeze(gap - beat);
  }
  void tellOfFreeze(Millis blocked) {
    const QString screen = Telemetry::screen();
    const QString text =
        u"UI thread blocked ~%1s on %2 (recovered)"_qs.arg(blocked.count() / 1000.0, 0, 'f', 1);
    const Json props = {{"ms", blocked.count()}, {"screen", screen}};
    AppLog::add("freeze", text.arg(screen));
    // A block under 4 s uses up none of the three reports.
    if (blocked >= 4s && ++_freezeReports <= 3)
      Telemetry::report("freeze", text.arg(u'"' + screen + u'"'), props);
    Telemetry::event("ui_freeze", props);
  }

  Listener _listener;
  Worker _worker{"freeze-watchdog"};
  Timer _heartbeat;
  Millis _lastTick = Clock::steady();
  bool _foreground = true;
  int _freezeReports = 0;
};

/// From the start until the process ends.
Heart* heart = nullptr;

} // namespace

void FreezeWatchdog::start() {
  if (heart) return;
  consumePrevious();
  heart = new Heart;
}

void FreezeWatchdog::setScreen(const QString& name) {
  if (heart) heart->setScreen(name);
}

void FreezeWatchdog::lifecycle(bool foreground) {
  if (heart) heart->lifecycle(foreground);
}

const Json& FreezeWatchdog::consumePrevious() {
  static const Json marker = [] {
    const Json read = json::parse(Files::read(markerFile()).valueOr({})).value_or(Json());
    QFile::remove(markerFile());
    // Anything but an object, such as a damaged file, counts as no marker.
    return read.is_object() ? read : Json();
  }();
  return marker;
}
