#include "ui/pages/section.h"

void Section::setActive(bool active) {
  if (std::exchange(_active, active) != active) emit activeChanged();
}

bool Section::handleBack() { return _backHandler.isCallable() && _backHandler.call().toBool(); }

QQuickItem* Section::findFocusTarget() {
  if (!_focusTarget.isCallable()) return this;
  return qobject_cast<QQuickItem*>(_focusTarget.call().toQObject());
}
