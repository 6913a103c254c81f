/*
 * Brings the program up in one sequence and owns what runs beside the window. The store and the
 * account are loaded first, since the language, the look, diagnostics and the gates read from
 * them. Then the QML window is loaded, the gates choose its first page, and it is shown.
 * Preloading and deferred work begin only after that.
 */
#include "app/app.h"

#include "account/user_account.h"
#include "app/appearance.h"
#include "app/boot_preload.h"
#include "app/deferred_work.h"
#include "app/error_hooks.h"
#include "app/gates.h"
#include "app/lifecycle.h"
#include "app/slow_machine_notice.h"
#include "app/storage_notices.h"
#include "app/wiring.h"
#include "base/app_info.h"
#include "base/app_log.h"
#include "base/app_shutdown.h"
#include "diagnostics/diag_consent.h"
#include "diagnostics/freeze_watchdog.h"
#include "diagnostics/jank.h"
#include "diagnostics/telemetry.h"
#include "diagnostics/usage_metrics.h"
#include "store/store.h"
#include "ui/theme/activity.h"

#include <QGuiApplication>
#include <QIcon>
#include <QQmlApplicationEngine>
#include <QQuickWindow>

namespace {

/// French is the stored default, but nobody has chosen it before the very first question.
void speakTheSystemsLanguageAtFirst() {
  Settings& settings = Store::get().settings();
  // Needs the loaded store, and must run before `Appearance` applies the language. Once the
  // consent question is answered or the onboarding is done, a stored "fr" counts as a choice and
  // stays.
  const bool isFirstStart = DiagConsent::pending() && !settings.get(setting::onboarded);
  if (isFirstStart && settings.get(setting::lang) == u"fr") settings.set(setting::lang, "auto");
}

} // namespace

App::App(std::function<void()> exit) : _exit(std::move(exit)) {
  QGuiApplication::setApplicationName("Tavlo");
  QGuiApplication::setApplicationVersion(AppInfo::version());
  // Closing the window must not end the event loop by itself: `Lifecycle` saves first, and `_exit`
  // then ends the process.
  QGuiApplication::setQuitOnLastWindowClosed(false);
}

App::~App() = default;

QCoro::Task<> App::start() {
  installErrorHooks();
  AppLog::init();
  co_await Store::get().init();
  co_await UserAccount::get().load();
  speakTheSystemsLanguageAtFirst();

  _appearance = std::make_unique<Appearance>();
  startDiagnostics();
  connectServices();
  UserActivity::install();

  // Made before the window because `openWindow` hands its pointer to the QML root as `warmUp`; it
  // runs only once the window is shown.
  _bootPreload = std::make_unique<BootPreload>();
  openWindow();
  _gates = std::make_unique<Gates>();
  _lifecycle = std::make_unique<Lifecycle>(*_window, _exit);
  _window->showMaximized();
  _window->requestActivate();
  tellOfStorageTroubles();

  detach(_bootPreload->run(*_window));
  _deferredWork = std::make_unique<DeferredWork>();
}

void App::comeToFront() {
  // The window is still null while `start` waits for the store, and a second start of the program
  // can already be reported then.
  if (!_window || AppShutdown::closing()) return;
  // Clears just the minimised flag, so a maximised window comes back maximised.
  _window->setWindowStates(_window->windowStates() & ~Qt::WindowMinimized);
  _window->raise();
  _window->requestActivate();
}

void App::startDiagnostics() {
  const QString device = Store::get().device().id;
  Telemetry::setDevice(device);
  DiagConsent::applyAtBoot();
  Telemetry::event("app_open");
  UsageMetrics::start(Telemetry::appVersion(), device);
  Telemetry::watchdogStart();
  FreezeWatchdog::start();
}

void App::openWindow() {
  addAllPages();
  _engine = std::make_unique<QQmlApplicationEngine>();
  _engine->addImportPath(":/qt/qml");
  _engine->setInitialProperties({{"warmUp", QVariant::fromValue(_bootPreload.get())}});
  _engine->load(QUrl("qrc:/qt/qml/Tavlo/App/TavloApp.qml"));
  _window = qobject_cast<QQuickWindow*>(_engine->rootObjects().value(0));
  if (!_window) qFatal("The window could not be made; the lines above say why.");
  _window->setIcon(QIcon(":/assets/branding/mark.svg"));

  Jank::watch(*_window, spareSlowMachine);
  const auto noteFirstFrame = [this] {
    AppLog::add("app", u"first frame after %1 ms"_qs.arg((Clock::steady() - _startedAt).count()));
  };
  // `frameSwapped` comes with each frame, and only the first is logged. As the context, `_window`
  // brings the call to its own thread, since Qt may emit the signal from the render thread.
  QObject::connect(_window, &QQuickWindow::frameSwapped, _window, noteFirstFrame,
                   Qt::SingleShotConnection);
}
