#pragma once

#include "base/json.h"

#include <functional>

/// Diagnostics for the program's own backend: events, crashes and notable failures, and the trail
/// of screens that led to them. Everything is journaled and masked; nothing leaves the machine
/// unless `DiagConsent` has allowed it. Interface thread only, but for `event`.
namespace Telemetry {

/// "1.0.0+1"
QString appVersion();
QString sessionId();
void setDevice(const QString& deviceId);

/// `Telemetry::event("play", {{"kind", "live"}})`. Capped per name and run. True when it was sent
/// or waits for the user's consent; from another thread nobody can tell, and it is false.
bool event(const QString& name, const Json& props = {});
/// An error that nobody caught. Each is sent once per run.
void crash(const QString& error, const QString& stack, const QString& kind);
/// A failure that the program survived. False when it was only journaled.
bool report(const QString& kind, const QString& message, const Json& extra = Json::object());

void crumb(const QString& text);
QString screen();
/// The screen from which this one was reached, whether or not it has named itself yet.
QString screenBefore(const QString& name);
void setScreen(const QString& name);
/// For a screen that lies over others. It calls the answer when it closes; only once counts.
std::function<void()> pushScreen(const QString& name);

/// Reports the previous run if it died in the foreground, and begins to mark this one as alive.
void watchdogStart();
void lifecycle(bool foreground);
void cleanExit();

/// The last lines of the media engine's log, which travel with reports.
inline std::function<QStringList(int count)> engineLog;

} // namespace Telemetry
