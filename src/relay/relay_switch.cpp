/*
 * Keeps the backend's last decision in the preferences and emits `changed` only when the answer
 * turns.
 */
#include "relay/relay_switch.h"

#include "store/store.h"

namespace {

const auto key = u"tavlo_relay_remote_on_v2"_qs;

} // namespace

RelaySwitch& RelaySwitch::get() {
  static auto* const instance = new RelaySwitch;
  return *instance;
}

bool RelaySwitch::on() { return Store::get().preferences().flag(key).value_or(false); }

void RelaySwitch::apply(const Json& manifest) {
  const bool before = on();
  const bool now = json::boolean(json::at(manifest, "relay"));
  Preferences& preferences = Store::get().preferences();
  // An unset flag differs from false, so a first refusal is stored although nothing is emitted.
  if (preferences.flag(key) != now) preferences.setFlag(key, now);
  if (now != before) emit get().changed(now);
}
