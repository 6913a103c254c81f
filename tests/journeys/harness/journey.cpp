/*
 * Brings up the whole program for a test and closes it again. The constructor prepares the process
 * and points the endpoints at the peers, `moveIn` or `earlierRun` may then fill the data folder,
 * and `start` opens the store, launches the app and makes this object the remote control of its
 * window. Until then the remote has no window. `close` waits for `_hasExited`, which the callback
 * handed to the app sets.
 */
#include "journeys/harness/journey.h"

#include "base/app_log.h"
#include "base/files.h"
#include "base/heap.h"
#include "store/store.h"
#include "ui/splash/splash_timing.h"
#include "ui/theme/perf.h"

#include <QDir>
#include <QGuiApplication>
#include <QProcess>

namespace {

constexpr bool isSanitized = __has_feature(address_sanitizer);

QString pictureFolder() { return qEnvironmentVariable("TAVLO_PICTURES"); }

} // namespace

void prepareUnattendedRun() {
  Heap::shareAmongThreads();
  // Qt settles the graphics interface with the first Quick window, so this has to run before there
  // is one.
  QQuickWindow::setGraphicsApi(QSGRendererInterface::OpenGL);
  qputenv("TAVLO_AUDIO_OUTPUT", "null");
}

Remote startUnattended(App& app, Journey::Splash splash, QSize size) {
  wait(app.start());
  QQuickWindow* const window = app.window();
  window->resize(size);
  // Exposed, so that frames are drawn, and active, so that keys arrive.
  const auto isUp = [&] { return window->isExposed() && window->isActive(); };
  if (!waitUntil(isUp)) throw std::runtime_error("the window never came to the front");

  Remote remote(window);
  const auto isSplashGone = [&] { return !window->property("showsSplash").toBool(); };
  if (splash == Journey::Splash::Skip && !isSplashGone()) {
    // Not by moving the clock: that would run out the time limits of the first requests.
    for (SplashTiming* timing : window->findChildren<SplashTiming*>()) timing->finish();
    if (!waitUntil(isSplashGone)) throw std::runtime_error("the splash never left");
  }
  remote.frame();
  return remote;
}

Journey::Journey(const Peers::Options& options) : Remote(nullptr), peers(options) {
  prepareUnattendedRun();
  Endpoints::set(endpointsOf(peers));
}

// `_app` is declared after `peers` and so destroyed before them: the program never outlives the
// servers it talks to. A journey that wasn't started or has already closed has no window to close
// here.
Journey::~Journey() {
  if (_app.window() && !_hasExited) (void)close();
}

void Journey::withoutBackend() {
  Endpoints endpoints = endpointsOf(peers);
  endpoints.backend.clear();
  Endpoints::set(endpoints);
}

void Journey::moveIn(const Home& home) {
  // A store object of its own, gone when this returns; `start` then opens the program's store as a
  // later run would. Language and start screen are set first, so that the home's settings can
  // replace them.
  Store earlier(Paths::data());
  wait(earlier.init());
  earlier.settings().set("lang", "en");
  earlier.settings().set("start_screen", "live");
  ::moveIn(earlier, home);
}

bool Journey::earlierRun(const QStringList& script) {
  QProcess run;
  run.setProcessChannelMode(QProcess::ForwardedChannels);
  run.start(QCoreApplication::applicationDirPath() + "/tavlo-look",
            QStringList{"--data", Paths::data(), "--backend", Endpoints::get().backend} + script);
  if (!waitUntil([&] { return run.state() == QProcess::NotRunning; }, 200s)) return false;
  // A program that couldn't be started is also "not running", with a normal exit status and code
  // 0, so its error has to be asked for separately.
  return run.error() != QProcess::FailedToStart && run.exitStatus() == QProcess::NormalExit &&
         run.exitCode() == 0;
}

void Journey::start(Splash splash, QSize size) {
  wait(Store::get().init());
  Settings& settings = Store::get().settings();
  // Only a first start gets its language here; a household that moved in keeps what its settings
  // say.
  if (!settings.get(setting::onboarded)) settings.set("lang", "en");
  // Left on "auto", software OpenGL would turn the effects down in mid-run.
  if (settings.get(setting::perfMode) == u"auto")
    settings.set(setting::perfMode, isSanitized && pictureFolder().isEmpty() ? "low" : "high");
  // Replaces just the `Remote` part of this object, so that its inherited methods act on the new
  // window.
  Remote::operator=(startUnattended(_app, splash, size));
}

bool Journey::close() {
  _app.window()->close();
  return waitUntil([this] { return _hasExited; });
}

bool Journey::waitForPage(const QString& name) const {
  const bool isOnTop =
      waitUntil([&] { return Pages::get().top() && Pages::get().top()->name() == name; });
  frame();
  return isOnTop;
}

void Journey::picture(const QString& name) const {
  if (pictureFolder().isEmpty()) return;
  QDir().mkpath(pictureFolder());
  save(pictureFolder() + u'/' + name + ".png");
}
