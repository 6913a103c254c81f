#include "ui/pages/section.h"

void Section::setActive(bool active) {
  if (active == isActive()) return;
  const bool missedChanges = _gate.setActive(active);
  emit activeChanged();
  if (missedChanges) emit storeChanged();
}

void Section::noteStoreChange() {
  if (_gate.noteChange()) emit storeChanged();
}

bool Section::handleBack() { return _backHandler.isCallable() && _backHandler.call().toBool(); }

QQuickItem* Section::findFocusTarget() {
  if (!_focusTarget.isCallable()) return this;
  return qobject_cast<QQuickItem*>(_focusTarget.call().toQObject());
}
