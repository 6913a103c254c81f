/*
 * Derives from two settings, the switch and the stored answer, whether records are dropped, held
 * or sent, and tells the outbox and the usage metrics.
 */
#include "diagnostics/diag_consent.h"

#include "base/endpoints.h"
#include "diagnostics/outbox.h"
#include "diagnostics/telemetry.h"
#include "diagnostics/usage_metrics.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

bool isSwitchedOff() { return !Store::get().settings().get(setting::telemetry); }

} // namespace

bool DiagConsent::pending() {
  return Store::get().settings().get(setting::diagConsent).isEmpty() && !isSwitchedOff();
}

void DiagConsent::applyAtBoot() {
  using enum Outbox::State;
  // The switch outranks the question: off is Closed even without an answer.
  const Outbox::State state = isSwitchedOff() ? Closed : pending() ? Holding : Open;
  Outbox::setState(state);
  UsageMetrics::setEnabled(state == Open);
}

void DiagConsent::answer(bool yes) {
  // One turn of the event loop is one save: no kill can leave a "no" beside an absent switch.
  Store::get().settings().set(setting::telemetry, yes);
  Store::get().settings().set(setting::diagConsent, yes ? "yes" : "no");
  // Must precede the event below: a yes then sends the held records first, and a no leaves that
  // event in the journal only.
  applyAtBoot();
  UsageMetrics::start(Telemetry::appVersion(), Store::get().device().id);
  Telemetry::event(yes ? "diag_consent_yes" : "diag_consent_no");
}

QString DiagConsent::policyUrl() {
  const QString site = Endpoints::get().site;
  if (site.isEmpty()) return {};
  return site + (I18n::isFrench() ? u"/confidentialite"_qs : u"/%1/privacy"_qs.arg(I18n::code()));
}

void DiagConsent::choose(bool yes) {
  if (pending()) answer(yes);
}
