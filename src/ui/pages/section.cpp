/*
 * Keeps the two flags that `isAwake` combines, and asks the script handlers, of which any may be
 * unset.
 */
#include "ui/pages/section.h"

void Section::setActive(bool active) {
  if (std::exchange(_active, active) == active) return;
  emit activeChanged();
  emit awakeChanged();
}

void Section::setResting(bool resting) {
  if (std::exchange(_resting, resting) != resting) emit awakeChanged();
}

bool Section::handleBack() { return _backHandler.isCallable() && _backHandler.call().toBool(); }

bool Section::handleKey(int key) {
  return _keyHandler.isCallable() && _keyHandler.call({key}).toBool();
}

QQuickItem* Section::findFocusTarget() {
  if (!_focusTarget.isCallable()) return this;
  // A result that is no item becomes null too, which is not the same as the missing finder above.
  return qobject_cast<QQuickItem*>(_focusTarget.call().toQObject());
}
