/*
 * Counts the time the program is used and sends it to the backend, and reports two further events
 * through Telemetry. Usage is counted only after setEnabled(true) and then start(); the timer made
 * there reports elapsed time until finish() or setEnabled(false) drops the state. The first-play
 * measure lives in the stored settings, so it outlasts a restart, while the limit on screen events
 * lives in memory.
 */
#include "diagnostics/usage_metrics.h"

#include "backend/backend.h"
#include "base/app_info.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"

namespace {

struct Usage {
  QString version;
  QString deviceId;
  Millis last = Clock::steady();
  Timer timer;
};

bool enabled = false;
/// There while usage is counted.
std::optional<Usage> usage;

/// The only door through which usage leaves the machine.
QCoro::Task<> post(qint64 seconds, bool start) {
  const Json record = {{"device_id", usage->deviceId},
                       {"platform", AppInfo::platform},
                       {"ver", usage->version},
                       {"session_s", seconds},
                       {"start", start}};
  std::ignore = co_await Http::send(Backend::post("/metrics/usage", record, 8s));
}

QCoro::Task<> postElapsed() {
  if (!usage) co_return;
  const Millis now = Clock::steady();
  // The mark moves on before anything is sent, so two reports never cover the same time and a
  // failed one is not repeated.
  const qint64 seconds = (now - std::exchange(usage->last, now)) / 1s;
  if (seconds > 0) co_await post(seconds, false);
}

} // namespace

void UsageMetrics::setEnabled(bool on) {
  enabled = on;
  if (!on) usage.reset();
}

void UsageMetrics::start(const QString& version, const QString& deviceId) {
  if (!enabled || deviceId.isEmpty()) return;
  usage.emplace(version, deviceId).timer.every(120s, tick);
  detach(post(0, true));
}

void UsageMetrics::tick() { detach(postElapsed()); }

QCoro::Task<> UsageMetrics::finish() {
  // The task runs at once up to its first wait, by which time the record is built from `usage`;
  // resetting first would leave nothing to report.
  auto last = postElapsed();
  usage.reset();
  return last;
}

void SetupFunnel::markSetup() { Store::get().settings().set(setting::setupAt, Clock::nowMs()); }

void SetupFunnel::playbackStarted(const QString& kind) {
  auto& settings = Store::get().settings();
  const qint64 setupAt = settings.get(setting::setupAt);
  if (setupAt == 0 || settings.get(setting::firstPlaySent)) return;
  settings.set(setting::firstPlaySent, true);
  Telemetry::event("first_play", {{"kind", kind}, {"s", (Clock::nowMs() - setupAt) / 1000}});
}

bool ScreenOpens::record(const QString& name, const QString& from) {
  static QHash<QString, Millis> last;
  // A refused call leaves the time alone: opened at 0, 9 and 11 minutes, a screen is sent at 0 and
  // 11.
  if (last.contains(name) && Clock::steady() - last[name] < 10min) return false;
  last[name] = Clock::steady();
  Json props = {{"name", name}};
  if (!from.isEmpty() && from != name) props["from"] = from;
  Telemetry::event("screen_open", props);
  return true;
}
