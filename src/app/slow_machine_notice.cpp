/*
 * Stores the running version as the one that proved too slow on this machine, then logs an event
 * and shows a toast for 15 seconds.
 */
#include "app/slow_machine_notice.h"

#include "diagnostics/telemetry.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

void spareSlowMachine() {
  Settings& settings = Store::get().settings();
  // Any value but `auto` stands as it is: then nothing is stored, logged or shown.
  if (settings.get(setting::perfMode) != u"auto") return;
  settings.set(setting::perfDegraded, Telemetry::appVersion());
  Telemetry::event(u"perf_degraded"_qs);
  showToast({.text = I18n::l("Cet appareil peine à suivre : les effets sont réduits. Pour les "
                             "retrouver : Paramètres → Affichage → Effets et animations.",
                             "This device can't keep up, so there are fewer effects now. To get "
                             "them back: Settings → Display → Effects and animations."),
             .duration = 15s,
             .icon = u"speed"_qs});
}
