#include "store/store_events.h"

void StoreEvents::notifyListeners() {
  if (std::exchange(_isScheduled, true)) return;
  QMetaObject::invokeMethod(
      this,
      [this] {
        _isScheduled = false;
        emit changed();
      },
      Qt::QueuedConnection);
}

void StoreEvents::notifyAfterPlayback() {
  _afterPlayback.once(450ms, [this] { notifyListeners(); });
}

void StoreEvents::notifyAndPush(Push when) {
  notifyListeners();
  push(when);
}

void StoreEvents::push(Push when) {
  if (storeHooks::cloudSyncPush) storeHooks::cloudSyncPush(when);
}
