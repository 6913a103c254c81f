#include "app/error_hooks.h"

#include "base/app_log.h"
#include "base/pattern.h"
#include "base/worker.h"
#include "diagnostics/telemetry.h"

namespace {

QtMessageHandler earlierHandler = nullptr;

void reportCrash(const QString& message, const QString& kind) {
  onMainThread([=] { Telemetry::crash(message, {}, kind); });
}

void handleMessage(QtMsgType type, const QMessageLogContext& context, const QString& message) {
  // Never destroyed: other threads may warn while the process ends.
  static const auto& scriptError = *new Pattern(uR"(\.qml:\d+.*Error: )");
  earlierHandler(type, context, AppLog::scrub(message));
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
  earlierHandler = qInstallMessageHandler(handleMessage);
  AppLog::onUncaught = [earlier = AppLog::onUncaught](const QString& message) {
    if (earlier) earlier(message);
    reportCrash(message, "zone");
  };
}
