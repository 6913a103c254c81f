/*
 * Builds a real window around a QML page host and waits until it is active, since keys need a
 * focus. Pages are then pushed by name or from source text.
 */
#include "ui/testing/test_window.h"

#include <QQmlComponent>
#include <QTemporaryFile>
#include <stdexcept>

#include "support/waits.h"
#include "ui/texts/i18n.h"

// The base class needs the window before any member exists, so it is created here and handed to
// both Remote and `_shown`.
TestWindow::TestWindow(QSize size) : TestWindow(new QQuickWindow, size) {}

TestWindow::TestWindow(QQuickWindow* window, QSize size) : Remote(window), _shown(window) {
  I18n::setLang(I18n::resolve("en"));
  _engine.addImportPath(":/qt/qml");
  _engine.setIncubationController(window->incubationController());
  QQmlComponent host(&_engine);
  host.setData("import QtQuick\nimport Tavlo.Ui\nPageHost { anchors.fill: parent }", {});
  _host = qobject_cast<QQuickItem*>(host.create());
  if (!_host) throw std::runtime_error(host.errorString().toStdString());
  _host->setParentItem(window->contentItem());

  window->setColor(Qt::black);
  window->resize(size);
  window->show();
  window->requestActivate();
  if (!waitUntil([window] { return window->isExposed() && window->isActive(); }))
    throw std::runtime_error("the window never became active");
}

TestWindow::~TestWindow() {
  // The host goes before the engine and the window, which are members and still alive here.
  delete _host;
  settle(); // whoever waited for a page hears that it is gone
}

Page* TestWindow::open(const QString& name, const QVariantMap& properties) {
  const QPointer page(Pages::get().push(name, properties));
  if (!page) throw std::runtime_error("can't open " + name.toStdString());
  frame();
  return page;
}

Page* TestWindow::openQml(const QString& source, const QVariantMap& properties) {
  QTemporaryFile file;
  file.open();
  file.write("import QtQuick; import Tavlo.Ui; " + source.toUtf8());
  // The engine reads the file by its name, so the text must have left the buffer.
  file.flush();
  Pages::get().add("page", QUrl::fromLocalFile(file.fileName()));
  return open("page", properties);
}
