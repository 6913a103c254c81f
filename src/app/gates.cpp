/*
 * Derives the root page from the present state: each signal of the store or of the update gate
 * runs `update`, which asks `firstClosedGate` and replaces the root only when the page or its
 * owner differs. One answer needs a wait, whether the source must be prepared. `checkPreparation`
 * finds it out and runs `update` again.
 */
#include "app/gates.h"

#include "base/endpoints.h"
#include "cards/page_sources.h"
#include "diagnostics/diag_consent.h"
#include "onboarding/preparation/source_prep.h"
#include "store/store.h"
#include "ui/pages/pages.h"

namespace {

QString startSection(bool goesOn) {
  const Settings& settings = Store::get().settings();
  const QString name = settings.get(setting::startScreen);
  return goesOn || name == u"last" ? settings.get(setting::lastSection) : name;
}

} // namespace

Gates::Gates() {
  connect(&Store::get(), &Store::changed, this, &Gates::update);
  connect(&_update, &UpdateGate::changed, this, &Gates::update);
  update();
}

void Gates::update() {
  // The id is noted first, so that later updates don't restart the check. The old answer is
  // dropped because it belongs to another source, and "waiting" is the page until the new one is
  // there.
  if (const QString sourceId = PageSources::get().ofRoot(); sourceId != _checkedId) {
    _checkedId = sourceId;
    _needsPrep.reset();
    detach(checkPreparation(sourceId));
  }
  // What a viewer has opened ends with their turn, a running player too.
  const Profile* viewer = Store::get().profiles().current();
  const QString before = std::exchange(_viewerId, viewer ? viewer->id : QString());
  if (before != _viewerId) _isSettledIn = false;
  // Choosing a viewer when there was none closes nothing; only the end of a known viewer's turn
  // does.
  if (!before.isEmpty() && before != _viewerId) Pages::get().closeAbove();

  const Gate gate = firstClosedGate();
  // Changed properties alone don't rebuild a page, so `startSection` matters only when a shell is
  // made.
  if (gate.page == _shown.page && gate.owner == _shown.owner) return;
  _shown = gate;
  // Set after the gate was chosen: a viewer's first shell opens at the chosen start screen, and
  // one made later for another source at the last section.
  _isSettledIn |= gate.page == u"shell";
  if (gate.page == u"curfew" || gate.page == u"windows_update") Pages::get().closeAbove();
  Page* const page = Pages::get().setRoot(gate.page, gate.properties);
  if (page && gate.page == u"source_prep")
    connect(page->findChild<SourcePrep*>(), &SourcePrep::done, this, &Gates::endPreparation);
}

// The order is the priority, as the first condition that holds decides. Those further down rely on
// it: past the source checks there is a source, and past the profile check there is a viewer.
Gates::Gate Gates::firstClosedGate() {
  Store& store = Store::get();
  const QString sourceId = PageSources::get().ofRoot();
  if (_update.isOffering()) return {"windows_update", {}, _update.pageProperties()};
  if (DiagConsent::pending() && Endpoints::get().hasBackend()) return {"consent"};
  if (sourceId.isEmpty() && UserAccount::isOffered() && UserAccount::get().lostSession())
    return {"restore_session"};
  if (sourceId.isEmpty())
    return {store.settings().get(setting::onboarded) ? "first_source" : "onboarding"};
  if (!_needsPrep) return {"waiting"};
  if (*_needsPrep) return {"source_prep", sourceId, {{"sourceId", sourceId}}};
  if (!store.profiles().current()) return {"profile_select"};
  if (KidsCurfewGate::isBlocked()) return {"curfew"};
  const QString viewer =
      store.profiles().currentId() + (store.profiles().currentIsKids() ? u"/child"_qs : QString());
  // Source "s1" with the children's profile "p2" gives the owner "s1/p2/child", so the shell is
  // also made anew when a profile becomes a child's.
  return {"shell", sourceId + u'/' + viewer, {{"startSection", startSection(_isSettledIn)}}};
}

QCoro::Task<> Gates::checkPreparation(QString sourceId) {
  // Taken before the early return, so that losing the source also outdates a check that is still
  // running.
  const auto wanted = _check.next();
  if (sourceId.isEmpty()) co_return;
  const bool isNeeded = co_await SourcePrep::isNeeded(sourceId);
  if (!wanted()) co_return;
  _needsPrep = isNeeded;
  update();
}

void Gates::endPreparation() {
  _needsPrep = false;
  update();
}
