/*
 * Journals what happens and, within limits, builds records of it for the outbox. Events, crashes
 * and reports take the same path: a journal line first, then the checks of consent and caps, then
 * the record. Beside them runs a trail of crumbs, saved with the alive marker at each addition,
 * from which the next start can report a death. The state has no lock, so calls belong on the
 * interface thread; `event` moves itself there. `watchdogStart` must follow the applied consent,
 * because a closed outbox gets no report of a death.
 */
#include "diagnostics/telemetry.h"

#include "base/app_info.h"
#include "base/app_log.h"
#include "base/pattern.h"
#include "base/worker.h"
#include "diagnostics/alive_marker.h"
#include "diagnostics/freeze_watchdog.h"
#include "diagnostics/jank.h"
#include "diagnostics/outbox.h"

#include <QCoreApplication>
#include <QRandomGenerator>
#include <QSet>

namespace {

/// Keeps a screen that misbehaves, or a loop of errors, from flooding the backend.
class Limits {
public:
  bool admitsEvent(const QString& name) {
    static const QSet<QString> ofPlayback = {
        "play",   "play_end",   "play_fail", "play_retry", "jank",      "stall",    "smooth",
        "decode", "video_dead", "vo_drop",   "ttff",       "readahead", "prefetch", "preload"};
    // The count rises before it is compared: the 120th "app_open" passes, the 121st does not.
    return ++_eventCount[name] <= (ofPlayback.contains(name) ? 3000 : 120);
  }
  bool admitsCrash(const QString& message, const QString& stack) {
    // Only the top of the stack counts, so one error reached through different distant callers is
    // one crash.
    const size_t hash = qHashMulti(0, message, stack.left(200));
    if (_recentCrashHashes.contains(hash)) return false;
    _recentCrashHashes.insert(hash);
    // Bounds the memory: the 41st distinct crash empties the set, and earlier ones are then
    // admitted again.
    if (_recentCrashHashes.size() > 40) _recentCrashHashes.clear();
    return true;
  }
  bool admitsReport(const QStringList& key) {
    const auto last = _reportedAt.constFind(key);
    // Eight reports a run in all, and the same key again only after ten minutes. A refused report
    // changes neither limit.
    if (_reports >= 8 || (last != _reportedAt.cend() && Clock::steady() - *last < 10min))
      return false;
    _reportedAt[key] = Clock::steady();
    ++_reports;
    return true;
  }

private:
  QHash<QString, int> _eventCount;
  QSet<size_t> _recentCrashHashes;
  QHash<QStringList, Millis> _reportedAt;
  int _reports = 0;
};

Limits limits;
QString device;
QString currentScreen = u"boot"_qs;
QString leftScreen;
/// The section, below those of `screenStack`.
QString lowestScreen = currentScreen;
QStringList screenStack;
QStringList crumbs;
bool alive = false;
bool exiting = false;

// Goes down through objects and arrays and scrubs each string value; the names of members stay as
// they are.
Json masked(Json value) {
  if (value.is_string()) return AppLog::scrub(json::text(value));
  if (value.is_structured())
    for (Json& member : value) member = masked(std::move(member));
  return value;
}

/// "{kind: live, ms: 80}"
QString rendered(const Json& props) {
  QStringList members;
  for (const auto& [name, value] : props.items())
    members << QString::fromStdString(name) + ": " + json::text(value, "null");
  return u'{' + members.join(", ") + u'}';
}

QString trail(const QStringList& crumbs) { return "breadcrumbs: " + crumbs.join(u" → "); }

QString journalTail() {
  QString tail = AppLog::dump(240);
  const QStringList engine = Telemetry::engineLog ? Telemetry::engineLog(120) : QStringList();
  if (!engine.isEmpty()) tail += "\n--- mpv (main player) ---\n" + engine.join(u'\n');
  // The cut keeps the end, where the engine's lines are, so the journal's oldest lines give way
  // first.
  return tail.right(24'000);
}

struct Report {
  QString kind;
  QString message;
  QString stack;
  Json extra;
  QString journal;
  // Both defaults describe this run; a death report replaces them with what the marker holds.
  QString version = Telemetry::appVersion();
  QString session = Telemetry::sessionId();
};

void post(const Report& report) {
  // The message is scrubbed before it is cut to 2000 characters, since half an address might no
  // longer be recognized as one.
  Json record = {{"platform", AppInfo::platform},
                 {"os", QSysInfo::prettyProductName()},
                 {"app_ver", report.version},
                 {"kind", report.kind},
                 {"message", AppLog::scrub(report.message).left(2000)},
                 {"stack", AppLog::scrub(report.stack)}};
  if (!report.extra.is_null()) record["extra"] = masked(report.extra);
  record["device"] = device;
  record["session"] = report.session;
  record["journal"] = report.journal;
  Outbox::post("/crash", record);
}

QCoro::Task<> sendRequestedLog() {
  const QString journal = co_await inBackground(AppLog::todayJournal);
  AppLog::add("report", u"journal sent on request (%1 chars)"_qs.arg(journal.size()));
  post({.kind = "requested_log",
        .message = "Journal requested from the administration",
        .journal = journal});
}

void reportDeath(const Json& marker) {
  // Hides this run's list of the same name: the trail has to be the dead run's.
  const QStringList crumbs = json::texts(json::at(marker, "crumbs"));
  post({.kind = "native-kill",
        .message = AliveMarker::describeDeath(marker, FreezeWatchdog::consumePrevious()),
        .stack = crumbs.isEmpty() ? QString() : trail(crumbs),
        .journal = AppLog::previousSessionTail(),
        .version = json::text(json::at(marker, "ver"), Telemetry::appVersion()),
        .session = json::text(json::at(marker, "sid"))});
}

void setAlive(bool now) {
  // After `cleanExit` this stays false, so a late return to the foreground cannot leave the mark
  // of a death.
  alive = now && !exiting;
  AliveMarker::write(alive, crumbs);
}

} // namespace

QString Telemetry::appVersion() {
  return AppInfo::version() + u'+' + QString::number(AppInfo::buildNumber());
}

QString Telemetry::sessionId() {
  // Drawn at the first call and kept. Eight hex digits, padded: 255 would give "000000ff".
  static const QString id = u"%1"_qs.arg(QRandomGenerator::global()->generate(), 8, 16, QChar('0'));
  return id;
}

void Telemetry::setDevice(const QString& deviceId) {
  device = deviceId;
  Outbox::onJournalRequested = [] { detach(sendRequestedLog()); };
  if (!device.isEmpty())
    AppLog::add("app",
                u"device=%1… session=%2 v%3"_qs.arg(device.left(10), sessionId(), appVersion()));
}

bool Telemetry::event(const QString& name, const Json& props) {
  if (QThread::currentThread() != qApp->thread()) {
    // The second call, on the interface thread, does the journaling and counting. It works on
    // copies, as the caller's arguments may be gone by then.
    onMainThread([=] { event(name, props); });
    return false;
  }
  AppLog::add("event", props.is_null() ? name : name + u' ' + rendered(props));
  if (!Outbox::isEnabled() || !limits.admitsEvent(name)) return false;
  Json record = {{"name", name}, {"platform", AppInfo::platform}, {"app_ver", appVersion()}};
  if (!device.isEmpty()) record["device"] = device;
  record["session"] = sessionId();
  if (!props.is_null()) record["props"] = masked(props);
  Outbox::post("/event", record);
  return true;
}

void Telemetry::crash(const QString& error, const QString& stack, const QString& kind) {
  static const Pattern netNoise(
      u"HTTP (404|403|500|502|503)|connection (closed|refused)|failed host lookup|"
      "network is unreachable",
      Pattern::IgnoreCase);
  AppLog::add("err", error);
  // While the outbox is closed the crash is not remembered, so the same one can still be sent
  // after a later yes.
  if (!Outbox::isEnabled() || netNoise.test(error) || !limits.admitsCrash(error, stack)) return;
  post({.kind = kind,
        .message = error,
        .stack = AppLog::scrub(stack).left(7000) + (crumbs.isEmpty() ? "" : "\n\n" + trail(crumbs)),
        .journal = journalTail()});
}

bool Telemetry::report(const QString& kind, const QString& message, const Json& extra) {
  AppLog::add("report", kind + ": " + message);
  // With "why" and "sniff" in the key, the same message from another cause is not held back as a
  // repeat.
  const QStringList key = {kind, message, json::text(json::at(extra, "why")),
                           json::text(json::at(extra, "sniff"))};
  if (!Outbox::isEnabled() || !limits.admitsReport(key)) return false;
  post({.kind = kind, .message = message, .extra = json::object(extra), .journal = journalTail()});
  return true;
}

void Telemetry::crumb(const QString& text) {
  crumbs << Clock::now().toString(u"HH:mm ") + AppLog::scrub(text);
  if (crumbs.size() > 40) crumbs.removeFirst();
  // Saved at each crumb, because a process that is killed gets no later chance.
  AliveMarker::write(alive, crumbs);
}

QString Telemetry::screen() { return currentScreen; }

QString Telemetry::screenBefore(const QString& name) {
  // On the way from "live" to "player" the answer is "live" both before and after "player" has
  // been shown.
  return name == currentScreen ? leftScreen : currentScreen;
}

static void showScreen(const QString& name) {
  if (name == currentScreen) return;
  leftScreen = std::exchange(currentScreen, name);
  AppLog::add("screen", name);
  FreezeWatchdog::setScreen(name);
  Telemetry::crumb("screen:" + name);
  if (leftScreen == u"player") Jank::flush();
}

void Telemetry::setScreen(const QString& name) {
  lowestScreen = name;
  showScreen(name);
}

std::function<void()> Telemetry::pushScreen(const QString& name) {
  screenStack << name;
  showScreen(name);
  // Copies of the function share the flag, so a second call does nothing through whichever copy it
  // comes.
  return [name, popped = std::make_shared<bool>()] {
    if (std::exchange(*popped, true)) return;
    screenStack.removeOne(name);
    // A screen that closes beneath another leaves the current one alone. With "player" and
    // "fiche_vod" stacked over "live", closing "player" changes nothing, and closing "fiche_vod"
    // then shows "live".
    if (currentScreen == name)
      showScreen(screenStack.isEmpty() ? lowestScreen : screenStack.last());
  };
}

void Telemetry::watchdogStart() {
  const Json& marker = AliveMarker::previous();
  // An end without notice leaves the marker, but may still have reached the journal.
  const auto wasOrderly = [] {
    return AppLog::previousSessionTail().contains(u"[app] clean exit");
  };
  if (Outbox::isEnabled() && json::boolean(json::at(marker, "alive")) && !wasOrderly())
    reportDeath(marker);
  setAlive(true);
}

void Telemetry::lifecycle(bool foreground) {
  setAlive(foreground);
  // Passes `alive` rather than `foreground`, so the watchdog too stays in the background once the
  // exit has begun.
  FreezeWatchdog::lifecycle(alive);
  if (alive) return;
  Jank::flush();
  detach(inBackground(AppLog::flushNow));
}

void Telemetry::cleanExit() {
  exiting = true;
  FreezeWatchdog::lifecycle(false);
  // The next start searches the journal for these words; change them in both places.
  AppLog::add("app", "clean exit");
  setAlive(false);
}
