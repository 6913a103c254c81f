/*
 * Asks the service once, on construction, and holds the newer build until it is put off.
 */
#include "update/update_gate.h"

#include "update/update_service.h"

UpdateGate::UpdateGate(const QString& token) {
  whenDone(UpdateService::get().check(token), [this, alive = _life.now()](const auto& found) {
    if (!alive() || !found || !*found) return;
    _info = *found;
    emit changed();
  });
}

// Call it while `isOffering`, as `_info` is dereferenced unchecked.
QVariantMap UpdateGate::pageProperties() {
  return {{"info", QVariant::fromValue(*_info)}, {"gate", QVariant::fromValue<QObject*>(this)}};
}

void UpdateGate::putOff() {
  _info.reset();
  emit changed();
}
