/*
 * Measures every 25 s how many frames were dropped or mistimed, logs it and sends a limited number
 * of reports. `probe` reads the engine, `FrameDrops::note` compares the counters with the previous
 * reading and decides what to report, and `probe` sends it. The counters are running totals, so a
 * reading means something only against the one before. `resetMeasurements` forgets that one and
 * the report limits with it.
 */
#include "playback/health/health_probe.h"

#include "base/app_log.h"
#include "diagnostics/telemetry.h"

#include <QGuiApplication>
#include <QScreen>

namespace {

constexpr Millis period = 25s;

int counterIn(const QString& reading) { return int(numberIn(reading).value_or(-1)); }

// An unknown side gives -1, not a difference. A counter that started over gives a negative number,
// which crosses none of the thresholds in `note`.
int added(int before, int now) { return before < 0 || now < 0 ? -1 : now - before; }

QString refreshRate() {
  const QScreen* screen = QGuiApplication::primaryScreen();
  return QString::number(screen ? screen->refreshRate() : 0, 'f', 1);
}

} // namespace

FrameDrops::Window FrameDrops::note(const Counters& counters, double framesPerSecond, Millis now) {
  // Both are replaced before the early return below, so the next window always begins at this
  // reading.
  const auto before = std::exchange(_last, counters);
  const auto span = now - std::exchange(_lastAt, now);
  Window window{.added = {added(before.drops, counters.drops),
                          added(before.decoderDrops, counters.decoderDrops),
                          added(before.mistimed, counters.mistimed)}};
  // The first reading has nothing to be compared with. It calls for no report and uses up none of
  // the limits.
  if (before.drops < 0) return window;

  // The bounds keep two probes in quick succession, or a very long gap, from giving an absurd
  // number of expected frames.
  window.seconds = std::clamp(std::chrono::duration<double>(span).count(), 1.0, 600.0);
  window.expectedFrames = framesPerSecond * window.seconds;
  const auto [drops, decoderDrops, mistimed] = window.added;
  // At 25 frames per second over 25 s, 625 frames are expected, so 157 drops are enough and 156
  // are not. An unknown frame rate comes in as 0 and never reports. Six reports are the limit.
  window.reportDrops =
      window.expectedFrames > 0 && drops > 0.25 * window.expectedFrames && _voDropReports < 6;
  const bool bad = drops > 20 || decoderDrops > 20 || mistimed > 120;
  // The first comparable window is reported even when it is smooth, later ones only when bad, and
  // twelve at most.
  window.reportSmoothness = _smoothReports < 12 && (_smoothReports == 0 || bad);
  _voDropReports += window.reportDrops;
  _smoothReports += window.reportSmoothness;
  return window;
}

void HealthProbe::start() {
  _timer.every(period, [this] {
    if (_state.isRunning()) detach(probe());
  });
}

QCoro::Task<> HealthProbe::probe() {
  const auto wanted = _state.attempt.now();
  const auto read = co_await _state.engine->readAll(
      {"frame-drop-count", "decoder-frame-drop-count", "mistimed-frame-count", "container-fps",
       "estimated-vf-fps", "hwdec-current", "width", "height", "demuxer-cache-duration",
       "cache-speed", "video-bitrate"});
  // Another attempt may have begun during the read; its counters must not be compared with these.
  if (!wanted()) co_return;

  // A channel is opened before its rate has been measured.
  const auto cfps = read[read["container-fps"].isEmpty() ? "estimated-vf-fps" : "container-fps"];
  const auto hz = refreshRate();
  const auto window = _frames.note({counterIn(read["frame-drop-count"]),
                                    counterIn(read["decoder-frame-drop-count"]),
                                    counterIn(read["mistimed-frame-count"])},
                                   cfps.toDouble(), Clock::steady());
  const auto [drops, decoderDrops, mistimed] = window.added;
  AppLog::add(u"health"_qs, u"cfps=%1 hz=%2 drops+%3 ddrops+%4 mistimed+%5"_qs.arg(cfps, hz)
                                .arg(drops)
                                .arg(decoderDrops)
                                .arg(mistimed));

  const auto kind = _state.request.kindName();
  const QString resolution = read["width"] + u'x' + read["height"];
  if (window.reportDrops)
    Telemetry::event(u"vo_drop"_qs, {{"kind", kind},
                                     {"drops_d", drops},
                                     {"ddrops_d", decoderDrops},
                                     {"expected", qRound(window.expectedFrames)},
                                     {"win_s", qRound(window.seconds)},
                                     {"pos", _state.second()},
                                     {"cfps", cfps},
                                     {"hz", hz},
                                     {"hwdec", read["hwdec-current"]},
                                     {"res", resolution},
                                     {"cache", read["demuxer-cache-duration"]},
                                     {"speed", read["cache-speed"]},
                                     {"bitrate", read["video-bitrate"]},
                                     {"capmode", "native"}});
  if (window.reportSmoothness)
    Telemetry::event(u"smooth"_qs, {{"kind", kind},
                                    {"cfps", cfps},
                                    {"hz", hz},
                                    {"drops_d", drops},
                                    {"ddrops_d", decoderDrops},
                                    {"mistimed_d", mistimed},
                                    {"hwdec", read["hwdec-current"]},
                                    {"res", resolution},
                                    {"fpsmatch", false}});
}
