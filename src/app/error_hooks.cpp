#include "app/error_hooks.h"

#include "base/app_log.h"
#include "base/pattern.h"
#include "base/worker.h"
#include "diagnostics/telemetry.h"

#include <QGuiApplication>
#include <QLibrary>

namespace {

QtMessageHandler earlierHandler = nullptr;

void reportCrash(const QString& message, const QString& kind) {
  onMainThread([=] { Telemetry::crash(message, {}, kind); });
}

/// Everything is saved but for the last moment. What notices that the display has gone, on any
/// thread, would else call `exit`, and the other threads crash over what that destroys.
[[noreturn]] void endWithDisplay() {
  AppLog::add("app", "clean exit"); // as `Telemetry::cleanExit` says, and the next start looks for
  AppLog::flushNow();
  std::_Exit(1);
}

void followDisplay() {
  using Handler = int (*)(void* display);
  if (QGuiApplication::platformName() != u"xcb") return;
  const auto setHandler =
      reinterpret_cast<Handler (*)(Handler)>(QLibrary::resolve("X11", 6, "XSetIOErrorHandler"));
  if (setHandler) setHandler([](void*) -> int { endWithDisplay(); });
}

void handleMessage(QtMsgType type, const QMessageLogContext& context, const QString& message) {
  // Never destroyed: other threads may warn while the process ends.
  static const auto& scriptError = *new Pattern(uR"(\.qml:\d+.*Error: )");
  earlierHandler(type, context, AppLog::scrub(message));
  // Qt's last words.
  if (message.startsWith(u"The X11 connection broke") ||
      message.startsWith(u"The Wayland connection broke"))
    endWithDisplay();
  if (type == QtFatalMsg) {
    AppLog::add("err", message);
    AppLog::flushNow();
  } else if (type == QtCriticalMsg) {
    reportCrash(message, "platform");
  } else if (type == QtWarningMsg) {
    if (scriptError.test(message))
      reportCrash(message, "framework");
    else
      AppLog::add("qt", message);
  }
}

} // namespace

void installErrorHooks() {
  followDisplay();
  earlierHandler = qInstallMessageHandler(handleMessage);
  AppLog::onUncaught = [earlier = AppLog::onUncaught](const QString& message) {
    if (earlier) earlier(message);
    reportCrash(message, "zone");
  };
}
