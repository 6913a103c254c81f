#include "app/app.h"
#include "base/files.h"
#include "base/heap.h"
#include "base/single_instance.h"

#include <QGuiApplication>
#include <QQuickWindow>
#include <clocale>

int main(int argc, char** argv) {
  Heap::shareAmongThreads();
  // FFmpeg would also take this as a way round the proxy that guards shared streams.
  if (!qEnvironmentVariableIsSet("http_proxy")) qunsetenv("no_proxy");
  // The media engine draws through OpenGL, and reads numbers only in the C locale.
  QQuickWindow::setGraphicsApi(QSGRendererInterface::OpenGL);
  const QGuiApplication application(argc, argv);
  std::setlocale(LC_NUMERIC, "C");

  // Everything is saved by then. Workers that are in the middle of a job are not waited for.
  App app([] { std::_Exit(0); });
  SingleInstance instance(Paths::data(), [&app] { app.comeToFront(); });
  if (!instance.claim(2s)) return 0;
  detach(app.start());
  return QGuiApplication::exec();
}
