/*
 * Plays script steps on the running program. `playStep` splits a step at its first "=" into a verb
 * and a value; the first group of verbs answers whether it worked, while the second acts and
 * counts as done. Some verbs use the given remote and others the global page stack or the player
 * on screen, so all of these must belong to the same program.
 */
#include "journeys/harness/script.h"

#include "account/sync/cloud_sync.h"
#include "cards/open_title.h"
#include "catalog/catalog.h"
#include "journeys/harness/text_faults.h"
#include "media/quality.h"
#include "player/testing/watching.h"
#include "store/store.h"
#include "support/waits.h"
#include "ui/focus/focus_tile.h"

#include <QTest>
#include <iostream>

namespace {

/// `place` is "X,Y".
void pointAt(const QString& place) {
  QTest::mouseMove(Pages::get().top()->window(),
                   {place.section(u',', 0, 0).toInt(), place.section(u',', 1).toInt()});
}

/// In the middle of the window.
void turnWheel(int notches) {
  QQuickWindow* const window = Pages::get().top()->window();
  const QPoint place = QRect({}, window->size()).center();
  // Qt counts 120 for a notch, and a negative angle turns down: wheel=3 sends -360.
  QWheelEvent turn(place, window->mapToGlobal(place), {}, {0, -120 * notches}, {}, {},
                   Qt::NoScrollPhase, false);
  turn.setTimestamp(QDateTime::currentMSecsSinceEpoch()); // a list follows the speed of the turns
  QCoreApplication::sendEvent(window, &turn);
}

void openPage(const QString& name) {
  Pages::get().closeAbove();
  if (!name.isEmpty()) Pages::get().push(name);
}

/// The source's first card of that kind, or the first whose name holds `name`.
void openTitleNamed(MediaKind kind, const QString& name) {
  // Needs a current source. A failed request counts as an empty list, and then nothing opens. An
  // empty `name` is contained in every name, so it finds the first card.
  const Catalog catalog(*Store::get().sources().current());
  const auto cards = Quality::dedupe(wait(catalog.streams(kind, Audience::current())).valueOr({}));
  const auto found =
      std::ranges::find_if(cards, [&](auto& card) { return card.item.name.contains(name); });
  // Not waited for: a script that needs the page should wait for a text on it.
  if (found != cards.end()) detach(openTitle(TitleRequest::of(*found)));
}

void stallPlayer(Millis span) {
  onScreen().engine()->setPaused(true);
  wait(delay(span));
  onScreen().engine()->setPaused(false);
}

void listTextFaults(QQuickWindow* window) {
  wait(delay(800ms)); // a text that comes in lies elsewhere
  for (const QString& fault : textFaults(window))
    std::cout << "   " << fault.toStdString() << std::endl;
}

bool chooseControl(Remote& remote, const QString& name) {
  return waitUntil([&] {
    // No focus is taken as a sign that the controls are hidden. This is asked at each try, since
    // they may hide again in between.
    if (remote.focused().isEmpty()) remote.press("Red");
    return remote.choose(name);
  });
}

bool playsOn() {
  // `openedPlayer` comes first, so that `onScreen` is asked only once there is a player.
  const auto runs = [] {
    return openedPlayer() && onScreen().isOpened() && !onScreen().isBuffering();
  };
  if (!waitUntil(runs, 90s)) return false;
  // The start is captured once, when the picture runs: from position 40 it has to get beyond 41.
  return waitUntil([from = onScreen().position()] { return onScreen().position() > from + 1; });
}

} // namespace

bool playStep(Remote& remote, const QString& step) {
  // The value keeps any further "=": see=a=b waits for "a=b".
  const QString verb = step.section(u'=', 0, 0), value = step.section(u'=', 1);
  if (verb == u"choose") return waitUntil([&] { return remote.choose(value); });
  if (verb == u"goto") return waitUntil([&] { return remote.goTo(value); });
  if (verb == u"click") return waitUntil([&] { return remote.click(value); });
  if (verb == u"menu") return remote.click(value, Qt::RightButton);
  if (verb == u"control") return chooseControl(remote, value);
  if (verb == u"see") return remote.waitFor(value);
  if (verb == u"plays") return playsOn();
  if (verb == u"shot") return remote.save(value);
  if (verb == u"saved") return wait(Store::get().flush());
  // Leaves without destructors or a flush, so what the store hasn't written yet is lost, as when
  // the power fails.
  if (verb == u"kill") std::_Exit(0);

  // A step that matches no verb goes to the remote whole, as keys: "hold:OK" has no "=" and
  // arrives as it is.
  if (verb == u"fill")
    remote.fill(value);
  else if (verb == u"open")
    openPage(value);
  else if (verb == u"film" || verb == u"series")
    openTitleNamed(verb == u"film" ? MediaKind::vod : MediaKind::series, value);
  else if (verb == u"seek")
    onScreen().seekTo(value.toInt());
  else if (verb == u"stall")
    stallPlayer(Millis(value.toInt()));
  else if (verb == u"point")
    pointAt(value);
  else if (verb == u"wheel")
    turnWheel(value.toInt());
  else if (verb == u"read")
    std::cout << remote.texts().join(" ¦ ").toStdString() << std::endl;
  else if (verb == u"texts")
    listTextFaults(Pages::get().top()->window());
  else if (verb == u"synced")
    wait(CloudSync::get().push());
  else if (verb == u"wait")
    wait(delay(Millis(value.toInt())));
  else
    remote.press(step);
  return true;
}
