#include "base/app_log.h"
#include "base/endpoints.h"
#include "base/files.h"
#include "support/testing.h"

#include <QGuiApplication>
#include <QTemporaryDir>
#include <clocale>
#include <mutex>

#if __has_include(<sanitizer/lsan_interface.h>) && defined(__has_feature)
#if __has_feature(address_sanitizer)
#include <sanitizer/lsan_interface.h>
#define TAVLO_LEAK_CHECK

// What the system's libraries keep for good.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libdbus\nleak:libLLVM\nleak:libfontconfig\nleak:_dri.so\nleak:libGLX\n"
         "leak:_dlerror_run\n"                     // a thread's last error of the loader
         "leak:QFontconfigDatabase::fontEngine\n"; // that of colour emoji, once one was drawn
}
extern "C" const char* __lsan_default_options() { return "print_suppressions=0"; }
#endif
#endif

namespace {

std::mutex mutex;
QStringList allowed = {
    "items in the process of being created at engine destruction",
    "stopAnimationDriver: driver is not running",
    "DelegateModel::cancel: index out range",
    "XDG_RUNTIME_DIR",
    "This plugin does not support",
};

void failOnWarning(QtMsgType type, const QMessageLogContext&, const QString& text) {
  const std::scoped_lock lock(mutex);
  if (type == QtDebugMsg || type == QtInfoMsg)
    std::cerr << text << '\n';
  else if (std::ranges::none_of(allowed, [&](const QString& it) { return text.contains(it); }))
    ADD_FAILURE() << text;
}

} // namespace

void allowWarning(const QString& text) {
  const std::scoped_lock lock(mutex);
  allowed << text;
}

int main(int argc, char** argv) {
  testing::InitGoogleMock(&argc, argv);
  if (GTEST_FLAG_GET(list_tests)) std::_Exit(RUN_ALL_TESTS() + std::fflush(stdout));

  if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:"); // no notice reaches the real desktop
  qputenv("LC_ALL", "C.UTF-8");
  qputenv("QML_DISABLE_DISK_CACHE", "1");
  qputenv("QML_IMPORT_PATH", ":/qt/qml");
  const QGuiApplication application(argc, argv);
  std::setlocale(LC_NUMERIC, "C");

  QTemporaryDir data;
  Paths::redirect(data.path());
  Endpoints::set({});
  qInstallMessageHandler(failOnWarning);
  AppLog::onUncaught = [](const QString& message) { ADD_FAILURE() << "uncaught: " << message; };

  const int result = RUN_ALL_TESTS();

  // The process ends as the program's does, without unwinding: services live until then, and so do
  // the coroutines that wait for them.
  data.remove();
  std::fflush(nullptr);
#ifdef TAVLO_LEAK_CHECK
  if (result == 0) __lsan_do_leak_check();
#endif
  std::_Exit(result);
}
