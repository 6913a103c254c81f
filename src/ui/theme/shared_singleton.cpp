/*
 * Ties process-wide objects to the interface thread and to the QML engine that tracks bindings.
 */
#include "ui/theme/shared_singleton.h"

#include <QCoreApplication>
#include <QPointer>
#include <QQmlEngine>
#include <QThread>

namespace {

QPointer<QQmlEngine>& borrower() {
  // A QPointer turns null when the engine is deleted, so dependOn() then does nothing instead of
  // using a dangling pointer.
  static QPointer<QQmlEngine> engine;
  return engine;
}

} // namespace

void moveToInterfaceThread(QObject& singleton) {
  if (const auto* application = QCoreApplication::instance())
    singleton.moveToThread(application->thread());
}

void lendToQml(QObject& singleton, QQmlEngine* engine) {
  QJSEngine::setObjectOwnership(&singleton, QJSEngine::CppOwnership);
  borrower() = engine;
}

void dependOn(QObject& owner, const QMetaProperty& property) {
  if (QThread::currentThread() == owner.thread() && borrower())
    borrower()->captureProperty(&owner, property);
}
